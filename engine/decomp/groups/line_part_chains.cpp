/*
 * Sorts a line's pieces and cuts the list at the first wide gap outwards from either end. Sorting
 * comes first because both cuts find their place by binary search. The caller then marks whatever
 * is left as the line's.
 */
#include "engine/decomp/groups/line_part_chains.h"

#include <algorithm>
#include <tuple>

namespace tevk {
namespace {

auto place_of(const PieceLine& line, const LinePart& part) {
  return std::tuple(low_side(part.box, line.axis), low_side(part.box, cross_axis(line.axis)));
}

/// Follows the pieces from the line's start backwards to the first wide gap. What lies beyond is none of the line's.
void trim_start(PieceLine& line) {
  std::vector<LinePart*>& parts = line.parts;
  line.first = line.start;
  // One more, so that the piece at or past the start is measured too; capped for when all lie
  // before it.
  std::size_t kept = std::min(part_from(line, line.start, line.start_across) + 1, parts.size());
  for (; kept > 0; --kept) {
    const I2BOX& box = parts[kept - 1]->box;
    // From a start of 100, a piece at 60..90 moves `first` to 60; one ending at 5 is then 55 away
    // and goes.
    if (line.first - high_side(box, line.axis) > kMaxPieceDistance) break;
    line.first = low_side(box, line.axis);
  }
  for (std::size_t i = 0; i < kept; ++i) {
    // Pieces that reach the start leave the list too, but keep their state.
    if (high_side(parts[i]->box, line.axis) < line.start) parts[i]->state = PartState::none;
  }
  parts.erase(parts.begin(), parts.begin() + kept);
}

/// The same forwards from the line's end.
void trim_end(PieceLine& line) {
  std::vector<LinePart*>& parts = line.parts;
  line.last = line.end;
  std::size_t kept = part_from(line, line.end, line.end_across);
  for (; kept < parts.size(); ++kept) {
    const I2BOX& box = parts[kept]->box;
    if (low_side(box, line.axis) - line.last > kMaxPieceDistance) break;
    line.last = high_side(box, line.axis);
  }
  for (std::size_t i = kept; i < parts.size(); ++i) {
    if (low_side(parts[i]->box, line.axis) > line.end) parts[i]->state = PartState::none;
  }
  parts.resize(kept);
}

}  // namespace

// Needs `parts` sorted by place_of; gives their count if all come before the point.
std::size_t part_from(const PieceLine& line, int along, int across) {
  auto place = std::ranges::lower_bound(line.parts, std::tuple(along, across), {},
                                        [&line](const LinePart* part) { return place_of(line, *part); });
  return place - line.parts.begin();
}

void chain_parts(PieceLine& line) {
  std::ranges::stable_sort(line.parts, {}, [&line](const LinePart* part) { return place_of(line, *part); });
  trim_start(line);
  trim_end(line);
}

}  // namespace tevk
