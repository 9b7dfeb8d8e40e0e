#pragma once
// Which line of a region goes on below another one, and how far apart they stand.
#include "engine/model/regions/text_line.h"
#include "host/base/list.h"
#include "host/base/parameter.h"

namespace tevk {

/// How far the distances of lines that belong together may differ, as a factor.
inline DOUBLE_THRESHOLD regntidy_spacing_ratio{1.2};
/// Regions narrower than so many line spacings aren't split between their lines.
inline DOUBLE_THRESHOLD regntidy_min_width_in_spacings{6.0};

/// The baselines of two lines in the middle of their common width, otherwise at the ends that face each other.
struct FacingBaselines {
  double upper;
  double lower;
  double distance() const { return lower - upper; }
};
FacingBaselines baselines_at_facing_ends(const TEXT_LINE& upper, const TEXT_LINE& lower, double skew);

/// Whether lines one above the other may belong to one text by their x-heights. Near ones may differ more; `gap` is in
/// pixels.
bool sizes_agree(const TEXT_LINE& upper, const TEXT_LINE& lower, int gap);

struct LineBelow {
  TEXT_LINE* line = nullptr;
  double distance = 0;  // from baseline to baseline
};
/// The line that follows in the same column; none when the text beside it goes on instead.
LineBelow find_next_line_below(const DLIST<TEXT_LINE>& lines, const TEXT_LINE& line, double skew);

}  // namespace tevk
