#include "engine/blocking/line_ops.h"

#include <climits>

namespace tevk {

void line_fit(BK_LINE&, int, int) {}
void refit_line(BK_LINE&, int, int) {}
void line_set_slope(BK_LINE&, double) {}
void line_height_estimate(BK_LINE&, int, int) {}
void line_off_fit_share(BK_LINE&, int, int) {}
void line_deskewed_extent(BK_LINE&, int, int) {}
double line_band_overlap(const BK_LINE&, const BK_LINE&) { return 0; }
int line_vertical_distance(const BK_LINE&, int, int, int) { return INT_MAX; }
bool line_is_sparse(const BK_LINE&) { return true; }
TEXT_SIZE* line_nearest_word_size(const BK_LINE&, int, int) { return nullptr; }

}  // namespace tevk
