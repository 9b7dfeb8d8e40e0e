/*
 * Cleans up graphics that overlap, nest or turn out to be something else, in passes that each walk
 * the tree recursively and change it in place. A graphic whose hint is already yes is never merged
 * away, retyped or dropped here. Contents and rule lines are handed on before a merged or retyped
 * graphic is deleted, while a small one is dropped whole. The walks read the iterator again after
 * a removal instead of stepping on, as the removal has already brought them to the next node.
 */
#include "engine/pdf/parse/graphic_overlaps.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "engine/model/outlines/polygon_rects.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/list_moves.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD merged_overlap{0.3};  // as a share of the smaller graphic

// Graphics of 1000 and 400 must share more than 0.3 * 400 = 120. Measuring by the smaller one lets
// a small graphic that lies mostly in a large one count.
bool cover_each_other(const POLY_REGN& a, const POLY_REGN& b) {
  const double smaller = std::min(std::abs(a.area), std::abs(b.area));
  return static_cast<double>(common_area(a, b)) > merged_overlap * smaller;
}

/// The first graphic behind this one that covers much of it; null for none.
POLY_REGN* overlapping_one(const POLY_REGN& graphic, const DLIST<POLY_BASE>& nodes) {
  // Looking only behind the graphic is enough to meet each pair once, and it keeps a graphic from
  // being compared with itself.
  for (POLY_BASE* node = nodes.next_of(&graphic); node; node = nodes.next_of(node)) {
    if (is_open_graphic(*node) && cover_each_other(graphic, *as_region(node))) return as_region(node);
  }
  return nullptr;
}

/// A graphic with the outline and the contents of both.
POLY_REGN* united(POLY_REGN& first, POLY_REGN& second) {
  std::vector<I2BOX> boxes;
  for (const POLY_REGN* region : {&first, &second}) {
    for (const tagRECT& rect : polygon_to_rects(*region)) boxes.push_back(to_box(rect));
  }
  DLIST<POLY_BASE> pieces = boxes_to_union_outline(boxes);
  POLY_REGN* const both = as_region(pieces.pop_front());
  delete_poly_list(pieces);
  if (!both) return nullptr;
  // The fresh outline may bring children of its own; they go before the contents of the two
  // graphics come in.
  delete_poly_list(both->children);
  both->region_type = first.region_type;
  both->parent = first.parent;
  for (POLY_REGN* region : {&second, &first}) {
    both->adopt_children(region->children);
    both->rule_lines.splice_back(region->rule_lines);
  }
  return both;
}

// Here outer is the graphic that the nodes stand in, or null. Contents of an absorbed graphic join
// the children of outer, a list that is still being walked, so graphics among them get their turn
// as well.
void absorb_nested(DLIST<POLY_BASE>& nodes, POLY_REGN* outer) {
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    POLY_REGN* const region = as_region(node);
    if (region && region->is_graphic() && outer && region->graphic_hint() != Hint::yes) {
      at.remove();
      merge_into_region(region, *outer);
      continue;
    }
    // An outline passes the graphic around it on to its children, a graphic becomes the outer one
    // itself, and a region of another kind shields what lies in it.
    absorb_nested(node->children, !region ? outer : region->is_graphic() ? region : nullptr);
    at.next();
  }
}

bool is_outline(const POLY_BASE& node) { return node.kind == POLYT_STEP; }

// A box of 400 by 20 with six outlines passes; one of 150 by 20 doesn't, as the width must exceed
// 150.
bool is_row_of_signs(const POLY_REGN& graphic) {
  constexpr int kHighest = 30, kShortest = 150, kLeastSigns = 5;
  return graphic.box.height() < kHighest && graphic.box.width() > kShortest &&
         count_nodes(graphic.children, is_outline) >= kLeastSigns;
}

// Needs at least one outline in the graphic, as it divides by their number; is_row_of_signs has
// made sure of five. The flag set here keeps the signs from being united with other pieces or
// removed as paper later. Signs of 12 by 4 on average are dashes, since 12 > 2 * 4, and signs of 4
// by 4 are dots.
CLUMP* row_of(POLY_REGN& graphic) {
  CLUMP* const row = level_rule(graphic.box);
  int heights = 0, widths = 0;
  for (POLY_BASE* sign : graphic.children) {
    if (!is_outline(*sign)) continue;
    heights += sign->box.height();
    widths += sign->box.width();
    sign->set_flag(NodeFlag::line_part, true);
    row->members.append_at_end(sign);
  }
  row->unit_count = static_cast<int>(row->members.size());
  row->unit_size = widths / row->unit_count;
  const int height = heights / row->unit_count;
  row->thickness = static_cast<float>(height);
  row->style = row->unit_size > 2 * height ? ClumpStyle::dashed : ClumpStyle::dotted;
  return row;
}

}  // namespace

void merge_overlapping_graphics(DLIST<POLY_BASE>& nodes) {
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = at.next()) {
    if (!is_open_graphic(*node)) {
      merge_overlapping_graphics(node->children);
      continue;
    }
    POLY_REGN& first = *as_region(node);
    POLY_REGN* const second = overlapping_one(first, nodes);
    POLY_REGN* const both = second ? united(first, *second) : nullptr;
    if (!both) continue;
    // The second graphic stands behind the node of the walk, so it can go first without disturbing
    // the iterator. Both are deleted only once the new one has their place.
    nodes.remove(second);
    at.append_after(both);
    at.remove();
    at.set_at(both);
    delete_poly(&first);
    delete_poly(second);
  }
}

void absorb_nested_graphics(DLIST<POLY_BASE>& nodes) { absorb_nested(nodes, nullptr); }

void lift_regions_out_of_outlines(DLIST<POLY_BASE>& nodes) {
  for (POLY_BASE* node : nodes) {
    POLY_BASE* const outer = node->parent;
    // An outline without a parent keeps its regions, as there is no node to hang them below.
    if (node->kind == POLYT_STEP && outer) {
      DLIST<POLY_BASE> regions;
      const auto is_region = [](const POLY_BASE& inner) { return inner.kind == POLYT_REGN; };
      take_matching(node->children, is_region, [&regions](POLY_BASE* region) { regions.append_at_end(region); });
      outer->adopt_children(regions);
    }
    lift_regions_out_of_outlines(node->children);
  }
}

void retype_rows_of_signs(DLIST<POLY_BASE>& nodes) {
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    POLY_REGN* const region = as_region(node);
    POLY_REGN* const around = enclosing_region(*node);
    if (!region || !region->is_graphic()) {
      retype_rows_of_signs(node->children);
      at.next();
    } else if (around && region->graphic_hint() != Hint::yes && is_row_of_signs(*region)) {
      // The rule is built first, because it reads the box and the children of the region that
      // merge_into_region then deletes. The signs themselves move to the region around, as its
      // children.
      around->rule_lines.append_at_end(row_of(*region));
      at.remove();
      merge_into_region(region, *around);
    } else {
      at.next();
    }
  }
}

void drop_small_graphics(DLIST<POLY_BASE>& nodes, int resolution) {
  constexpr int kTiny = 100;  // pixels
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    const I2BOX& box = node->box;
    // At a resolution of 300, a graphic whose shorter side is 30 pixels or less is small, however
    // long the other side is.
    const bool is_small = box.area() <= kTiny || 10 * std::min(box.width(), box.height()) <= resolution;
    if (is_open_graphic(*node) && is_small) {
      delete_poly(at.remove());
    } else {
      drop_small_graphics(node->children, resolution);
      at.next();
    }
  }
}

}  // namespace tevk
