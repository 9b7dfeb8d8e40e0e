// What the finder knows of the page before lines are traced: rule lines, and groups that are no text.
#include <cstdlib>
#include <unordered_set>

#include "engine/blocking/region_tree.h"
#include "engine/blocking/text_lines/line_finder.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

// Prepares a filled finder for the tracing of lines in two independent ways. It frees groups that
// cross one another in clusters, looking only at those without holes and, in each cell, at the big
// groups or, failing these, the normal ones. It also enters rule lines into the cells: level rules
// as runs, upright ones as edges of text. Marks are written over earlier ones in the same cell.
DLIST<CHAR_GROUP>& largest_groups(FinderGroups& cell) { return cell.big.empty() ? cell.normal : cell.big; }

bool has_no_holes(const CHAR_GROUP& group) {
  return !group.outlines.empty() && group.outlines.front()->children.empty();
}

/// Whether two boxes cross, both by more than a third of either.
bool boxes_cross(const I2BOX& a, const I2BOX& b) {
  // Boxes of 30 by 30, shifted by 10 both ways, share 20 by 20 and cross. The last condition rules
  // out a box inside the other, two bars that form a plus, and a box compared with itself.
  const int x = a.h_overlap(b), y = a.v_overlap(b);
  return 3 * x > a.width() && 3 * x > b.width() && 3 * y > a.height() && 3 * y > b.height() &&
         ((x < a.width() && x < b.width()) || (y < a.height() && y < b.height()));
}

/// Calls `visit` with the groups that cross one which is about as wide as high.
template <class Visit>
void for_crossing_groups(LINE_FINDER& finder, const CHAR_GROUP& group, const Visit& visit) {
  const I2BOX& box = group.box;
  const int width = box.width(), height = box.height();
  if (2 * width <= height || 2 * height <= width) return;
  // Cells hold groups by their centres, so the search covers the cells around the box by half its
  // width.
  const int reach = width / 2;
  for (int row = finder.row_of(box.top - reach); row <= finder.row_of(box.bottom + reach); ++row) {
    for (int column = finder.column_of(box.left - reach); column <= finder.column_of(box.right + reach); ++column) {
      for (const CHAR_GROUP* other : largest_groups(finder.groups(column, row))) {
        if (has_no_holes(*other) && boxes_cross(box, other->box)) visit(*other);
      }
    }
  }
}

/// Marks the cells under a level rule with its run.
void mark_row(LINE_FINDER& finder, const CLUMP& rule) {
  const int start = trunc_plus_half(rule.end_a.x), end = trunc_plus_half(rule.end_b.x);
  const float length = rule.end_b.x - rule.end_a.x;
  // Avoids a division by zero below.
  if (length == 0) return;
  // One step per cell width, with the height interpolated: a rule from (100, 200) to (260, 210)
  // has y 205 at x 180. Points outside the area mark the cells at its sides.
  for (int x = start; x <= end; x += kFinderCell) {
    const float y = static_cast<float>(x - start) * (rule.end_b.y - rule.end_a.y) / length + rule.end_a.y;
    FINDER_CELL& cell = finder.cell_at({x, trunc_plus_half(y)});
    cell.run_y = static_cast<int16_t>(trunc_plus_half(y));
    cell.run_height = static_cast<int16_t>(trunc_plus_half(rule.thickness));
  }
}

/// Text ends at an upright rule on both sides.
void mark_column(LINE_FINDER& finder, const CLUMP& rule) {
  const int start = trunc_plus_half(rule.end_a.y), end = trunc_plus_half(rule.end_b.y);
  const float length = rule.end_b.y - rule.end_a.y;
  if (length == 0) return;
  for (int y = start; y <= end; y += kFinderCell) {
    const int x =
        trunc_plus_half(static_cast<float>(y - start) * (rule.end_b.x - rule.end_a.x) / length + rule.end_a.x);
    FINDER_CELL& cell = finder.cell_at({x, y});
    cell.left_edge = cell.right_edge = static_cast<int16_t>(x);
    // Three typical heights stand in for a wide gap. The finder must have been filled before, as
    // this height is 0 until then.
    cell.left_gap = cell.right_gap = static_cast<int16_t>(3 * finder.typical_height);
  }
}

// The kind of the rule decides the direction; rules of other kinds leave no mark.
void mark_rule_lines(LINE_FINDER& finder, const POLY_REGN& region) {
  for (const CLUMP* rule : region.rule_lines) {
    switch (rule->kind) {
      case ClumpKind::underline:
      case ClumpKind::row:
      case ClumpKind::grid_row:
      case ClumpKind::leader:
        mark_row(finder, *rule);
        break;
      case ClumpKind::crossed_line:
      case ClumpKind::column:
      case ClumpKind::grid_column:
        mark_column(finder, *rule);
        break;
      default:
        break;
    }
  }
}

}  // namespace

// Crossing two or more others only makes a group a candidate. It is dropped if one of those it
// crosses is a candidate too, so a lone group with several crossings survives.
void screen_overlapping_components(LINE_FINDER& finder) {
  std::unordered_set<const CHAR_GROUP*> crossed, texture;
  const auto for_groups = [&finder](const auto& visit) {
    for (FINDER_CELL& cell : finder.cells) {
      for (const CHAR_GROUP* group : largest_groups(*cell.groups)) {
        if (has_no_holes(*group)) visit(*group);
      }
    }
  };
  for_groups([&](const CHAR_GROUP& group) {
    int count = 0;
    for_crossing_groups(finder, group, [&count](const CHAR_GROUP&) { ++count; });
    if (count > 1) crossed.insert(&group);
  });
  if (crossed.empty()) return;
  for_groups([&](const CHAR_GROUP& group) {
    if (!crossed.contains(&group)) return;
    for_crossing_groups(finder, group, [&](const CHAR_GROUP& other) {
      if (crossed.contains(&other)) texture.insert(&group);
    });
  });
  // Groups are freed only after both passes, since the sets hold pointers to them and the passes
  // still read their boxes.
  for (FINDER_CELL& cell : finder.cells) {
    const auto is_texture = [&texture](const CHAR_GROUP& group) { return texture.contains(&group); };
    take_matching(largest_groups(*cell.groups), is_texture, group_free);
  }
}

void mark_region_rule_lines(LINE_FINDER& finder, const ISLIST<POLY_REGN>& regions) {
  const POLY_REGN* marked = nullptr;
  for (const POLY_REGN* region : regions) {
    mark_rule_lines(finder, *region);
    const POLY_REGN* outer = enclosing_region(*region);
    // Neighbouring regions in the list often share the enclosing one; its rules, and those farther
    // out, are then not marked again.
    if (outer == marked) continue;
    marked = outer;
    for (; outer; outer = enclosing_region(*outer)) mark_rule_lines(finder, *outer);
  }
}

}  // namespace tevk
