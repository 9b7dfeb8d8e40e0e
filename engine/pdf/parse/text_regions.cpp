/*
 * Turns the page's OCR zones into regions of the outline tree and fills them with ink outlines. A
 * zone's outline gets a type and hints, takes the outlines whose centre it holds out of the shared
 * ink list, and is then placed in the tree. Because outlines leave that list, one that two zones
 * could claim goes to the earlier. A table can reuse a region that the tree holds already. Group
 * classification works on what the zones have collected, so it has to come after them.
 */
#include "engine/pdf/parse/text_regions.h"

#include <algorithm>

#include "engine/decomp/alignment/neighbourhood.h"
#include "engine/decomp/groups/first_classification.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/box_grid.h"
#include "host/base/list_moves.h"
#include "host/page/page.h"

namespace tevk {
namespace {

void set_hints(POLY_REGN& region, Hint text) {
  region.set_text_hint(text);
  region.set_table_hint(Hint::no);
  region.set_graphic_hint(Hint::no);
}

bool is_sideways(const CZone& zone) { return zone.type == WT_LEFTTEXT || zone.type == WT_RIGHTTEXT; }

// A zone that fits no branch keeps the type and hints that its region came with, and a flow zone
// that isn't the user's keeps its hints. The order counts: a zone found by others gets a firm no
// even when it is sideways.
void describe(POLY_REGN& region, const CZone& zone) {
  const bool is_users = zone.Zflags.has(ZoneFlag::User);
  if (zone.type == WT_TABLE) {
    region.region_type = TEXT_REGN;
    set_hints(region, Hint::yes);
  } else if (zone.type == WT_FLOW) {
    region.region_type = TEXT_REGN;
    if (is_users) set_hints(region, Hint::yes);
  } else if (zone.filling == kFoundByOthers && !is_users) {
    region.region_type = NOISE_REGN;
    set_hints(region, Hint::no);
  } else if (is_sideways(zone)) {
    region.region_type = NOISE_REGN;
    set_hints(region, Hint::undecided);
  }
}

/// Cells of tables whose text runs up or down have no lines here.
void drop_sideways_cells(const CZone& table, POLY_BASE& ink) {
  if (!table.table) return;
  const tagRECT corner = table.bounding_rect();
  for (const CELL_INFO& cell : table.table->cells) {
    if (cell.type != WT_LEFTTEXT && cell.type != WT_RIGHTTEXT) continue;
    // Cell rectangles count from the table's corner: with the table at 100, a cell's left side of
    // 20 lies at 120 on the page.
    const I2BOX box = to_box({cell.rect.left + corner.left, cell.rect.top + corner.top, cell.rect.right + corner.left,
                              cell.rect.bottom + corner.top});
    const auto is_inside = [&box](const POLY_BASE& outline) { return box.contains(outline.box.centre()); };
    take_matching(ink.children, is_inside, [](POLY_BASE* outline) { delete_poly(outline); });
  }
}

void take_groups(POLY_REGN& region, POLY_BASE& ink) {
  const auto is_inside = [&region](const POLY_BASE& outline) {
    const I2COORD centre = outline.box.centre();
    return region.box.contains(centre) && region.contains_point(centre) != 0;
  };
  take_matching(ink.children, is_inside, [&region](POLY_BASE* outline) {
    outline->set_flag(NodeFlag::clump, true);
    region.add_child(outline);
    region.groups.append_at_end(group_init_from_outline(as_chain(outline)));
  });
}

/// Text that runs up or down keeps its zone, which takes in what reaches a little out of it.
void fit_sideways_zone(CPage& page, int index, const I2BOX& text) {
  constexpr int kMost = 5;  // pixels
  const CZone& zone = page.OCRZone(index);
  if (!is_sideways(zone) || page.IsFixed(zone)) return;
  tagRECT rect = zone.bounding_rect();
  const auto fit = [](int32_t& side, int to, int outwards) {
    // How far the text sticks out, made positive by `outwards`. For a left side at 100, text from
    // 97 gives 3 and the side moves; text from 95 gives 5 and it stays.
    const int beyond = (to - side) * outwards;
    if (beyond > 0 && beyond < kMost) side = to;
  };
  fit(rect.left, text.left, -1);
  fit(rect.top, text.top, -1);
  fit(rect.right, text.right, 1);
  fit(rect.bottom, text.bottom, 1);
  page.SetOCRZoneLayout(index, {&rect, 1});
}

bool stays_in_text(const POLY_BASE& node) {
  if (node.test_flag(Flags(NodeFlag::clump) | NodeFlag::line_part)) return true;
  const POLY_REGN* const region = as_region(&node);
  return region && ((region->region_type == TEXT_REGN && region->text_hint() == Hint::yes) ||
                    (region->is_graphic() && region->graphic_hint() == Hint::yes));
}

/// In text that the user marked nothing else is looked for.
void flatten_text_region(POLY_BASE& region) {
  DLIST_ITERATOR<POLY_BASE> at(region.children);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    if (stays_in_text(*node)) {
      flatten_text_region(*node);
      at.next();
    } else {
      // No step forward here: the loop goes on from where dissolve leaves the iterator, so that
      // nodes which moved up can be tested too.
      dissolve(at);
    }
  }
}

/// Regions have the colour of what they stand on.
void inherit_colour(POLY_REGN& region, int bits_per_pixel) {
  constexpr int kColours = 256;
  // The walk starts at the region itself, so a colour of its own below 256 wins over its parents'.
  // If none is found, the colour stays as it was.
  for (const POLY_BASE* node = &region; node; node = node->parent) {
    if (node->get_color() >= kColours) continue;
    region.set_color(node->get_color());
    if (bits_per_pixel == 1 && region.get_color() == 0) region.set_flags(RegionFlag::inverse, true);
    return;
  }
}

}  // namespace

