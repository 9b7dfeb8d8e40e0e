/*
 * Merges graphics with the graphics and boxes near them, and then with rule lines that cross them
 * or run along their top. Both passes work the same way: a box is grown by one neighbour after
 * another as long as it reaches no region that must stay apart, and absorb then moves what stands
 * in it into one region. Each pass handles a list of siblings first and then goes down into the
 * boxes and containers left in it.
 */
#include "engine/pdf/parse/graphic_joining.h"

#include <algorithm>
#include <optional>

#include "engine/lines/page/tree_lines.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

bool is_joinable(const POLY_REGN& region) {
  // A graphic that is hinted as certain stays as it is and also blocks others from growing over
  // it.
  if (region.is_graphic()) return region.graphic_hint() != Hint::yes;
  if (region.region_type != BOX_REGN) return false;
  bool holds_graphic = false;
  for (const POLY_BASE* child : region.children) {
    const POLY_REGN* const inner = as_region(child);
    if (!inner) continue;
    if (inner->region_type == TEXT_REGN || inner->region_type == TABLE_REGN) return false;
    holds_graphic = holds_graphic || inner->is_graphic();
  }
  // The hint matters only for a box that holds a graphic; one without text, tables or graphics can
  // always join.
  return !holds_graphic || region.graphic_hint() != Hint::yes;
}

I2BOX joined(I2BOX a, const I2BOX& b) { return a |= b; }

/// Whether a box reaches nothing that must stay apart.
bool is_clear(const I2BOX& box, const DLIST<POLY_BASE>& nodes) {
  return count_nodes(nodes, [&box](const POLY_BASE& node) {
           const POLY_REGN* const region = as_region(&node);
           // Only regions can be in the way; outlines and other nodes are simply taken in if they
           // lie inside.
           return region && !is_joinable(*region) && common_area(*region, box) > 0;
         }) == 0;
}

/// What can join the box next; null for nothing.
const POLY_REGN* next_neighbour(const I2BOX& box, const DLIST<POLY_BASE>& nodes) {
  constexpr int kNear = 10;  // pixels
  const I2BOX around = widened(box, kNear);
  for (const POLY_BASE* node : nodes) {
    const POLY_REGN* const region = as_region(node);
    if (!region || !region->box.overlaps(around)) continue;
    if (is_joinable(*region)) {
      // A region already inside the box is passed over. This keeps the starting region from being
      // its own neighbour and makes the box grow each time, so that grown_by_neighbours comes to
      // an end.
      if (!box.contains(region->box) && is_clear(joined(box, region->box), nodes)) return region;
    } else if (region->box.overlaps(box)) {
      // Something that must stay apart already reaches into the box, and every larger box would
      // hold this one, so looking further is of no use.
      return nullptr;
    }
  }
  return nullptr;
}

// Each step looks around the new box: from 0 to 100, a neighbour at 108 to 200 is taken, and then
// one at 205, which was too far away before.
I2BOX grown_by_neighbours(I2BOX box, const DLIST<POLY_BASE>& nodes) {
  while (const POLY_REGN* neighbour = next_neighbour(box, nodes)) box |= neighbour->box;
  return box;
}

/// Makes a graphic of the box, which gets all that stands in it.
void absorb(POLY_REGN& region, DLIST<POLY_BASE>& nodes, const I2BOX& box) {
  DLIST<POLY_BASE> inside;
  // The region itself must stay in the list, as the callers' iterators stand on it. Nodes that
  // only partly lie in the box stay too.
  const auto is_inside = [&](const POLY_BASE& node) { return &node != &region && box.contains(node.box); };
  take_matching(nodes, is_inside, [&inside](POLY_BASE* node) { inside.append_at_end(node); });
  while (POLY_BASE* node = inside.pop_front()) {
    POLY_REGN* const other = as_region(node);
    if (other && other->is_graphic()) {
      // Graphics are merged rather than nested; other nodes become children.
      merge_into_region(other, region);
    } else {
      region.add_child(node);
    }
  }
  region.region_type = GRAPHIC_REGN;
  region.set_box(box);
}

bool holds_graphic(const I2BOX& box, const DLIST<POLY_BASE>& nodes) {
  return count_nodes(nodes, [&box](const POLY_BASE& node) {
           const POLY_REGN* const region = as_region(&node);
           // A graphic that the box was grown from counts as well, so this fails only where boxes
           // alone have met.
           return region && region->is_graphic() && box.contains(region->box);
         }) > 0;
}

/// A box that becomes part of a graphic stays as what was drawn.
void keep_drawn_box(POLY_REGN& region) {
  POLY_REGN* const drawn = new POLY_REGN;
  drawn->set_box(I2BOX(region.box));
  drawn->region_type = BOX_REGN;
  region.add_child(drawn);
}

