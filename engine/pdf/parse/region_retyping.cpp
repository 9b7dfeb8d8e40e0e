/*
 * Decides anew what boxes, cells and tables are, by what they hold, how they stand to each other
 * and which zones of the page cover them. Types are changed in place, and nodes move only where a
 * table is taken apart or a new graphic gathers boxes. Cells are retyped first, since the boxes
 * that this yields are what the later passes over content and over stacks and rows look at. Those
 * two passes do nothing when the page's graphics are not searched. The zones of the page are
 * thinned out separately, without touching the tree.
 */
#include "engine/pdf/parse/region_retyping.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/decomp/region_stats.h"
#include "engine/model/outlines/axis.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/rect_area.h"
#include "engine/params/pdf.h"
#include "engine/pdf/parse/outline_regions.h"
#include "engine/pdf/parse/text_regions.h"
#include "host/base/list_moves.h"
#include "host/page/page.h"

namespace tevk {
namespace {

bool searches_graphics(const CPage& page) { return graphic_search(page.GetPageDescriptor()) != kNotSearched; }

bool is_cell(const POLY_BASE& node) { return is_region_of(&node, CELL_REGN); }

/// A few cells are no table, but a drawing of boxes.
bool is_drawing_of_boxes(const POLY_REGN& table) {
  // Only direct children count: 7, 8 or 9 cells pass, while 6 or 10 don't.
  const int cells = count_nodes(table.children, is_cell);
  return cells >= 7 && cells <= 9;
}

void make_graphic(POLY_REGN& table) {
  table.region_type = GRAPHIC_REGN;
  DLIST<POLY_BASE> cells;
  // The cells are gathered in a list of their own first, because the loop below adds their
  // contents to the very list that they are taken from. Each cell hands over its children before
  // it is deleted, so the contents move up one level.
  take_matching(table.children, is_cell, [&cells](POLY_BASE* cell) { cells.append_at_end(cell); });
  while (POLY_BASE* cell = cells.pop_front()) {
    table.adopt_children(cell->children);
    delete_poly(cell);
  }
}

void retype_nodes(DLIST<POLY_BASE>& nodes, bool finds_graphics) {
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    POLY_REGN* const region = as_region(node);
    // A plain outline counts as NONBOX_REGN, which matches no test below, so the null `region` is
    // not read for it.
    const REGION_TYPE type = region ? region->region_type : NONBOX_REGN;
    // A TABLE_REGN is passed over with all that is below it, so its cells stay cells.
    if (type == TABLE_REGN) {
      at.next();
    } else if (type == CONT_TABLE_REGN && finds_graphics && is_drawing_of_boxes(*region)) {
      make_graphic(*region);
      at.next();
    } else if (type == CONT_TABLE_REGN && node->parent) {
      // The rule lines go to the enclosing region, if there is one, before the table itself is
      // dissolved. `dissolve` gets the iterator, which is why this branch alone has no `next()`.
      if (POLY_REGN* around = enclosing_region(*node)) around->rule_lines.splice_back(region->rule_lines);
      dissolve(at);
    } else {
      if (type == CELL_REGN) region->region_type = BOX_REGN;
      retype_nodes(node->children, finds_graphics);
      at.next();
    }
  }
}

bool is_covered_by_table(const CPage& page, const I2BOX& box) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    // The share is that of the box, not of the zone: a box of 100 by 40 pixels has an area of 4000
    // and needs an overlap of more than 2000. One table has to cover that much alone, as overlaps
    // are not added up.
    if (zone.type == WT_TABLE && 2 * rect_overlap_area(zone.bounding_rect(), to_rect(box)) > box.area()) return true;
  }
  return false;
}

/// What lies in a graphic is part of it, but for its text.
void mark_as_content(POLY_REGN& graphic) {
  for (POLY_REGN* region : regions_of(graphic.children)) {
    // Noise whose text hint is still undecided keeps its type, as text does.
    const bool is_open_noise = region->region_type == NOISE_REGN && region->text_hint() == Hint::undecided;
    if (region->region_type != TEXT_REGN && !is_open_noise) region->region_type = CONT_GR_REGN;
  }
}

