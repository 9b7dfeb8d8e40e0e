#pragma once
// Cuts at letters whose boxes are known beforehand.
#include "engine/chop/chopper.h"

namespace tevk {

struct LetterCut {
  /// The direction in which left and right of the cut are told apart.
  I2COORD side() const { return vector.x != 0 && vector.y != 0 ? I2COORD(0, vector.y) : vector; }

  I2COORD start;
  I2COORD vector;
  bool letter_is_right = false;  // of the cut
};
/// Where to cut the letter off the cell; null for a letter that the cell ends with.
std::optional<LetterCut> choose_split_column(const I2BOX& letter, const I2BOX* next_letter, const ChopperInput& input,
                                             const PIXELS& image);

/// Cuts the letter off the cell and answers the cell that covers it, null when there is no cut.
CHAR_RESULT* chop_word_image(CHAR_RESULT& cell, const I2BOX& letter, const I2BOX* next_letter, POLY_REGN& region);

}  // namespace tevk
