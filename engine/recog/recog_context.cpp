#include "engine/recog/recog_context.h"

#include <string_view>

namespace tevk {
namespace {

constexpr std::u16string_view kRareLetter = u"ő";

RECOG_CONTEXT context_of_process;

}  // namespace

RECOG_CONTEXT& recog_context() { return context_of_process; }

int class_index_of_choice(const CHOICE& choice) {
  const COMBINATION_MODEL& model = recog_context().model;
  const auto id_of = [&model](std::u16string_view codes) {
    const int id = classind_find(model.classes, codes);
    return id < model.class_count() ? id : -1;
  };
  const int id = id_of(choice_codes(choice));
  return id >= 0 ? id : id_of(kRareLetter);
}

}  // namespace tevk