void retype_box(POLY_REGN& box, const CPage& page) {
  if (box.text_hint() == Hint::no) return;
  // Inside a table or a cell the box is a cell whatever it holds, so its content is not measured.
  if (is_region_of(box.parent, CONT_TABLE_REGN) || is_region_of(box.parent, CELL_REGN)) {
    box.region_type = CELL_REGN;
    return;
  }
  if (box.children.empty() || is_covered_by_table(page, box.box)) return;
  const SubtreeStats content = child_type_stats(box);
  // Line kinds weigh only a sixth here. With a line kind area of 600 and 50 each of solid and line
  // art, the sum is 100 + 50 + 50 = 200. It must exceed both limits below, the one set by the
  // text's ink and the one set by the size of the box, or the box stays a box.
  const unsigned graphics = content.line_kind_area / 6 + content.solid_area + content.line_art_area;
  if (graphics * pparse_PDF_grtextratioinbox <= content.text_ink_area ||
      graphics <= std::abs(box.area) * pparse_PDF_grratioinbox) {
    return;
  }
  // Here the line kinds count in full: in the same example 600 + 50 is more than 50, which makes a
  // graphic and not a picture.
  const bool is_drawing = content.line_kind_area + content.line_art_area > content.solid_area;
  box.region_type = is_drawing ? GRAPHIC_REGN : PICTURE_REGN;
  mark_as_content(box);
  box.set_flags(RegionFlag::own_outline, true);
}

bool is_in_table(const POLY_REGN& region) { return find_region_ancestor(&region, TABLE_REGN) != nullptr; }

/// Gathers boxes that follow each other along the axis, from the first one on.
std::vector<POLY_REGN*> chain_from(std::span<POLY_REGN* const> boxes, Axis axis, int most_size, I2BOX& around) {
  constexpr int kMostGap = 30;  // pixels
  const Axis across = cross_axis(axis);
  std::vector<POLY_REGN*> chain{boxes.front()};
  around = boxes.front()->box;
  // Needs the boxes ordered by their low side along the axis. The gap is measured from the end of
  // all that was gathered so far: after boxes at 0 to 20 and 35 to 55, one that begins at 90 is 35
  // away and stays out. Boxes that touch or overlap the chain have no gap and stay out too. A box
  // that doesn't fit is passed over and doesn't end the chain.
  for (POLY_REGN* box : boxes.subspan(1)) {
    const int gap = low_side(box->box, axis) - high_side(around, axis);
    // Taken anew for each box, as the chain may have grown sideways. The next box must lie on both
    // sides of this middle.
    const int middle = (low_side(around, across) + high_side(around, across)) / 2;
    const bool goes_on = box->parent == chain.front()->parent && extent(box->box, axis) < most_size && gap > 0 &&
                         gap < kMostGap && low_side(box->box, across) < middle && high_side(box->box, across) > middle;
    if (!goes_on) continue;
    chain.push_back(box);
    around |= box->box;
  }
  return chain;
}

void group_along(DLIST<POLY_BASE>& tree, const CPage& page, Axis axis) {
  constexpr std::size_t kLeast = 4;
  constexpr int kSmall = 50;  // pixels along the axis
  std::vector<POLY_REGN*> boxes = regions_of(tree);
  // Only boxes count towards the least number, here and in the chain.
  std::erase_if(boxes, [](const POLY_REGN* region) { return region->region_type != BOX_REGN; });
  if (boxes.size() < kLeast) return;
  std::ranges::stable_sort(boxes, {}, [axis](const POLY_REGN* box) { return low_side(box->box, axis); });
  for (std::size_t i = 0; i < boxes.size(); ++i) {
    POLY_REGN& first = *boxes[i];
    // Tables matter only to stacks, not to rows, and only the first box is tested.
    const bool in_table = axis == Axis::vertical && is_covered_by_table(page, first.box);
    // A root starts no chain, and since a chain keeps to one parent, no root is in one. Boxes that
    // were moved have a graphic for their parent, so they neither start a second chain nor join
    // one.
    const bool may_start =
        extent(first.box, axis) < kSmall && first.parent && !in_table && !is_region_of(first.parent, GRAPHIC_REGN);
    if (!may_start) continue;
    I2BOX around;
    const std::vector<POLY_REGN*> chain = chain_from(std::span(boxes).subspan(i), axis, kSmall, around);
    if (chain.size() < kLeast) continue;
    POLY_REGN* const graphic = new POLY_REGN;
    graphic->set_box(around);
    graphic->region_type = GRAPHIC_REGN;
    first.parent->add_child(graphic);
    for (POLY_REGN* box : chain) {
      // Taken out of the old list first, as a node stands in one list of children at a time. The
      // parent isn't null here, because the whole chain shares that of the first box.
      box->parent->children.remove(box);
      graphic->add_child(box);
    }
  }
}

