/*
 * Gives a line a straight baseline from the slope and intercept in its BK_LINE; the other
 * functions change nothing.
 */
#include "engine/blocking/baseline_fit.h"
#include "engine/blocking/block_records.h"

namespace tevk {

void make_line_metrics(BlockingPage&) {}

void set_straight_baseline(TEXT_LINE& line) {
  const BK_LINE& bk_line = *bk_line_of(line);
  // The third argument is the drop from column 0 to `right`: 20 for slope 0.01 and right 2000.
  baseline_curve_set_line(line.baseline, bk_line.right, bk_line.right * bk_line.slope, bk_line.baseline);
}

void fit_line_baseline(DLIST<TEXT_LINE>&, TEXT_LINE&, const BK_REGN&) {}
void refit_region_lines(POLY_REGN&, const ISLIST<POLY_REGN>&) {}
void refresh_line_fits(const ISLIST<POLY_REGN>&) {}
void rebuild_line_members(TEXT_LINE&) {}

}  // namespace tevk
