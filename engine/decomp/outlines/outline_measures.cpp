#include "engine/decomp/outlines/outline_measures.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD compactness_offset{17};

double square_to_area(double perimeter, int area) { return perimeter * perimeter / std::abs(dblmuldbl(16.0, area)); }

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
      level.next_child = level.node->children.next_of(child);
      open.push_back({child, child->children.front(), 0});
      continue;
    }
    const int height = level.height;
    level.node->set_depth(height);
    open.pop_back();
    if (open.empty()) return height;
    open.back().height = std::max(open.back().height, height + 1);
  }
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

}  // namespace tevk