/// Whether two boxes overlap by more than a fringe, and each has a part of its own.
bool cross(const I2BOX& a, const I2BOX& b, int fringe) {
  // The larger of the two overlaps counts: with a fringe of 20, boxes that share 80 pixels across
  // and 2 down do cross.
  return a.overlaps(b) && !a.contains(b) && !b.contains(a) && std::max(a.h_overlap(b), a.v_overlap(b)) > fringe;
}

// The chain starts at the bottom right corner and goes once around, back to where it began. A box
// 3 wide and 2 high gives 3 steps west, 2 north, 3 east and 2 south, 10 in all. The caller takes
// over the new outline.
POLY_STEP* outline_of(const I2BOX& box) {
  std::vector<uint8_t> codes;
  for (const auto& [direction, length] : {std::pair(WEST, box.width()), std::pair(NORTH, box.height()),
                                          std::pair(EAST, box.width()), std::pair(SOUTH, box.height())})
    codes.insert(codes.end(), static_cast<std::size_t>(length), direction);
  POLY_STEP* const outline = new POLY_STEP;
  outline->set_chain(box.bottom_right(), codes);
  return outline;
}

}  // namespace

void box_crossing_text_to_graphic(DLIST<POLY_BASE>& nodes, const CPage& page, int size) {
  for (POLY_BASE* node : nodes) {
    const I2BOX& box = node->box;
    const auto is_crossed_by = [&](const POLY_BASE& other) {
      // A larger size allows a wider fringe: 300 pixels give 10.
      return is_region_of(&other, TEXT_REGN) && cross(box, other.box, size / 30);
    };
    if (is_region_of(node, BOX_REGN) && std::max(box.width(), box.height()) > size && !is_covered_by_table(page, box) &&
        count_nodes(nodes, is_crossed_by) > 0) {
      as_region(node)->region_type = GRAPHIC_REGN;
      // The graphic gets its own border as a child. The descent below meets this outline too, but
      // it is no region and stays as it is.
      node->add_child(outline_of(box));
    }
    box_crossing_text_to_graphic(node->children, page, size);
  }
}

void retype_cells(DLIST<POLY_BASE>& tree, const CPage& page) { retype_nodes(tree, searches_graphics(page)); }

void retype_boxes_by_content(DLIST<POLY_BASE>& tree, const CPage& page) {
  if (!searches_graphics(page)) return;
  for (POLY_REGN* region : regions_of(tree)) {
    if (region->region_type == BOX_REGN && !is_in_table(*region)) retype_box(*region, page);
  }
}

void group_small_boxes(DLIST<POLY_BASE>& tree, const CPage& page) {
  if (!searches_graphics(page)) return;
  // Stacks go first, so a box that a stack has taken is no longer free for a row.
  group_along(tree, page, Axis::vertical);
  group_along(tree, page, Axis::horizontal);
}

void thin_out_zones(CPage& page) {
  // Runs backwards, so that a deletion doesn't shift the zones still to be looked at.
  for (int i = page.OCRZoneCount(); i-- > 0;) {
    const CZone& zone = page.OCRZone(i);
    const bool has_own_lines =
        zone.type == WT_TABLE || zone.type == WT_LEFTTEXT || zone.type == WT_RIGHTTEXT || zone.type == WT_VERTTEXT;
    const bool is_others = zone.filling == kFoundByOthers && !zone.Zflags.has(ZoneFlag::User);
    if (!has_own_lines && !is_others) page.DeleteOCRZone(i);
  }
  for (int i = 0; i < page.UserZoneCount(); ++i) {
    // A copy, so the user's own zone stays unchanged; the index leads back to it. These are added
    // after the deletion above, which would otherwise drop those whose type and filling don't
    // protect them.
    CZone zone = page.UserZone(i);
    if (zone.type != WT_FORM && !(zone.type == WT_FLOW && zone.filling == kLeftToOthers)) continue;
    zone.user_zone_index = i;
    zone.order = i;
    zone.Zflags.set(ZoneFlag::User);
    zone.was_located = true;
    page.InsertOCRZone(page.OCRZoneCount(), zone);
  }
}

}  // namespace tevk
