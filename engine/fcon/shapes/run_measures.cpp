#include "engine/fcon/shapes/run_measures.h"

namespace tevk {

void measure_letter_ink(FCON_LETTER&, const CImage&) {}
std::optional<int> letter_stroke_ratio(const FCON_LETTER&, const CImage&, GapDirection) { return {}; }
std::optional<int> letter_line_width(const FCON_LETTER&, const CImage&) { return {}; }
std::optional<I2COORD> contour_start_point(const FCON_LETTER&, const CImage&) { return {}; }

}  // namespace tevk
