/*
 * Reshapes the region tree by moving, merging, dissolving and retyping regions. Nodes are unhooked
 * from their parent's list before they are added elsewhere or deleted, so a node never stands in
 * two child lists. The hints steer much of this: a region without any hint at yes counts as
 * undecided and may be dissolved, while text regions are found by their type alone. The geometric
 * tests compare boxes, not outlines.
 */
#include "engine/decomp/region_edits.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "engine/decomp/decomposition_run.h"
#include "engine/decomp/maps/map_drawing.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD least_text_share{0.05};
DOUBLE_THRESHOLD span_margin{0.08};  // of a node's width or height, on either side

// A hint of no counts as undecided too; only a yes protects a region from being dissolved.
bool is_undecided(const POLY_REGN& region) {
  return region.text_hint() != Hint::yes && region.table_hint() != Hint::yes && region.graphic_hint() != Hint::yes;
}

DLIST<POLY_BASE> take_undecided_regions(DLIST<POLY_BASE>& nodes) {
  DLIST<POLY_BASE> taken;
  const auto is_wanted = [](const POLY_BASE& node) {
    const POLY_REGN* region = as_region(&node);
    return region && is_undecided(*region);
  };
  take_matching(nodes, is_wanted, [&taken](POLY_BASE* node) { taken.append_at_end(node); });
  return taken;
}

/// The text regions below a region, parents first; what lies inside them isn't looked at.
std::vector<POLY_REGN*> text_regions_below(POLY_REGN& table) {
  std::vector<POLY_REGN*> texts;
  std::vector<POLY_REGN*> open{&table};
  while (!open.empty()) {
    POLY_REGN* region = open.back();
    open.pop_back();
    if (region->region_type == TEXT_REGN) {
      texts.push_back(region);
      continue;
    }
    // Popping takes from the back, so the children just pushed are turned round to come out in
    // list order: A, B is stored as B, A, and A is popped first.
    const auto first = static_cast<std::ptrdiff_t>(open.size());
    for (POLY_BASE* child : region->children) {
      if (POLY_REGN* inner = as_region(child)) open.push_back(inner);
    }
    std::reverse(open.begin() + first, open.end());
  }
  return texts;
}

}  // namespace

void flatten_undecided_regions(POLY_BASE& node, DLIST<CHAR_GROUP>& groups) {
  DLIST<POLY_BASE> undecided = take_undecided_regions(node.children);
  while (POLY_REGN* region = as_region(undecided.pop_front())) {
    // Undecided regions inside this one are taken out before the node adopts the children,
    // otherwise they would move up undissolved. Put in front, they have their turn before the
    // later siblings. Decided regions aren't opened; they move up whole with the other children.
    DLIST<POLY_BASE> inner = take_undecided_regions(region->children);
    undecided.splice_front(inner);
    groups.splice_back(region->groups);
    node.adopt_children(region->children);
    delete_poly(region);
  }
}

void merge_table_text_regions(POLY_REGN& table) {
  const std::vector<POLY_REGN*> texts = text_regions_below(table);
  if (texts.empty()) return;
  POLY_REGN* all = new POLY_REGN;
  // The first text region lends its attributes but is merged in the loop like the others, so the
  // new region starts with a score of zero and the box of the whole table.
  all->copy_attributes(*texts.front());
  all->parent = nullptr;
  all->text_score = 0;
  all->set_box(table.box);
  all->set_text_hint(Hint::yes);
  all->set_table_hint(Hint::no);
  all->set_graphic_hint(Hint::no);
  for (POLY_REGN* text : texts) {
    all->merge(*text);
    text->parent->children.remove(text);
    delete_poly(text);
  }
  // Added only after the loop, when the old text regions are gone from the tree.
  table.add_child(all);
}

void lift_text_regions(POLY_REGN& region, POLY_REGN& target) {
  // The texts are collected before the first one moves, so the target may lie in the same tree
  // without disturbing the search. A region that is text itself is moved as a whole, and then
  // needs a parent.
  for (POLY_REGN* text : text_regions_below(region)) {
    text->parent->children.remove(text);
    target.add_child(text);
  }
}

