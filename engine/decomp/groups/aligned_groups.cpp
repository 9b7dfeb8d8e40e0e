#include "engine/decomp/groups/aligned_groups.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "engine/decomp/limits.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/list_places.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

constexpr int kMostParts = 11;  // larger than specks, inside one letter
constexpr std::size_t kFewestNeighbours = 3;

/// As high as letters may be, with strokes as wide as theirs.
bool may_be_letter(const JudgedOutline& judged, int resolution) {
  const int w = judged.width, h = judged.height;
  if (w > 2 * h || std::max(w, h) > 4 * resolution) return false;
  int parts = 0;
  for (const POLY_BASE* child : judged.outline.children) {
    parts += std::max(child->box.width(), child->box.height()) > kMinChildHeight;
  }
  if (parts > kMostParts) return false;
  const int stroke = static_cast<int>(judged.shape.stroke_width());
  return w / 16 <= stroke && stroke <= w / 5;
}

/// Drops the boxes behind the first wide gap, counted from a box that they follow.
void cut_at_gap(std::vector<I2BOX>& boxes, I2BOX last, int widest, Axis axis) {
  auto end = std::ranges::find_if(
      boxes, [&](const I2BOX& box) { return -overlap(std::exchange(last, box), box, axis) > widest; });
  boxes.erase(end, boxes.end());
}

/// The clumps of a list of nodes, by the centres of their boxes.
class ClumpPlaces {
 public:
  explicit ClumpPlaces(const DLIST<POLY_BASE>& nodes) : area_(area_of(nodes)), places_(area_, nodes.size()) {
    for (const POLY_BASE* node : nodes) {
      if (node->kind == POLYT_STEP && node->test_flag(NodeFlag::clump)) add(*node);
    }
  }
  void add(const POLY_BASE& clump) { places_.add_back(&clump, clump.box.centre()); }

  /// Those with their centre in the row or column that a box takes, in the order in which they came.
  std::vector<I2BOX> find_in_line(const I2BOX& box, Axis axis) {
    const bool is_row = axis == Axis::horizontal;
    I2BOX line = is_row ? I2BOX(area_.left, box.top, area_.right, box.bottom)
                        : I2BOX(box.left, area_.top, box.right, area_.bottom);
    line.outset(!is_row, is_row);  // halves are rounded
    std::vector<I2BOX> found;
    for (const auto [order, number] : places_.find_in(line)) found.push_back(places_[number].item->box);
    return found;
  }

 private:
  static I2BOX area_of(const DLIST<POLY_BASE>& nodes) {
    I2BOX area;
    for (const POLY_BASE* node : nodes) area |= node->box;
    return area;
  }

  I2BOX area_;
  LIST_PLACES<const POLY_BASE> places_;
};

/// The clumps beside a box, up to the first wide gap on either side, in the order in which the axis meets them.
std::vector<I2BOX> find_neighbours(const I2BOX& box, ClumpPlaces& clumps, Axis axis) {
  const Axis across = cross_axis(axis);
  const int size = extent(box, across);
  std::vector<I2BOX> before, after;
  for (const I2BOX& clump : clumps.find_in_line(box, axis)) {
    const int common = overlap(clump, box, across);
    if (2 * common < extent(clump, across) || 3 * common < size) continue;
    (low_side(clump, axis) < low_side(box, axis) ? before : after).push_back(clump);
  }
  auto by_low_side = [axis](const I2BOX& clump) { return low_side(clump, axis); };
  std::ranges::stable_sort(after, std::less(), by_low_side);
  std::ranges::stable_sort(before, std::greater(), by_low_side);
  cut_at_gap(after, box, size, axis);
  cut_at_gap(before, box, size, axis);
  std::ranges::reverse(before);
  before.insert(before.end(), after.begin(), after.end());
  return before;
}

/// Whether the box reaches from one side to the other of a row of clumps, or of a column.
bool is_in_line(const I2BOX& box, ClumpPlaces& clumps, Axis axis) {
  const std::vector<I2BOX> neighbours = find_neighbours(box, clumps, axis);
  if (neighbours.size() < kFewestNeighbours) return false;
  // What overlaps in the line's direction is one letter, like an i and its dot.
  const Axis across = cross_axis(axis);
  CMean low_sides, high_sides;
  I2BOX letter = neighbours.front();
  auto add_letter = [&] {
    low_sides.Add(low_side(letter, across));
    high_sides.Add(high_side(letter, across));
  };
  for (const I2BOX& next : neighbours) {
    if (low_side(next, axis) < high_side(letter, axis)) {
      letter |= next;
    } else {
      add_letter();
      letter = next;
    }
  }
  add_letter();
  const int tolerance = extent(box, across) / 6;
  auto is_near = [tolerance](const CMean& mean, int side) { return std::abs(mean.Get(10, 2) - side) <= tolerance; };
  return is_near(low_sides, low_side(box, across)) && is_near(high_sides, high_side(box, across));
}

}  // namespace

void flag_aligned_clumps(const DLIST<POLY_BASE>& nodes, std::span<const JudgedOutline> containers, int resolution) {
  std::optional<ClumpPlaces> clumps;
  for (const JudgedOutline& container : containers) {
    if (!may_be_letter(container, resolution)) continue;
    const I2BOX& box = container.outline.box;
    if (!clumps) clumps.emplace(nodes);
    if (!is_in_line(box, *clumps, Axis::horizontal) && !is_in_line(box, *clumps, Axis::vertical)) continue;
    container.outline.set_flag(NodeFlag::clump, true);
    clumps->add(container.outline);
  }
}

}  // namespace tevk
