#include "engine/chop/letter_box_cut.h"

namespace tevk {

std::optional<LetterCut> choose_split_column(const I2BOX&, const I2BOX*, const ChopperInput&, const PIXELS&) {
  return {};
}
CHAR_RESULT* chop_word_image(CHAR_RESULT&, const I2BOX&, const I2BOX*, POLY_REGN&) { return nullptr; }

}  // namespace tevk
