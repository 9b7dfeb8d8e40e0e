#pragma once
// The baselines of text lines.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
class TEXT_LINE;
struct BK_REGN;
struct BlockingPage;

/// Members, baselines and letter heights of all lines whose regions haven't got theirs yet.
void make_line_metrics(BlockingPage& page);

/// Makes the baseline curve the line's straight fit.
void set_straight_baseline(TEXT_LINE& line);
/// Fits the curve to the members that stand on the baseline, beginning with what it is. A line that holds two is split;
/// the rest stands behind it, not fitted yet.
void fit_line_baseline(DLIST<TEXT_LINE>& lines, TEXT_LINE& line, const BK_REGN& region);
/// Does so with all lines of a region.
void refit_region_lines(POLY_REGN& region);

/// Rebuilds the lines' members after groups were cut or joined.
void refresh_line_fits(const ISLIST<POLY_REGN>& regions);
void rebuild_line_members(TEXT_LINE& line);

}  // namespace tevk
