/*
 * Orders groups and finds where records of the two axes cross.
 */
#include "engine/lines/voting/vote_records.h"

#include <algorithm>
#include <utility>

namespace tevk {

// Both groups need at least one record. The key is the one that gather_lines sorts records by.
bool lies_before(const LineGroup& a, const LineGroup& b, Axis axis) {
  const LineCourse first = a.front().course(axis), second = b.front().course(axis);
  return std::pair(first.side_from, first.to) < std::pair(second.side_from, second.to);
}

void add_crossings(VoteRecord& record, Axis axis, const std::vector<VoteRecord>& others, const CImage& image) {
  // A zone edge gets no crossings of its own, but counts as one for the lines that it crosses.
  if (record.source == LineSource::zone) return;
  const LineCourse course = record.course(axis);
  const int low = std::min(course.side_from, course.side_to), high = std::max(course.side_from, course.side_to);
  for (const VoteRecord& other : others) {
    // The other line has to reach this one's sides. The crossing may lie beyond the record's own
    // ends, but not off the image.
    const LineCourse o = other.course(cross_axis(axis));
    if (low > o.to || o.from > high) continue;
    const std::optional<I2COORD> point = crossing_of(record.equation, other.equation);
    if (!point || point->x < 0 || point->y < 0 || point->x >= image.x_size() || point->y >= image.y_size()) continue;
    record.crossings.push_back({*point, other.line.width, other.source});
  }
  // Old and new crossings are sorted together, as split_text_bands adds them group by group.
  std::ranges::stable_sort(record.crossings, {}, [axis](const VoteCrossing& c) { return along(c.point, axis); });
}

}  // namespace tevk
