/*
 * Sums a group's outline steps into a row and a column profile, then adds up the entries under
 * each band, which share() sets against the group's area. The first band builds the profiles, so
 * one object serves one group. Horizontal bands must come before vertical ones.
 */
#include "engine/decomp/groups/crossed_ink.h"

#include <cmath>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {

void CrossedInk::measure(const CHAR_GROUP& group) {
  area_ = group_area(group);
  auto& [rows, columns] = profiles_;
  rows.assign(group.box.height() + 1, 0);
  columns.assign(group.box.width() + 1, 0);
  for (const POLY_STEP* outline : group.outlines) {
    for (ChainStep step : outline->steps()) {
      if (step.is_vertical()) {
        // Opposite steps cancel to a width: north at 8 and south at 3 leave 5.
        rows[step.row() - group.box.top] += step.code == NORTH ? step.x : -step.x;
      } else {
        columns[step.column() - group.box.left] += step.code == EAST ? step.y : -step.y;
      }
    }
  }
}

void CrossedInk::add_band(const CHAR_GROUP& group, Axis line, const LineBand& band) {
  if (profiles_[0].empty()) measure(group);
  const std::vector<int>& profile = profiles_[static_cast<int>(line)];
  const int start = low_side(group.box, cross_axis(line));
  const int first = std::max(static_cast<int>(std::lround(std::min(band.near[0], band.near[1]))) - 1 - start, 0);
  const int last = std::min(static_cast<int>(std::lround(std::max(band.far[0], band.far[1]))) + 1 - start,
                            static_cast<int>(profile.size()) - 1);
  if (line == Axis::horizontal) {
    crossed_rows_ += last - first;
  } else {
    // The rows have already counted the crossings, which are taken as solid ink: 3 rows by 4
    // columns take off 12.
    covered_ -= crossed_rows_ * (last - first);
  }
  for (int i = first; i <= last; ++i) covered_ += profile[i];
}

}  // namespace tevk
