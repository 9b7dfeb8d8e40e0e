#include "engine/recog/plain_model.h"

#include "engine/model/codes/engine_codes.h"

namespace tevk {
namespace {

constexpr int kMostClasses = 1024;  // what the file has room for
constexpr int kUnlikelyCut = -81920;

}  // namespace

RecognitionModel plain_model() {
  RecognitionModel model;
  CLASSIND& classes = model.combination.classes;
  classind_alloc(classes, kMostClasses);
  for (uint16_t code = u'!'; code < kEngineCodeCount; ++code) {
    const std::u16string_view text = engine_code_text(code);
    if (text != std::u16string_view(&kRejectCode, 1))
      classind_find_or_add_choice(classes, choice_init_codes(CHOICE_SOURCE::SYSTEM, 0, text));
  }
  model.combination.widths.resize(classes.count() + 1);
  classind_alloc(model.cuts.classes, kMostClasses);
  model.cuts.tree = dimtree_of_score(kUnlikelyCut);
  return model;
}

}  // namespace tevk
