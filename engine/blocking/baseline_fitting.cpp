#include "engine/blocking/baseline_fit.h"

namespace tevk {

void make_line_metrics(BlockingPage&) {}
void refit_region_lines(POLY_REGN&, const ISLIST<POLY_REGN>&) {}
void fit_line_baseline(DLIST<TEXT_LINE>&, TEXT_LINE&, const BaselineFit&) {}
void refresh_line_fits(const ISLIST<POLY_REGN>&) {}
void rebuild_line_members(TEXT_LINE&) {}

}  // namespace tevk
