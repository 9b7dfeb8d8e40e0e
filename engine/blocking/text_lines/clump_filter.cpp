// Groups by their height: what is much lower or higher than a region's text waits until the text has its lines.
#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/model/regions/region.h"
#include "host/base/histogram.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD may_measure_boxes{0};
INT_THRESHOLD heeds_higher_boxes{0};  // 1: in the statistics, 2: also where the groups are parted
INT_THRESHOLD leaves_out_repeats{1};  // as the dots of leaders

// Groups below the limit don't tell the typical height; it is lower where all groups are low, and higher where most are
// high.
constexpr int kSmallestLimit = 9;
constexpr int kLargestLimit = 17;
constexpr double kHeightSpread = 0.6;  // of the typical height, both ways

/// What counts as a group's height.
class HeightMeasure {
 public:
  explicit HeightMeasure(const DLIST<CHAR_GROUP>& groups) {
    if (!may_measure_boxes) return;
    int lower_boxes = 0, other_boxes = 0;
    for (const CHAR_GROUP* group : groups) {
      (group->box.height() < group->band_height() ? lower_boxes : other_boxes) += group->box.width();
    }
    by_box_ = lower_boxes <= other_boxes;
  }

  int of(const CHAR_GROUP& group, bool parts_groups) const {
    const int box = group.box.height();
    if (by_box_) return box;
    const int band = group.band_height();
    return heeds_higher_boxes > (parts_groups ? 1 : 0) ? std::max(band, box) : band;
  }

 private:
  bool by_box_ = false;
};

struct HeightRange {
  int low;
  int high;
};

/// Around the typical height; at least the group that comes nearest to it is normal.
HeightRange normal_heights(const DLIST<CHAR_GROUP>& groups, const HeightMeasure& height, int typical) {
  int nearest = typical;
  for (const CHAR_GROUP* group : groups) nearest = std::min(nearest, std::abs(height.of(*group, false) - typical));
  ++nearest;
  const int high = static_cast<int>(std::ceil((1 + kHeightSpread) * typical));
  const int low = static_cast<int>((1 - kHeightSpread) * typical);
  return {std::min(low, typical - nearest), std::max(high, typical + nearest)};
}

/// Measures the region's groups. Answers their typical height.
int measure_groups(const DLIST<CHAR_GROUP>& groups, const HeightMeasure& height, BK_REGN& bk_regn) {
  int highest = 0;
  int sum = 0;
  bk_regn.ref_x = I2BOX().left;
  for (const CHAR_GROUP* group : groups) {
    highest = std::max(highest, height.of(*group, false));
    sum += height.of(*group, false);
    bk_regn.ref_x = std::min<int>(bk_regn.ref_x, group->box.left);
  }
  bk_regn.min_height = std::min(kSmallestLimit, highest / 2);
  const int mean = groups.empty() ? 0 : sum / static_cast<int>(groups.size());
  const int limit = mean / 2 > kLargestLimit ? kLargestLimit : bk_regn.min_height;

  HISTOGRAM all(0, highest), single(0, highest);
  for (const CHAR_GROUP* group : groups) {
    const int own = height.of(*group, false);
    if (own < limit) continue;
    all.add(own);
    if (!group->flags.has(GroupFlag::row_repeat)) single.add(own);
  }
  const bool takes_single = leaves_out_repeats && single.total_count() > 0;
  return static_cast<int>((takes_single ? single : all).median());
}

void filter_region(POLY_REGN& region, BK_REGN& bk_regn) {
  const HeightMeasure height(region.groups);
  const int typical = measure_groups(region.groups, height, bk_regn);
  const HeightRange normal = normal_heights(region.groups, height, typical);
  bk_regn.size_hint = std::max(typical, 1);

  DLIST<CHAR_GROUP> groups(std::move(region.groups));
  while (CHAR_GROUP* group = groups.pop_front()) {
    const int own = height.of(*group, true);
    DLIST<CHAR_GROUP>& place = own > normal.high  ? bk_regn.big_groups
                               : own < normal.low ? bk_regn.small_groups
                                                  : region.groups;
    place.append_at_end(group);
  }
}

}  // namespace

void filter_clumps(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    if (!region->blocking_record) region->blocking_record = std::make_unique<BK_REGN>();
    filter_region(*region, blocking_of(*region));
  }
}

}  // namespace tevk
