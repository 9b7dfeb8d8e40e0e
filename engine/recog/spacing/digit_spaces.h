#pragma once
// Spaces among figures that are set to places of one width. Each test answers whether it made a real space.
#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

/// Two digits that fit their places.
bool are_placed_digits(const PathCell& left, const PathCell& right, float digit_width);
/// Takes out the space between a '1' and another digit as far apart as digits are, where the font tells no places: a
/// '1' has more room around it. Answers whether they are so.
bool join_one_to_digit(const PathCell& left, const PathCell& right, SPACE_EDITS& edits);
bool test_digit_pair(const PathCell& left, const PathCell& right, float digit_width, SPACE_EDITS& edits);
/// A point, comma or dash between two digits: whether it belongs to their number.
bool test_digit_punctuation(const PathCell& left, const PathCell& sign, const PathCell& right, float digit_width,
                            SPACE_EDITS& edits);

}  // namespace tevk
