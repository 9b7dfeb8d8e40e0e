/*
 * Collects lines that continue one another into groups. run() gives each zone line a group of its
 * own, then lets the rest seed groups in the order of by_length; grow_group offers the other lines
 * to a seed one by one. These steps share is_taken_, which keeps a line from landing in two
 * groups. The records stay in place, as groups hold copies.
 */
#include "engine/lines/voting/line_grouping.h"

#include <cstdint>
#include <cstdlib>
#include <numeric>
#include <tuple>

#include "host/page/page.h"

namespace tevk {
namespace {

class LineGrouping {
 public:
  // Distances are measured across the axis, so a horizontal axis takes the vertical resolution. At
  // 300 dots per inch a millimetre is 11.8 pixels.
  LineGrouping(std::vector<VoteRecord> records, Axis axis, const CImage& image)
      : records_(std::move(records)),
        axis_(axis),
        millimetre_((axis == Axis::horizontal ? image.y_resolution() : image.x_resolution()) / 25.4),
        is_taken_(records_.size()) {}

  std::vector<LineGroup> run();

 private:
  enum class Scan { goes_on, ends };

  std::vector<int> by_length() const;
  LineGroup grow_group(int seed);
  Scan offer(int seed, int index, LineGroup& group);
  bool are_parted(const VoteRecord& seed, const VoteRecord& other) const;

  const std::vector<VoteRecord> records_;
  const Axis axis_;
  const double millimetre_;  // pixels across the axis
  // Has to stand after records_, as the constructor takes its size from there.
  std::vector<bool> is_taken_;
};

std::vector<LineGroup> LineGrouping::run() {
  std::vector<LineGroup> groups;
  for (const VoteRecord& record : records_) {
    if (record.source == LineSource::zone) groups.push_back({record});
  }
  // Long lines seed before short ones, so a short piece is measured against the long line it may
  // belong to.
  for (int seed : by_length()) {
    if (!is_taken_[seed]) groups.push_back(grow_group(seed));
  }
  std::ranges::stable_sort(groups, [this](const LineGroup& a, const LineGroup& b) { return lies_before(a, b, axis_); });
  return groups;
}

/// Lines that run backwards come first, then the longest.
std::vector<int> LineGrouping::by_length() const {
  std::vector<int> order;
  for (int i = 0; i < static_cast<int>(records_.size()); ++i) {
    if (records_[i].source != LineSource::zone) order.push_back(i);
  }
  // As unsigned, a length of -5 becomes 4294967291 and goes ahead of 800.
  std::ranges::stable_sort(order, std::greater(),
                           [this](int i) { return static_cast<uint32_t>(records_[i].course(axis_).length()); });
  return order;
}

LineGroup LineGrouping::grow_group(int seed) {
  is_taken_[seed] = true;
  LineGroup group{records_[seed]};
  for (int step : {-1, 1}) {
    for (int i = seed + step; i >= 0 && i < static_cast<int>(records_.size()); i += step) {
      // Every line is compared with the seed and not with the last one added, so a group can't
      // drift sideways.
      if (records_[i].source != LineSource::zone && offer(seed, i, group) == Scan::ends) break;
    }
  }
  std::ranges::stable_sort(group, {}, [this](const VoteRecord& record) {
    const LineCourse course = record.course(axis_);
    return std::tuple(course.from, course.side_to);
  });
  return group;
}

/// Takes a line that lies along the seed and is about as wide.
LineGrouping::Scan LineGrouping::offer(int seed, int index, LineGroup& group) {
  constexpr double kBeside = 0.6, kWider = 2.0;  // mm
  const VoteRecord &line = records_[seed], &other = records_[index];
  const LineCourse course = other.course(axis_);
  const auto distance = [&](int at, int side) {
    // Positive when the other line lies on the low side of the seed, which is extended to that
    // place.
    return static_cast<int>(side_at(line.line, line.equation, axis_, at)) - side;
  };
  const int at_start = distance(course.from, course.side_from), at_end = distance(course.to, course.side_to);
  const double beside = kBeside * millimetre_;
  // Only a line too far on the low side ends the scan; one too far on the high side is passed
  // over. At 300 dots per inch the limit is 7.09 pixels. Lines already taken can end the scan too.
  if (at_start > beside || at_end > beside) return Scan::ends;
  const bool lies_along =
      at_start >= -beside && at_end >= -beside && std::abs(other.line.width - line.line.width) <= kWider * millimetre_;
  if (lies_along && !is_taken_[index] && !are_parted(line, other)) {
    is_taken_[index] = true;
    group.push_back(other);
  }
  return Scan::goes_on;
}

bool LineGrouping::are_parted(const VoteRecord& seed, const VoteRecord& other) const {
  const LineCourse a = seed.course(axis_), b = other.course(axis_);
  const int from = std::min(a.to, b.to), to = std::max(a.from, b.from);
  // A seed from 100 to 400 and a line from 500 to 900 leave a gap from 400 to 500: a zone line
  // across at 450 parts them, one at 400 doesn't. Overlapping lines have no gap.
  if (from >= to) return false;
  return std::ranges::any_of(seed.crossings, [&](const VoteCrossing& crossing) {
    const int at = along(crossing.point, axis_);
    return crossing.source == LineSource::zone && from < at && at < to;
  });
}

}  // namespace

std::vector<LineGroup> group_lines(std::vector<VoteRecord> records, Axis axis, const CImage& image) {
  return LineGrouping(std::move(records), axis, image).run();
}

}  // namespace tevk
