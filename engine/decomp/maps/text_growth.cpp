#include "engine/decomp/maps/text_growth.h"

#include <array>
#include <climits>
#include <cstdlib>
#include <optional>

#include "engine/decomp/limits.h"
#include "engine/decomp/maps/cell_words.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/outlines/axis.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// How far text is looked for, as a multiple of the letters' size.
constexpr double kReachAlongLine = 2.5;
constexpr double kReachToFarNeighbour = 2.5;
constexpr double kReachToNeighbour = 1.7;

/// So many specks side by side stop the growth; fewer do when there are cells without text before them.
constexpr int kSpeckAllowance = 4;

/// One of an area's four sides: the axis that leads to it, and the step that does.
struct Side {
  Axis axis;
  int step;
};

/// Positions on an axis, in cells, with that of the group between them.
struct Range {
  int low;
  int centre;
  int high;

  constexpr bool operator==(const Range&) const = default;
};

/// The cells around a text group that may belong to its text. A line of cells is a row or a column: those at one
/// position on an axis.
class GrowthArea {
 public:
  GrowthArea(const CHAR_GROUP& group, const RegionMaps& maps, int resolution);

  bool is_empty() const { return ranges_[0].low > ranges_[0].high || ranges_[1].low > ranges_[1].high; }
  bool has_obstructions() const;
  /// Ends the area before lines that are blocked from side to side.
  void end_at_blocked_lines();
  /// Moves sides inwards, each time the one with the shortest way, until nothing obstructs the growth.
  void cut_at_obstructions();
  /// Moves the sides inwards to the outermost text.
  void shrink_to_text();
  void mark() const;

 private:
  Range& range(Axis axis) { return ranges_[static_cast<int>(axis)]; }
  const Range& range(Axis axis) const { return ranges_[static_cast<int>(axis)]; }
  int edge(Side side) const { return side.step < 0 ? range(side.axis).low : range(side.axis).high; }
  static void move_edge(std::array<Range, 2>& ranges, Side side, int position) {
    Range& range = ranges[static_cast<int>(side.axis)];
    (side.step < 0 ? range.low : range.high) = position;
  }
  std::ptrdiff_t stride(Axis axis) const { return axis == Axis::horizontal ? 1 : map_.width(); }

  /// The first line from the centre to a side that passes the test.
  template <class Test>
  std::optional<int> find_outwards(Side side, const Test& test) const;
  template <class Test>
  bool any_on_line(Axis axis, int position, const Test& test) const;
  bool is_blocked_line(Axis axis, int position) const;
  bool is_text_line(Axis axis, int position) const;
  bool is_obstructed_line(Side side, int position) const;
  int textless_cells_before(Side side, int position, const uint8_t* at) const;

  CellMap map_;
  Axis text_axis_;
  uint8_t own_area_;  // marks text areas of this direction
  uint8_t hard_;      // each of these bits is an obstruction by itself
  uint8_t blocked_;   // these and specks
  std::array<Side, 4> sides_;
  std::array<Range, 2> ranges_;  // by axis
};

Range cells_around(const CHAR_GROUP& group, const RegionMaps& maps, Axis axis, float low_margin, float high_margin) {
  const int low = low_side(group.box, axis), high = high_side(group.box, axis), origin = along(maps.origin, axis);
  const int last = (axis == Axis::horizontal ? maps.classes.width() : maps.classes.height()) - 1;
  auto cell_at = [origin](int pixel) { return (pixel - origin) / kCellSize; };
  return {.low = std::max(cell_at(static_cast<int>(static_cast<float>(low) - low_margin)), 0),
          .centre = std::clamp(cell_at((low + high) / 2), 0, last),
          .high = std::min(cell_at(static_cast<int>(static_cast<float>(high) + high_margin)), last)};
}

GrowthArea::GrowthArea(const CHAR_GROUP& group, const RegionMaps& maps, int resolution)
    : map_(maps.classes), text_axis_(group.flags.has(GroupFlag::vertical_text) ? Axis::vertical : Axis::horizontal) {
  const bool is_upright = text_axis_ == Axis::horizontal;
  own_area_ = cell::text_area | (is_upright ? cell::upright : cell::vertical);
  hard_ = cell::picture | cell::line | (is_upright ? cell::vertical : cell::upright);
  blocked_ = hard_ | cell::speck;

  const Axis across = cross_axis(text_axis_);
  sides_ = {{{text_axis_, -1}, {text_axis_, 1}, {across, -1}, {across, 1}}};

  const int size = std::max(extent(group.box, across), kMinWindow);
  auto reach_across = [&](GroupFlag near, GroupFlag far) {
    if (group.flags.has(far)) return dblmuldbl(kReachToFarNeighbour, size);
    return group.flags.has(near) ? dblmuldbl(kReachToNeighbour, size) : dblmuldbl(kLineMargin, resolution);
  };
  const float reach = dblmuldbl(kReachAlongLine, size);
  range(text_axis_) = cells_around(group, maps, text_axis_, reach, reach);
  range(across) = cells_around(group, maps, across, reach_across(GroupFlag::like_above, GroupFlag::like_far_above),
                               reach_across(GroupFlag::like_below, GroupFlag::like_far_below));
}

