/*
 * Measures the shape of outlines: how deep their trees go, how ragged or thick their ink is, and
 * how winding or straight their edges run. `InkShape` reads perimeter and area once and derives
 * its ratios from these two numbers, and the functions for nodes and groups subtract the same
 * offset from their own figures. The walks along a chain take its steps in order and build the
 * result up in small local state. Depth measuring and pruning change the tree, while the other
 * functions leave it as it is.
 */
#include "engine/decomp/outlines/outline_measures.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <utility>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD compactness_offset{17};

// The factor 16 sets the scale: a square of side 10 gives 40 * 40 / (16 * 100) = 1. The sign of
// the area doesn't matter.
double square_to_area(double perimeter, int area) { return perimeter * perimeter / std::abs(dblmuldbl(16.0, area)); }

/// Adds up how far something goes to and fro.
class ToAndFro {
 public:
  explicit ToAndFro(int start) : from_(start), farthest_(start) {}
  void move_to(int at) {
    // `from_` is the last turning point and `farthest_` the extreme reached since then. Going from
    // 0 to 10, 9 and 7, the 9 is passed over, and the 7 books the 10 and opens a way back from
    // there, so the length is 10 + 3 = 13.
    const int way = farthest_ - from_;
    if (way == 0 || (at - farthest_) * way > 0) {
      farthest_ = at;
    } else if (std::abs(at - farthest_) > 1) {  // a notch of one pixel is no way back
      turned_ += std::abs(way);
      from_ = farthest_;
      farthest_ = at;
    }
  }
  int length() const { return turned_ + std::abs(farthest_ - from_); }

 private:
  int from_;
  int farthest_;
  int turned_ = 0;
};

}  // namespace

int outline_tree_depth(POLY_BASE& root) {
  struct Level {
    POLY_BASE* node;
    POLY_BASE* next_child;
    int height;
  };
  std::vector<Level> open{{&root, root.children.front(), 0}};
  for (;;) {
    Level& level = open.back();
    if (POLY_BASE* child = level.next_child) {
      // The next sibling is noted before the descent, so that the walk resumes behind this child
      // later. `level` must not be used after the `push_back` below, which may move the vector's
      // elements.
      level.next_child = level.node->children.next_of(child);
      if (child->children.empty()) {  // as most are
        child->set_depth(0);
        level.height = std::max(level.height, 1);
      } else {
        open.push_back({child, child->children.front(), 0});
      }
      continue;
    }
    const int height = level.height;
    level.node->set_depth(height);
    open.pop_back();
    if (open.empty()) return height;
    open.back().height = std::max(open.back().height, height + 1);
  }
}

bool prune_short_outlines(DLIST<POLY_BASE>& outlines) {
  constexpr int kFewestSteps = 8;
  take_matching(
      outlines, [](const POLY_BASE& node) { return node.step_count < kFewestSteps; }, delete_poly);
  int height = 0;
  for (POLY_BASE* outline : outlines) height = std::max(height, outline_tree_depth(*outline));
  return !outlines.empty() && height == 0;
}

int child_outline_count(const CHAR_GROUP& group) {
  std::size_t count = 0;
  for (const POLY_STEP* outline : group.outlines) count += outline->children.size();
  return static_cast<int>(count);
}

InkShape::InkShape(const POLY_BASE& node) : perimeter(node.hole_weighted_perimeter()), area(node.area_with_holes()) {}

double InkShape::raggedness() const { return square_to_area(perimeter, area); }
double InkShape::compactness() const { return raggedness() - compactness_offset; }

double InkShape::stroke_width() const {
  // Cut to whole pixels, so a perimeter below 1 counts as none. A bar of 100 by 5 gives 2 * 500 /
  // 210, about 4.8.
  const int length = static_cast<int>(perimeter);
  return length == 0 ? 0 : std::abs(dblmuldbl(2.0, area)) / length;
}

double outline_node_compactness_at(const POLY_BASE& node, int smallest_child) {
  return square_to_area(node.weighted_perimeter(smallest_child), node.area_with_holes_above(smallest_child)) -
         compactness_offset;
}

double outline_metric_base(const CHAR_GROUP& group) {
  return group_compactness(group) - static_cast<float>(compactness_offset);
}

double stroke_width_in_box(const POLY_STEP& outline, const I2BOX& box) {
  if (!outline.box.overlaps(box)) return 0;
  int64_t steps = 0;
  int64_t area = 0;
  auto add = [&](const POLY_STEP& chain) {
    steps += chain.intersects_box(box);
    area += chain.box_overlap_area(box);
  };
  add(outline);
  for (const POLY_BASE* child : outline.children) {
    const POLY_STEP* chain = as_chain(child);
    if (chain && chain->box.overlaps(box)) add(*chain);
  }
  return steps == 0 ? std::numeric_limits<double>::max() : 2.0 * area / steps;
}

double step_run_length_ratio(const POLY_STEP& outline) {
  ToAndFro x(outline.start.x), y(outline.start.y);
  for (const ChainStep step : outline.steps()) {
    // The end of a step is what counts, as the start is known to the constructor. A rectangle of
    // 10 by 20 gives (20 + 40) / (2 * 30) = 1.
    x.move_to(step.x + step.dx());
    y.move_to(step.y + step.dy());
  }
  return (x.length() + y.length()) / (2.0 * (outline.box.width() + outline.box.height()));
}

std::vector<OutlineRun> fit_outline_runs(const POLY_STEP& outline) {
  constexpr int kWindow = 4;
  constexpr int kStraight = 3;  // steps of a window that go the same way
  std::vector<OutlineRun> runs;
  std::array<int, 4> counts{};  // of the window's steps, by direction
  int place = 0, direction = -1;
  for (const ChainStep step : outline.steps()) {
    ++counts[step.code];
    // The step four places back leaves the window as the new one enters. With 3 of 4 steps needed,
    // two directions can't tie.
    if (place >= kWindow) --counts[outline.code_at(place - kWindow)];
    ++place;
    const auto most = std::ranges::max_element(counts);
    const int before = std::exchange(direction, *most < kStraight ? -1 : static_cast<int>(most - counts.begin()));
    if (direction < 0) continue;
    const bool is_upright = direction % 2 == 1;
    // A window without a clear direction sets -1, so the stretch after it opens a new run even if
    // it goes the same way as before. The first run opens by this rule too, which is why `back` is
    // valid below.
    if (direction != before) runs.push_back({is_upright ? Axis::vertical : Axis::horizontal});
    runs.back().line.add(is_upright ? step.y : step.x, is_upright ? step.x : step.y);
  }
  return runs;
}

}  // namespace tevk