void free_letters(POLY_BASE& ink, const CPage& page) {
  constexpr int kSoftEdge = 2;  // pixels
  std::vector<I2BOX> letters;
  // For other pages the list stays empty, so no outline holds a letter and the ink is left as it
  // is.
  if (page.isTextualPdf()) {
    for (const LETTER& letter : page.GetPdfInfo()->letters.GetText()) letters.push_back(letter.box());
  }
  const BoxGrid places(letters);
  const auto holds_letter = [&](const POLY_BASE& inner) {
    const I2BOX around = widened(inner.box, kSoftEdge);
    return std::ranges::any_of(places.overlapping(around), [&](std::size_t i) { return around.contains(letters[i]); });
  };
  DLIST_ITERATOR<POLY_BASE> at(ink.children);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    // The test looks below the node, so an outline isn't taken apart for a letter that it merely
    // surrounds itself.
    if (count_nodes(node->children, holds_letter) > 0) {
      dissolve(at);
    } else {
      at.next();
    }
  }
}

POLY_REGN* table_zone_region(DLIST<POLY_BASE>& tree, const CZone& zone) {
  constexpr int kFringe = 5, kMostBeyond = 10;  // pixels
  const I2BOX box = to_box(zone.bounding_rect());
  POLY_REGN* table = nullptr;
  for (POLY_REGN* region : regions_of(tree)) {
    const bool holds = widened(region->box, kFringe).contains(box) && region->box.overlaps(box);
    if (region->region_type == CONT_TABLE_REGN && holds) table = region;  // the deepest comes last
  }
  // Together with the fringe above, this bounds a match on both sides: for a zone whose left side
  // is at 100, a table from 95 fits, while one from 85 reaches out too far and a new region is
  // made.
  if (!table || !widened(box, kMostBeyond).contains(table->box)) {
    table = new POLY_REGN;
    table->set_box(box);
    table = place_region(tree, table, Holders::any);
    if (!table) return nullptr;
  } else {
    table->set_box(I2BOX(table->box));
    DLIST<POLY_BASE> cells;
    const auto is_cell = [](const POLY_BASE& node) { return is_region_of(&node, CELL_REGN); };
    // The cells are set aside first, since merging them during the walk could change the list that
    // is being walked.
    take_matching(table->children, is_cell, [&cells](POLY_BASE* cell) { cells.append_at_end(cell); });
    while (POLY_REGN* cell = as_region(cells.pop_front())) merge_into_region(cell, *table);
  }
  table->region_type = TABLE_REGN;
  table->user_zone = zone.user_zone_index;
  table->zone_attribute = zone.attribute;
  return table;
}

void add_zone_regions(DLIST<POLY_BASE>& tree, POLY_BASE& ink, CPage& page, const PIXELS& image) {
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    const CZone& zone = page.OCRZone(i);
    if (zone.type == WT_FLOW && zone.filling == kLeftToOthers) continue;
    DLIST<POLY_BASE> pieces = outlines_of(zone);
    POLY_REGN* region = as_region(pieces.pop_front());
    delete_poly_list(pieces);
    if (!region) continue;
    describe(*region, zone);
    region->user_zone = zone.user_zone_index;
    region->zone_attribute = zone.attribute;
    // This comes before the groups are taken, or the sideways text would end up in the table's
    // groups.
    if (zone.type == WT_TABLE) drop_sideways_cells(zone, ink);
    take_groups(*region, ink);
    fit_sideways_zone(page, i, region->box);
    const bool is_flat = zone.type == WT_FLOW && zone.Zflags.has(ZoneFlag::User);
    // Placing may give back another region or none, so what follows uses the result. The colour is
    // looked up through the parents, which the region has once it is placed.
    region = place_region(tree, region, Holders::no_text);
    if (!region) continue;
    if (is_flat) flatten_text_region(*region);
    if (zone.type != WT_TABLE) page.SetOCRZoneRegion(i, region);
    inherit_colour(*region, image.bits_per_pixel());
  }
}

void classify_region_groups(DLIST<POLY_BASE>& tree, CLASSIFIER_SLOT* slot, const PIXELS& image) {
  for (POLY_REGN* region : regions_of(tree)) {
    if (region->groups.empty()) continue;
    find_clumps(region->groups, slot);
    classify_clumps_in_buckets(
        {.box = region->box, .region = region, .dpi = image.y_resolution(), .small_region = true}, region->groups);
  }
}

}  // namespace tevk