DLIST<POLY_BASE> take_spanning_frames(POLY_BASE& node) {
  const I2BOX& around = node.box;
  std::optional<Axis> common;
  const auto spans = [&](const POLY_BASE& child) {
    const POLY_REGN* region = as_region(&child);
    if (!region || (region->region_type != BOX_REGN && region->region_type != CONT_TABLE_REGN)) return false;
    const I2BOX& box = region->box;
    // The child's shape is judged against the node's. In a node 1000 wide and 600 high the
    // difference is -400: a child of 950 by 100 gives -850 and is flat, one of 100 by 580 gives
    // 480 and is upright.
    const bool is_flat = box.height() - box.width() <= around.height() - around.width();
    const Axis axis = is_flat ? Axis::horizontal : Axis::vertical;
    const double margin = span_margin * extent(around, axis);
    // Both ends must come within the margin. Across a width of 1000 a frame may start up to 80
    // pixels in and end up to 80 before the far side.
    if (common.value_or(axis) != axis || low_side(box, axis) - low_side(around, axis) > margin ||
        high_side(around, axis) - high_side(box, axis) > margin) {
      return false;
    }
    // Set only once a frame has passed, so one that falls short doesn't fix the direction for
    // those after it.
    common = axis;
    return true;
  };
  DLIST<POLY_BASE> frames;
  take_matching(node.children, spans, [&frames](POLY_BASE* frame) { frames.append_at_end(frame); });
  frames.sort([](const POLY_BASE* a, const POLY_BASE* b) {
    // The sum is twice the centre's x plus y. A box from (0, 0) to (100, 20) gives 120 and comes
    // before one from (0, 50) to (100, 70) with 220.
    const auto sum = [](const I2BOX& box) { return box.left + box.top + box.right + box.bottom; };
    return sum(a->box) - sum(b->box);
  });
  return frames;
}

void add_picture_region_for_box(const DLIST<POLY_BASE>& nodes, ISLIST<POLY_REGN>& pictures) {
  POLY_REGN* picture = new POLY_REGN;
  // The list must not be empty, as its first node is used unchecked.
  picture->set_box(nodes.front()->box);
  picture->region_type = PICTURE_REGN;
  picture->set_graphic_hint(Hint::yes);
  nodes.front()->add_child(picture);
  pictures.append_at_end(picture);
}

void demote_text_regions(DLIST<POLY_BASE>& nodes) {
  for (POLY_BASE* root : nodes) {
    for_subtree(*root, [](POLY_BASE& node) {
      POLY_REGN* region = as_region(&node);
      if (!region || region->region_type != TEXT_REGN) return;
      region->region_type = CONT_GR_REGN;
      // With no hint left at yes, flatten_undecided_regions may dissolve the region later.
      region->set_text_hint(Hint::undecided);
      region->set_table_hint(Hint::undecided);
      region->set_graphic_hint(Hint::undecided);
    });
  }
}

void mark_line_outlines_in_node(POLY_REGN& region, const POLY_BASE& node, const RegionMaps& maps) {
  for (CLUMP* rule : region.rule_lines) {
    if (rule->kind != ClumpKind::cell_row && rule->kind != ClumpKind::cell_column) continue;
    if (!node.box.contains(rule->box)) continue;
    const ClumpKind kind = rule->kind == ClumpKind::cell_row ? ClumpKind::grid_row : ClumpKind::grid_column;
    for (POLY_BASE* member : rule->members) {
      const POLY_STEP* outline = as_chain(member);
      if (!outline) continue;
      draw_outline_cells(*outline, maps, cell::line, OutlineDepth::alone, CellChange::clear);
      draw_outline_cells(*outline, maps, cell::picture, OutlineDepth::alone);
      // The new tag also makes the outline count as content of a box, which is_cell_side in the
      // region statistics denies to cell rows and columns.
      member->set_tag(static_cast<int>(kind));
    }
  }
}

bool has_text_share(const POLY_REGN& region) {
  if (region.region_type != CONT_GR_REGN || region.groups.empty()) return false;
  for (const POLY_BASE* child : region.children) {
    const POLY_REGN* inner = as_region(child);
    if (inner && inner->region_type == TEXT_REGN) return false;
  }
  int64_t text_area = 0;
  for (const CHAR_GROUP* group : region.groups) {
    if (group->decomp_class == cell::text) text_area += group->box.width() * group->box.height();
  }
  // In a region of 1000 by 400 pixels the text groups must cover more than 20000.
  return text_area > least_text_share * region.box.width() * region.box.height();
}

void retype_small_text_regions(PageRegions regions, int resolution) {
  // A resolution of 300 gives 15 and 100: a region of 10 by 90 is small, one of 10 by 120 isn't.
  const int narrow = resolution / 20, wide = resolution / 3;
  const auto is_small = [=](const POLY_REGN& region) {
    const int w = region.box.width(), h = region.box.height();
    return (w < narrow && h < wide) || (w < wide && h < narrow);
  };
  take_matching(regions.text_regions, is_small, [&regions](POLY_REGN* region) {
    region->region_type = GRAPHIC_REGN;
    regions.other_regions.append_at_end(region);
  });
}

}  // namespace tevk