/// `visit` goes over the children of what may hold graphics of its own.
void for_holders(DLIST<POLY_BASE>& nodes, void (*visit)(DLIST<POLY_BASE>&)) {
  for (POLY_BASE* node : nodes) {
    if (is_region_of(node, BOX_REGN) || is_region_of(node, CONT_REGN)) visit(node->children);
  }
}

/// The graphic lengthened by a line on the side that the line stands out on; nothing when it doesn't.
std::optional<I2BOX> lengthened(I2BOX graphic, const CLUMP& line) {
  const I2BOX before = graphic;
  if (is_horizontal(line)) {
    if (line.box.top < graphic.top) {
      // For a graphic from 100 to 300, a horizontal line from 90 to 94 moves the top to 90. Its
      // ends may stand out to the left or right without widening the graphic.
      graphic.top = line.box.top;
    } else {
      graphic.bottom = std::max(graphic.bottom, line.box.bottom);
    }
  } else if (line.box.left < graphic.left) {
    graphic.left = line.box.left;
  } else {
    graphic.right = std::max(graphic.right, line.box.right);
  }
  if (graphic == before) return {};
  return graphic;
}

/// The graphic with a line that crosses it.
std::optional<I2BOX> box_with_crossing_line(const POLY_REGN& graphic, const CLUMP& line,
                                            const DLIST<POLY_BASE>& nodes) {
  const I2BOX both = joined(graphic.box, line.box);
  // The whole line is tried first. If that would reach something that must stay apart, the graphic
  // grows only on the side that the line stands out on.
  if (is_clear(both, nodes)) return both;
  const std::optional<I2BOX> longer = lengthened(graphic.box, line);
  return longer && is_clear(*longer, nodes) ? longer : std::nullopt;
}

/// Whether a line runs along the top of a graphic, as that of a chart does.
bool lies_on_top(const POLY_REGN& graphic, const CLUMP& line) {
  constexpr int kAbove = 10, kBeside = 20, kBelow = 15;  // pixels
  if (!is_horizontal(line)) return false;
  const float left = std::min(line.end_a.x, line.end_b.x), right = std::max(line.end_a.x, line.end_b.x);
  const int middle = static_cast<int>((line.end_a.y + line.end_b.y) / 2);
  const bool is_above =
      graphic.box.top - middle < kAbove && left > graphic.box.left - kBeside && right < graphic.box.right + kBeside;
  if (!is_above) return false;
  const int strip = middle + kBelow;
  const int64_t covered =
      common_area(graphic, to_box({static_cast<int>(left), strip, static_cast<int>(right), strip + 1}));
  // The graphic must cover over four fifths of the line's length, measured 15 pixels below it: for
  // a line of 500 pixels at height 95, more than 400 at height 110.
  return 5 * static_cast<float>(covered) > 4 * (right - left);
}

bool is_crossed_by(const POLY_REGN& graphic, const CLUMP& line) {
  // More than a third of the line's box must lie in the graphic.
  return graphic.box.overlaps(line.box) && 3 * common_area(graphic, line.box) > line.box.area();
}

void attach_lines(POLY_REGN& graphic, DLIST<POLY_BASE>& nodes) {
  POLY_REGN* const around = enclosing_region(graphic);
  if (!around) return;
  DLIST_ITERATOR<CLUMP> at(around->rule_lines);
  for (CLUMP* line = at.begin(); line; line = *at) {
    std::optional<I2BOX> box;
    if (is_crossed_by(graphic, *line)) {
      box = box_with_crossing_line(graphic, *line, nodes);
    } else if (lies_on_top(graphic, *line)) {
      box = joined(graphic.box, line->box);
      if (!is_clear(*box, nodes)) box.reset();
    }
    // The graphic grows at once, so the lines that follow are tested against its new box; those
    // already passed aren't tried again.
    if (box) absorb(graphic, nodes, grown_by_neighbours(*box, nodes));
    // A line that still stands out, as after growing on one side only, remains a rule line of the
    // region around.
    if (box && graphic.box.contains(line->box)) {
      delete at.remove();
    } else {
      at.next();
    }
  }
}

}  // namespace

void join_graphics(DLIST<POLY_BASE>& nodes) {
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = at.next()) {
    POLY_REGN* const region = as_region(node);
    if (!region || !is_joinable(*region)) continue;
    const I2BOX box = grown_by_neighbours(region->box, nodes);
    // Nothing was near, or there are only boxes, which don't make a graphic by themselves.
    if (box == region->box || !holds_graphic(box, nodes)) continue;
    // Must come before absorb, which overwrites the region's type and box.
    if (region->region_type == BOX_REGN) keep_drawn_box(*region);
    absorb(*region, nodes, box);
  }
  // Boxes that have just become graphics are no longer visited here.
  for_holders(nodes, join_graphics);
}

void attach_lines_to_graphics(DLIST<POLY_BASE>& nodes) {
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = at.next()) {
    if (is_open_graphic(*node)) attach_lines(*as_region(node), nodes);
  }
  for_holders(nodes, attach_lines_to_graphics);
}

}  // namespace tevk
