#pragma once
// Spaces among figures that are set to places of one width. Each test answers whether it made a real space.
#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

/// Two digits that fit their places.
bool are_placed_digits(const PathCell& left, const PathCell& right, float digit_width);
bool test_digit_pair(const PathCell& left, const PathCell& right, float digit_width, SPACE_EDITS& edits);
/// A point, comma or dash between two digits: whether it belongs to their number.
bool test_digit_punctuation(const PathCell& left, const PathCell& sign, const PathCell& right, float digit_width,
                            SPACE_EDITS& edits);

}  // namespace tevk
