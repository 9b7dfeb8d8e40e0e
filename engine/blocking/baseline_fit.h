#pragma once
// The baselines of text lines.
#include "host/base/list.h"

namespace tevk {

class PIXELS;
class POLY_REGN;
class TEXT_LINE;
struct BlockingPage;

/// How far letters may stand off their baseline, in heights of the text.
constexpr double kBaselineTolerance = 0.15;

/// Members, baselines and letter heights of all lines whose regions haven't got theirs yet.
void make_line_metrics(BlockingPage& page);

/// Fits the region's lines; one that holds two is split.
void refit_region_lines(POLY_REGN& region, const ISLIST<POLY_REGN>& regions);

struct BaselineFit {
  int min_height = 0;  // of the members that count
  double x_height = 0;
  double slope = 0;  // of the region
  double tolerance = 0;
};
/// Fits one line; what doesn't belong to it becomes a new line behind it.
void fit_line_baseline(DLIST<TEXT_LINE>& lines, TEXT_LINE& line, const BaselineFit& fit);

/// Rebuilds the lines' members after groups were cut or joined.
void refresh_line_fits(const ISLIST<POLY_REGN>& regions);
void rebuild_line_members(TEXT_LINE& line);

}  // namespace tevk
