#include "engine/sisits/polyline.h"

namespace tevk {

int polyline_mean_slope(const POLYLINE&, int, int) { return 0; }
int polyline_mean_abs_slope(const POLYLINE&, int, int) { return 0; }
int polyline_mean_slope_dev(const POLYLINE&, int, int, int) { return 0; }
int polyline_mean_slope_ext(const POLYLINE&, int, int) { return 0; }
int polyline_area(const POLYLINE&, int, int) { return 0; }
int polyline_mean_height(const POLYLINE&, int, int) { return 0; }
int polyline_median_x(const POLYLINE&, int, int) { return 0; }
int polyline_longest_piece(const POLYLINE&) { return -1; }
int polyline_highest_vertex(const POLYLINE&) { return -1; }
int polyline_lowest_vertex(const POLYLINE&) { return -1; }
int profile_last_le_rec(const POLYLINE&, int) { return -1; }
int polyline_first_x_ge(const POLYLINE&, int) { return -1; }
bool prof_none_negative(const POLYLINE&, int, int) { return false; }
bool polyline_none_positive(const POLYLINE&, int, int) { return false; }
int polyline_crossing_x(const POLYLINE&, int, int) { return 0; }
int polyline_crossing_x_fwd(const POLYLINE&, int, int) { return 0; }

}  // namespace tevk
