#include "engine/recog/recog_context.h"

#include <string_view>

#include "host/base/parameter.h"

namespace tevk {
namespace {

constexpr std::u16string_view kRareLetter = u"ő";
INT_THRESHOLD model_fallback_class{1};  // a class that the model doesn't know counts as that letter's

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
  return id >= 0 || !model_fallback_class ? id : id_of(kRareLetter);
}

}  // namespace tevk
