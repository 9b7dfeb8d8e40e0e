/*
 * Sorts the pieces around a ruled outline into the cells made from its rules, and puts the cells
 * or their table into the outline's list. `drop_junctions` deletes remnants of crossings from a
 * list of pieces. `fill_cells` lets the cells choose first, from the cut pieces and from the
 * outline's siblings, and gives the table what they leave. Lines inside the cells are separated on
 * the way, so parents must be linked before that step. Pieces that match the outline itself are
 * set aside in `equal`, not put into a cell.
 */
#include "engine/lines/tables/cell_filling.h"

#include <array>
#include <climits>
#include <cstdlib>
#include <vector>

#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"

namespace tevk {
namespace {

constexpr int kJunctionMargin = 3;  // pixels
constexpr int kCornerSize = 50;     // pixels of a region's corner

bool is_horizontal_rule(const CLUMP& rule) {
  return rule.kind == ClumpKind::row || rule.kind == ClumpKind::cell_row || rule.kind == ClumpKind::grid_row;
}

/// The corner of a box that an end of a rule comes to: 0 upper right, 1 upper left, 2 lower right, 3 lower left; 4 for
/// none. Codes of opposite corners add up to 3.
int box_corner_of_clump(const I2BOX& box, const CLUMP& rule) {
  const std::array<I2COORD, 4> corners = {
      I2COORD{box.right, box.top}, {box.left, box.top}, {box.right, box.bottom}, {box.left, box.bottom}};
  // Three times the end less twice the corner is the corner plus three times the end's distance
  // from it. This still lies in the box when the end is in the third of the box next to the
  // corner. In a box from x 0 to 30 with the corner at 30, an end at 25 gives 15 and is near,
  // while one at 19 gives -3 and is not.
  const auto is_near = [&box](F4COORD end, I2COORD corner) {
    return box.contains(I2COORD(clamp_coordinate(static_cast<int>(end.x * 3 + 0.5F) - 2 * corner.x),
                                clamp_coordinate(static_cast<int>(end.y * 3 + 0.5F) - 2 * corner.y)));
  };
  // The first code that fits wins, so a short rule with ends near two corners counts for one of
  // them.
  for (const int code : {0, 1, 3, 2}) {
    if (is_near(rule.end_a, corners[code]) || is_near(rule.end_b, corners[code])) return code;
  }
  return 4;
}

bool subtree_has_line_part(const POLY_BASE& node) {
  bool found = false;
  for_subtree(node, [&found](const POLY_BASE& inner) { found |= inner.test_flag(NodeFlag::line_part); });
  return found;
}

/// Whether a piece lies in a corner of the table or box around it; it is then no letter.
bool outline_in_region_corner(POLY_BASE& piece) {
  // Climbs to the nearest table or box; other regions on the way are passed over.
  const POLY_BASE* region = piece.parent;
  auto is_frame = [](const POLY_REGN* node) {
    return node && (node->region_type == TABLE_REGN || node->region_type == BOX_REGN);
  };
  while (region && !is_frame(as_region(region))) region = region->parent;
  if (!region) return false;
  const I2BOX& frame = region->box;
  const I2BOX& box = piece.box;
  const bool at_side = box.right < frame.left + kCornerSize || box.left > frame.right - kCornerSize;
  const bool at_end = box.bottom < frame.top + kCornerSize || box.top > frame.bottom - kCornerSize;
  if (!at_side || !at_end) return false;
  // A piece found in a corner is also tagged, so this is more than a test: calling it for a piece
  // changes that piece.
  piece.set_tag(kUnevenEdges);
  return true;
}

bool is_junction(POLY_BASE& piece, const DLIST<CLUMP>& rules) {
  if (!piece.test_flag(NodeFlag::framed) || subtree_has_line_part(piece)) return false;
  I2BOX box = piece.box;
  // The box is widened because the rules were cut away around the piece and their ends may stop
  // just short of it.
  box.outset(kJunctionMargin, kJunctionMargin);
  int count = 0, horizontal = 0, corners = 0;
  for (const CLUMP* rule : rules) {
    const int corner = box_corner_of_clump(box, *rule);
    if (corner == 4) continue;
    horizontal += is_horizontal_rule(*rule);
    corners += corner;
    // A third rule already rules out the test for a pair, so the rest needn't be looked at.
    if (++count == 3) break;
  }
  if (count == 0) return false;
  // Two rules make a junction when one is horizontal, the other is not, and they come to opposite
  // corners, as 0 and 3 or 1 and 2. Other counts and corners are left to the test for the frame's
  // corner.
  return (count == 2 && horizontal == 1 && corners == 3) || outline_in_region_corner(piece);
}

/// A point on an outline or in it.
I2COORD representative_point(const POLY_STEP& outline) {
  const I2COORD centre = outline.box.centre();
  // The centre of a bent or hollow outline can lie outside its ink; then the step nearest to the
  // centre stands in for it.
  if (outline.point_winding(centre) != 0) return centre;
  I2COORD nearest = outline.start;
  int least = INT_MAX;
  for (const ChainStep step : outline.steps()) {
    const I2COORD point(step.x, step.y);
    const int distance = distance_manhattan(point, centre);
    if (distance >= least) continue;
    least = distance;
    nearest = point;
  }
  return nearest;
}

bool lies_in(const POLY_BASE& node, const POLY_REGN& region) {
  if (!region.box.touches(node.box)) return false;
  if (const POLY_STEP* outline = as_chain(&node)) {
    // An outline that sticks out of the region still belongs to it when its representative point
    // is inside. Other nodes must have their whole box within the region's box.
    return outline->inside_region(region) ||
           (region.box.overlaps(node.box) && region.contains_point(representative_point(*outline)));
  }
  return region.box.contains(node.box) && region.contains_point(node.box.centre());
}

/// Moves what lies in a region from a list into it; the outline that the region was made of goes to `equal`.
void take_pieces(POLY_REGN& region, const POLY_BASE& outline, DLIST<POLY_BASE>& pieces, DLIST<POLY_BASE>& equal) {
  const auto is_inside = [&region](POLY_BASE& piece) { return lies_in(piece, region); };
  take_matching(pieces, is_inside, [&](POLY_BASE* piece) {
    if (roughly_equal_outlines(outline, *piece)) {
      equal.append_at_end(piece);
    } else {
      region.add_child(piece);
    }
  });
}

enum class Siblings { before, after };

void take_siblings(POLY_REGN& region, const DLIST_ITERATOR<POLY_BASE>& outline, Siblings which) {
  DLIST<POLY_BASE>& list = outline.list();
  POLY_BASE* node = which == Siblings::after ? list.next_of(*outline) : list.front();
  POLY_BASE* end = which == Siblings::after ? nullptr : *outline;
  while (node != end) {
    // The successor is fetched first, because moving the node into the region changes its links.
    POLY_BASE* next = list.next_of(node);
    if (lies_in(*node, region)) {
      list.remove(node);
      region.add_child(node);
    }
    node = next;
  }
}

/// What the region around a table tells of its content.
void take_hints(POLY_REGN& cell, const POLY_REGN& around) {
  cell.set_graphic_hint(around.graphic_hint());
  cell.set_table_hint(around.table_hint());
  const bool is_outer = around.test_flags(RegionFlag::keeps_box) || !around.parent || !around.parent->parent;
  // A yes for text is weakened to undecided when it comes from an outer region, while one from a
  // region deeper in the tree is passed on.
  cell.set_text_hint(around.text_hint() == Hint::yes && is_outer ? Hint::undecided : around.text_hint());
}

}  // namespace

bool roughly_equal_outlines(const POLY_BASE& outline, const POLY_BASE& piece) {
  return outline.box == piece.box &&
         (outline.area == piece.area || (outline.parent && outline.parent->box == piece.box));
}

void drop_junctions(const DLIST<CLUMP>& rules, const DLIST<POLY_BASE>& cells, DLIST<POLY_BASE>& pieces) {
  int dropped = 0;
  const auto joins_rules = [&rules](POLY_BASE& piece) { return is_junction(piece, rules); };
  take_matching(pieces, joins_rules, [&dropped](POLY_BASE* piece) {
    delete_poly(piece);
    ++dropped;
  });
  // With at least three junctions gone and a single cell, the cell is marked as framed.
  if (dropped > 2 && cells.size() == 1) cells.front()->set_flag(NodeFlag::framed, true);
}

void fill_cells(TOUCHCHAR_WORK& work, const LineSeparation& separation, POLY_REGN* table, DLIST<POLY_BASE>& cells,
                RuledParts& parts) {
  POLY_BASE& outline = **parts.at;
  const POLY_REGN* around = enclosing_region(outline);
  for (POLY_BASE* node : cells) {
    // The list of cells must hold regions and nothing else, as the result of the cast is used
    // unchecked.
    POLY_REGN& cell = *as_region(node);
    if (around) take_hints(cell, *around);
    take_pieces(cell, outline, parts.inside, parts.equal);
    take_pieces(cell, outline, parts.characters, parts.equal);
    take_siblings(cell, parts.at, Siblings::after);
    // The parent is linked before the children are searched, because an outline among them that
    // falls into cells itself asks for the region around it.
    cell.parent = table ? table : outline.parent;
    separate_lines_in_list(work, cell.children, separation);
    // Earlier siblings join after the separation, so the pass over the cell's children doesn't
    // include them.
    take_siblings(cell, parts.at, Siblings::before);
  }
  // Without a table the cells stand on their own, and pieces that no cell took stay in `parts` for
  // the caller.
  if (!table) {
    if (cells.size() == 1) as_region(cells.front())->region_type = BOX_REGN;
    parts.at.splice_before(cells);
    return;
  }
  // The cells have had their choice by now, so the table gets what lies between or across them.
  take_siblings(*table, parts.at, Siblings::after);
  table->adopt_children(parts.inside);
  table->parent = outline.parent;
  separate_lines_in_list(work, table->children, separation);
  take_siblings(*table, parts.at, Siblings::before);
  for (POLY_BASE* piece : parts.characters) {
    piece->parent = table;
    // For the characters the search goes into their children, not over the characters themselves.
    separate_lines_in_list(work, piece->children, separation);
  }
  table->adopt_children(parts.characters);
  table->adopt_children(cells);
  parts.at.insert(table);
}

}  // namespace tevk
