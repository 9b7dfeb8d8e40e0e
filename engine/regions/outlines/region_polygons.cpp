/*
 * Turns the boxes and limits of the lines into final outlines, in an order where each pass builds
 * on the one before. Other regions are shaped first, and tables push text out of their boxes
 * meanwhile; then the text gets its polygons, and turned text is split into pieces. Pages from a
 * PDF shape their graphics separately and straighten the text outlines at the end, while the rest
 * get outlines with room for their neighbours. Text that is still being trimmed, or that the host
 * gave, gets no new polygon in the general text pass.
 */
#include "engine/regions/outlines/region_polygons.h"

#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/model/regions/region.h"
#include "engine/regions/graphics/graphic_polygons.h"
#include "engine/regions/outlines/box_shaping.h"
#include "engine/regions/outlines/outline_consolidation.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/outlines/sibling_cuts.h"
#include "engine/regions/outlines/text_polygon.h"

namespace tevk {
namespace {

using RegionIterator = ISLIST_ITERATOR<POLY_REGN>;

void drop_empty_lines(POLY_REGN& region) {
  DLIST_ITERATOR<TEXT_LINE> at(region.text_lines);
  at.begin();
  while (const TEXT_LINE* line = *at) {
    if (line->box.left > line->box.right) {
      drop_line(region, at);
    } else {
      at.next();
    }
  }
}

// Members are taken in order while their union keeps clear of the table, so one beyond it goes as
// well: with 20 to 80 kept and a table at 100 to 200, a group at 220 to 240 would stretch the
// union across. The kept box carries over to the held-out groups.
void drop_members_touching(const I2BOX& table, BK_LINE& line, DLIST<CHAR_GROUP>& members, I2BOX& kept) {
  DLIST_ITERATOR<CHAR_GROUP> at(members);
  at.begin();
  while (const CHAR_GROUP* member = *at) {
    I2BOX grown = kept;
    grown |= member->box;
    if (grown.touches(table)) {
      drop_member(line, at);
    } else {
      kept = grown;
      at.next();
    }
  }
}

/// Keeps the lines' limits out of a table beside them.
void limit_lines_at_table(POLY_REGN& text, const I2BOX& table) {
  const auto lies_in_rows = [&table](int y) { return table.top <= y && y <= table.bottom; };
  for (TEXT_LINE* line : text.text_lines) {
    if (!lies_in_rows(line->box.top) && !lies_in_rows(line->box.bottom)) continue;
    // A table whose left side falls within the limits cuts them on the right: 50 to 300 beside a
    // table at 200 to 400 becomes 50 to 200. Only otherwise is its right side tried.
    if (line->aligned_left < table.left && table.left < line->aligned_right) {
      line->aligned_right = line->outer_right = table.left;
    } else if (line->aligned_left < table.right && table.right < line->aligned_right) {
      line->aligned_left = line->outer_left = table.right;
    }
  }
}

/// Takes from a text what reaches into a table. False when nothing usable is left.
bool trim_text_at_table(const POLY_REGN& table, POLY_REGN& text, const BlockingPage& page) {
  DLIST_ITERATOR<TEXT_LINE> at(text.text_lines);
  at.begin();
  while (TEXT_LINE* line = *at) {
    BK_LINE& members = *bk_line_of(*line);
    I2BOX kept;
    drop_members_touching(table.box, members, members.members, kept);
    if (members.members.empty()) {
      drop_line(text, at);
      continue;
    }
    drop_members_touching(table.box, members, members.held_out, kept);
    at.next();
  }
  if (text.text_lines.empty() || !box_region_lines(text, page.text_regions)) return false;
  // Boxing the lines again has reset their limits, so every table that the text's box overlaps is
  // applied, not just the one at hand.
  for (const POLY_REGN* other : page.other_regions) {
    if (other->region_type == TABLE_REGN && other->box.overlaps(text.box)) limit_lines_at_table(text, other->box);
  }
  return true;
}

/// Gives the text that the iterator stands on its outline; what is split off goes before it.
void make_text_polygon(RegionIterator& at, double skew) {
  for (POLY_REGN* split_off : polygon_from_lines(**at, skew)) at.insert(split_off);
}

/// Text that can't keep clear of the table becomes noise.
void keep_text_out_of_table(BlockingPage& page, RegionIterator& table) {
  RegionIterator at(page.text_regions);
  at.begin();
  while (POLY_REGN* text = *at) {
    const bool is_free = text->region_type == TEXT_REGN && text->text_hint() != Hint::yes;
    const I2BOX& box = (*table)->box;
    if (!is_free || !text->box.overlaps(box) || box.contains(text->box)) {
      at.next();
    } else if (trim_text_at_table(**table, *text, page)) {
      make_text_polygon(at, page.skew);
      at.next();
    } else {
      // Moves to the page's other regions, so the text passes that follow no longer meet it.
      text->region_type = NOISE_REGN;
      table.append(at.remove());
    }
  }
}

bool is_being_trimmed(const POLY_REGN& region) { return region.test_flags(RegionFlag::trimming); }

void shape_other_regions(BlockingPage& page) {
  RegionIterator at(page.other_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    if (region->region_type == CONT_TABLE_REGN) {
      at.remove();
      continue;
    }
    if (region->region_type == TABLE_REGN) {
      keep_text_out_of_table(page, at);
    } else if (region->graphic_hint() != Hint::yes && page.pdf_parse && region->is_graphic()) {
      // The loop doesn't step on here, as make_graphic_polygon gets the iterator itself.
      make_graphic_polygon(page, at);
      continue;
    } else if (region->graphic_hint() != Hint::yes && !page.pdf_parse && !is_being_trimmed(*region) &&
               !region->text_lines.empty()) {
      split_thin_strips_and_wings(at);
      trim_boxes_by_text_siblings(at);
    }
    at.next();
  }
}

/// Outlines round the boxes that were shaped.
void outline_other_regions(BlockingPage& page) {
  RegionIterator at(page.other_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    const bool is_done =
        is_being_trimmed(*region) || region->region_type == TABLE_REGN || region->graphic_hint() == Hint::yes;
    if (!is_done && region->text_lines.empty()) {
      at.remove();
      continue;
    }
    // Pieces that split off go in before the iterator, so the walk doesn't meet them again.
    if (!is_done) resolve_box_region_overlaps(at);
    at.next();
  }
}

bool has_final_lines(const POLY_REGN& text) { return !is_being_trimmed(text) && text.text_hint() != Hint::yes; }

void outline_text_regions(BlockingPage& page) {
  RegionIterator at(page.text_regions);
  for (const POLY_REGN* text = at.begin(); text; text = at.next()) {
    if (has_final_lines(*text)) make_text_polygon(at, page.skew);
  }
}

/// Turned text is read in pieces without steps in their outlines.
void split_turned_text(BlockingPage& page) {
  RegionIterator at(page.text_regions);
  at.begin();
  while (POLY_REGN* text = *at) {
    if (text->text_hint() == Hint::yes) {
      at.next();
      continue;
    }
    // The pieces take the text's place in the list; the region itself stays only if it is one of
    // them.
    for (POLY_REGN* piece : split_at_inner_edges(*text, page.skew)) at.insert(piece);
    at.remove();
  }
}

}  // namespace

void build_region_polygons(BlockingPage& page) {
  // Comes first, since the steps below take a region without lines for one that has nothing to
  // shape or outline.
  for (POLY_REGN* region : page.other_regions) drop_empty_lines(*region);
  shape_other_regions(page);
  if (!page.pdf_parse) outline_other_regions(page);
  outline_text_regions(page);
  if (page.turned) split_turned_text(page);
  if (!page.pdf_parse) return;
  // A pass of its own after the outlines, since consolidate_outline is given the whole page and so
  // can meet the new outlines of the other texts.
  for (POLY_REGN* text : page.text_regions) {
    if (has_final_lines(*text)) consolidate_outline(*text, page);
  }
}

}  // namespace tevk
