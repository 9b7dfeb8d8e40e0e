// Regions of boxes that hang together, one below the other.
#include "engine/regions/outlines/box_runs.h"

#include <algorithm>
#include <vector>

#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/line_cutting.h"
#include "engine/regions/outlines/text_polygon.h"

namespace tevk {
namespace {

/// Whether a run ends above the box. `after` follows the box; null for none.
bool starts_run(const I2BOX& box, const I2BOX& above, const TEXT_LINE* after) {
  // A gap between the rows starts a run, while rows that overlap carry on with it.
  if (box.top != above.bottom) return box.top > above.bottom;
  // When the rows just touch, the columns decide. If the box above ends at row 100 in columns 0 to
  // 50, one from row 100 in columns 80 to 120 starts a run, unless the box after it also begins at
  // row 100 or higher.
  const bool is_alone = !after || after->box.top > above.bottom;
  return is_alone && box.h_overlap(above) < 0;
}

/// Boxes without an area vanish.
std::vector<DLIST<TEXT_LINE>> take_runs(POLY_REGN& region) {
  DLIST<TEXT_LINE>& lines = region.text_lines;
  DLIST_ITERATOR<TEXT_LINE> at(lines);
  at.begin();
  while (const TEXT_LINE* line = *at) {
    if (line->box.left >= line->box.right || line->box.top >= line->box.bottom) {
      // The iterator moves on with the drop, so only the other branch calls next().
      drop_line(region, at);
    } else {
      at.next();
    }
  }
  std::vector<DLIST<TEXT_LINE>> runs;
  while (TEXT_LINE* line = lines.pop_front()) {
    // The line is already popped, so front() is the box that follows it.
    if (runs.empty() || starts_run(line->box, runs.back().back()->box, lines.front())) runs.emplace_back();
    runs.back().append_at_end(line);
  }
  return runs;
}

// Rows and columns that two boxes share count twice.
int covered_area(const DLIST<TEXT_LINE>& lines) {
  int area = 0;
  for (const TEXT_LINE* line : lines) area += line->box.width() * line->box.height();
  return area;
}

bool lies_inside(const POLY_BASE& node, const POLY_REGN& region) {
  const POLY_STEP* chain = as_chain(&node);
  return chain ? chain->inside_region(region) : static_cast<const POLY_VECT&>(node).inside(region);
}

// Collected before anything moves, since moving nodes would change the list that is walked here.
std::vector<POLY_BASE*> nodes_inside(const POLY_REGN& part, const POLY_REGN& region) {
  std::vector<POLY_BASE*> nodes;
  for (POLY_BASE* node : region.children) {
    if (lies_inside(*node, part)) nodes.push_back(node);
  }
  return nodes;
}

}  // namespace

// Needs region.parent. This links the part into the tree only; entering it in the page's list is
// up to the caller.
POLY_REGN& add_part_beside(POLY_REGN& region, DLIST<TEXT_LINE>& boxes) {
  POLY_REGN& part = *new POLY_REGN;
  part.region_type = region.region_type;
  part.set_flags(RegionFlag::vertical_text, region.test_flags(RegionFlag::vertical_text));
  part.parent = region.parent;
  DLIST_ITERATOR<POLY_BASE>(region.parent->children, &region).append_after(&part);
  take_lines(part, boxes);
  staircase_from_lines(part);
  return part;
}

void split_box_runs(POLY_REGN& region, ISLIST_ITERATOR<POLY_REGN>& place) {
  const double thin = thin_width(region);
  std::vector<DLIST<TEXT_LINE>> runs = take_runs(region);
  // The search for the largest run below needs at least one.
  if (runs.empty()) return;
  // Splicing empties the largest run, so the loop skips it. Of equal runs the first one stays.
  region.text_lines.splice_back(*std::ranges::max_element(runs, {}, covered_area));
  for (DLIST<TEXT_LINE>& run : runs) {
    if (run.empty()) continue;
    POLY_REGN& part = add_part_beside(region, run);
    // Content can be matched only now that the part has its outline. A part no wider than thin
    // takes none: in a region of 1000 by 400, that is up to 65.
    if (part.box.width() > thin) move_nodes(nodes_inside(part, region), part);
    place.append(&part);
  }
}

}  // namespace tevk
