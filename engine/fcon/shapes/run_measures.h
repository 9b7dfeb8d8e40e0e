#pragma once
// A letter's weight, measured on the runs of ink in its box.
#include <optional>

#include "engine/fcon/records.h"

namespace tevk {

/// Sets `black_pixels`, `ink_percent` and `stroke_width`.
void measure_letter_ink(FCON_LETTER& letter, const CImage& image);

struct InkAndEdge {
  int ink;
  int edge;  // ink that has paper above, below or beside it, or lies on the sides of the box
};
/// The wider the strokes, the fewer of their pixels are edge.
InkAndEdge letter_ink_and_edge_count(const FCON_LETTER& letter, const CImage& image);

enum class GapDirection { along_rows, along_columns };
/// The white between strokes in percent of the ink; none for a letter without ink.
std::optional<int> letter_stroke_ratio(const FCON_LETTER& letter, const CImage& image, GapDirection direction);
/// Of the leftmost stroke, at a height that suits the character; none for characters without such a stroke.
std::optional<int> letter_line_width(const FCON_LETTER& letter, const CImage& image);

/// Where to start following the letter's outline.
std::optional<I2COORD> contour_start_point(const FCON_LETTER& letter, const CImage& image);

}  // namespace tevk