template <class Test>
std::optional<int> GrowthArea::find_outwards(Side side, const Test& test) const {
  for (int line = range(side.axis).centre; (edge(side) - line) * side.step >= 0; line += side.step) {
    if (test(line)) return line;
  }
  return {};
}

template <class Test>
bool GrowthArea::any_on_line(Axis axis, int position, const Test& test) const {
  const Axis along_line = cross_axis(axis);
  const Range& cells = range(along_line);
  const uint8_t* at = map_.row(0) + position * stride(axis) + cells.low * stride(along_line);
  for (int i = cells.low; i <= cells.high; ++i, at += stride(along_line)) {
    if (test(at)) return true;
  }
  return false;
}

bool GrowthArea::is_blocked_line(Axis axis, int position) const {
  return !any_on_line(axis, position, [this](const uint8_t* at) { return (*at & blocked_) == 0; });
}

bool GrowthArea::is_text_line(Axis axis, int position) const {
  return any_on_line(axis, position, [](const uint8_t* at) { return (*at & (cell::text | cell::doubtful)) != 0; });
}

/// How many cells lie between a cell and the next text towards the centre. One short of the allowance is as good as
/// any more.
int GrowthArea::textless_cells_before(Side side, int position, const uint8_t* at) const {
  const int most = std::min(std::abs(position - range(side.axis).centre), kSpeckAllowance - 1);
  int count = 0;
  while (count < most && (at[-(count + 1) * side.step * stride(side.axis)] & cell::text) == 0) ++count;
  return count;
}

bool GrowthArea::is_obstructed_line(Side side, int position) const {
  int specks = 0, textless_cells = 0;
  return any_on_line(side.axis, position, [&](const uint8_t* at) {
    if (*at & hard_) return true;
    if ((*at & cell::speck) == 0) {
      specks = 0;
      return false;
    }
    const int before = textless_cells_before(side, position, at);
    textless_cells = specks == 0 ? before : std::min(textless_cells, before);
    return ++specks + textless_cells >= kSpeckAllowance;
  });
}

bool GrowthArea::has_obstructions() const {
  const Range &columns = range(Axis::horizontal), &rows = range(Axis::vertical);
  uint64_t found = 0;
  for (int row = rows.low; row <= rows.high; ++row) {
    for_words(map_.row(row) + columns.low, columns.high - columns.low + 1, [&found](uint64_t word) { found |= word; });
  }
  return (found & blocked_ * kEachCell) != 0;
}

void GrowthArea::end_at_blocked_lines() {
  for (bool changed = true; changed && !is_empty();) {
    std::array<Range, 2> shorter = ranges_;
    for (Side side : sides_) {
      const auto line = find_outwards(side, [&](int position) { return is_blocked_line(side.axis, position); });
      if (line) move_edge(shorter, side, *line - side.step);
    }
    changed = shorter != ranges_;
    ranges_ = shorter;
  }
}

void GrowthArea::cut_at_obstructions() {
  while (!is_empty()) {
    int shortest = INT_MAX;
    Side cut_side{};
    for (Side side : sides_) {
      const auto line = find_outwards(side, [&](int position) { return is_obstructed_line(side, position); });
      const int way = line ? std::abs(edge(side) - *line) + 1 : INT_MAX;
      if (way >= shortest) continue;
      shortest = way;
      cut_side = side;
    }
    if (shortest == INT_MAX) return;
    move_edge(ranges_, cut_side, edge(cut_side) - shortest * cut_side.step);
  }
}

void GrowthArea::shrink_to_text() {
  std::array<Range, 2> shorter = ranges_;
  for (Side side : sides_) {
    for (int line = edge(side); (line - range(side.axis).centre) * side.step >= 0; line -= side.step) {
      if (!is_text_line(side.axis, line)) continue;
      move_edge(shorter, side, line);
      break;
    }
  }
  ranges_ = shorter;
}

void GrowthArea::mark() const {
  const Range &columns = range(Axis::horizontal), &rows = range(Axis::vertical);
  for (int row = rows.low; row <= rows.high; ++row) {
    for_words(map_.row(row) + columns.low, columns.high - columns.low + 1, [this](uint64_t& word) {
      const uint64_t free_cells = ~word & cell::text * kEachCell;  // 1 in each
      word |= free_cells * own_area_;
    });
  }
}

}  // namespace

void spread_text_around_clump(const CHAR_GROUP& group, const RegionMaps& maps, int resolution) {
  GrowthArea area(group, maps, resolution);
  if (area.is_empty()) return;
  if (area.has_obstructions()) {
    area.end_at_blocked_lines();
    area.cut_at_obstructions();
    if (area.is_empty()) return;
  }
  area.shrink_to_text();
  area.mark();
}

}  // namespace tevk
