#include "engine/blocking/text_lines/skew_lines.h"

namespace tevk {

SKEW_LINE::~SKEW_LINE() {
  while (SKEW_POINT* point = points.pop_front()) delete point;
}
void skew_line_list_clear(DLIST<SKEW_LINE>& lines) {
  while (SKEW_LINE* line = lines.pop_front()) delete line;
}
SKEW_LINE_SET::~SKEW_LINE_SET() {
  for (DLIST<SKEW_LINE>& lines : lines_) skew_line_list_clear(lines);
}

void skew_line_add_row_point(SKEW_LINE&, const SKEW_POINT&, int) {}
void skew_line_fit(SKEW_LINE&) {}
void skew_line_fit_with_slope(SKEW_LINE&, double) {}
bool skew_line_trim_ends(SKEW_LINE&) { return false; }
bool skew_line_add_edge_point(SKEW_LINE&, const SKEW_POINT&) { return false; }
void skew_line_refit(SKEW_LINE&) {}
void skew_line_set_slope(SKEW_LINE&, double) {}
void skew_line_refit_points(SKEW_LINE&) {}
bool skew_line_is_long(const SKEW_LINE&, double) { return false; }
std::unique_ptr<SKEW_LINE> skew_line_split_at(SKEW_LINE&, int) { return nullptr; }
double skew_line_distance(const SKEW_LINE&, int, int) { return 0; }
int skew_line_intercept_compare(const SKEW_LINE*, const SKEW_LINE*) { return 0; }

}  // namespace tevk
