/*
 * Fits straight baselines, measures how far members lie off a curve, and splits a line in two.
 * Both fits go through one helper, which chooses between a slope of the line's own and the skew of
 * the region. The split uses the same fit on both halves before either gets its straight baseline.
 */
#include "engine/blocking/baselines/straight_baseline.h"

#include <cmath>
#include <memory>
#include <utility>

#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/line_ops.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD keep_region_slope{0};
constexpr int kFewestForSlope = 20;        // members of a whole line
constexpr int kFewestOnLevelForSlope = 4;  // members that are known to stand on one baseline

void fit_members(BK_LINE& line, int baseline_index, bool enough_for_slope, const BK_REGN& region) {
  // A whole line of 19 infos takes the region's slope, one of 20 its own; `keep_region_slope`
  // forces the region's on all.
  if (enough_for_slope && !keep_region_slope) {
    line_fit(line, region.min_height, baseline_index);
  } else {
    line.slope = region.skew;
    refit_line(line, region.min_height, baseline_index);
  }
}

}  // namespace

void fit_straight(BK_LINE& line, const BK_REGN& region) {
  // Counts infos, not members, so they must be built before, and a wide member cut into three
  // counts three times.
  fit_members(line, kWholeLine, line.infos.size() >= kFewestForSlope, region);
}

void fit_straight_to(BK_LINE& line, int baseline_index, int member_count, const BK_REGN& region) {
  fit_members(line, baseline_index, member_count >= kFewestOnLevelForSlope, region);
}

double measure_offsets(const DLIST<COMPONENT_INFO>& infos, const BASELINE_CURVE& curve) {
  if (infos.empty()) return 0;
  double sum = 0;
  for (COMPONENT_INFO* info : infos) {
    // Keeps its sign and is taken at the left edge of the box; rows grow downwards, so positive is
    // below the curve.
    info->bottom_offset = info->box.bottom - baseline_curve_value(curve, info->box.left);
    sum += std::abs(info->bottom_offset);
  }
  // The mean is of absolute distances: 3 and -1 give 2, not 1.
  return sum / infos.size();
}

TEXT_LINE* split_text_line(DLIST<TEXT_LINE>& lines, TEXT_LINE& line, CHAR_GROUP* member, const BK_REGN& region) {
  BK_LINE& left = *bk_line_of(line);
  std::unique_ptr<BK_LINE> right = line_split_at(left, member, region.skew);
  if (!right) return nullptr;
  fit_straight(left, region);
  fit_straight(*right, region);

  TEXT_LINE* added = make_line_like(line);
  right->owner = added;
  added->blocking_record = std::move(right);
  set_straight_baseline(line);
  set_straight_baseline(*added);
  DLIST_ITERATOR<TEXT_LINE>(lines, &line).append_after(added);
  return added;
}

}  // namespace tevk
