#include "engine/recog/recog_context.h"

#include <string_view>

namespace tevk {
namespace {

constexpr std::u16string_view kRareLetter = u"ő";

}  // namespace

RECOG_CONTEXT& recog_context() {
  static RECOG_CONTEXT context;
  return context;
}

int class_index_of_choice(const CHOICE& choice) {
  const COMBINATION_MODEL& model = recog_context().model;
  for (const std::u16string_view codes : {choice_codes(choice), kRareLetter}) {
    const int id = classind_find(model.classes, codes);
    if (id >= 0 && id < model.class_count()) return id;
  }
  return -1;
}

}  // namespace tevk
