/*
 * Brings text and graphics into the outline tree of a page and keeps the page's own lines and
 * zones in step with it. The ink is traced first and gives up its letters and rules, and the rules
 * go to the page as finished lines before the page is decomposed. Zones from before are set aside
 * meanwhile and put back once the graphic regions stand. Only then do the zones become regions and
 * get classified.
 */
#include "engine/pdf/parse/text_and_graphics.h"

#include <vector>

#include "engine/decomp/maps/gap_bridging.h"
#include "engine/fwx/fwx_source.h"
#include "engine/lines/page/tree_lines.h"
#include "engine/pdf/parse/block_map.h"
#include "engine/pdf/parse/graphic_nesting.h"
#include "engine/pdf/parse/ink_rules.h"
#include "engine/pdf/parse/outline_regions.h"
#include "engine/pdf/parse/rule_joining.h"
#include "engine/pdf/parse/text_regions.h"
#include "host/page/page.h"
#include "host/page/pdf_zones.h"

namespace tevk {
namespace {

/// The page gets the lines of the tree, as tables are looked for by them.
void hand_over_rules(CPage& page, const DLIST<POLY_BASE>& tree, const PIXELS& image) {
  // May be null; colours are then compared as palette indices.
  const Palette* const palette = image.get_cimage()->palette();
  const std::vector<POLY_REGN*> regions = regions_of(tree);
  std::vector<RLINE> lines = page.Lines();
  const std::vector<RLINE> found = lines_of_tree(tree, page, palette);
  lines.insert(lines.end(), found.begin(), found.end());
  // The order matters: pieces are joined first because double lines are known by ends that lie
  // close together, which broken pieces would not show. The box sides come last, so that these
  // added edges are neither joined nor snapped.
  join_broken_lines(lines, image.x_resolution());
  join_double_lines(lines);
  snap_line_ends(lines, regions, palette);
  add_box_sides(lines, regions);
  page.SetLines(std::move(lines));
}

/// Zones that the page had before, those of tables with their regions.
std::vector<CZone> take_zones(CPage& page, DLIST<POLY_BASE>& tree) {
  std::vector<CZone> zones;
  std::vector<RLINE> lines = page.Lines();
  for (int i = 0; i < page.OCRZoneCount(); ++i) {
    // This reference holds only for the current turn, as the next `emplace_back` may move the
    // vector's elements.
    CZone& zone = zones.emplace_back(page.OCRZone(i));
    if (zone.type != WT_TABLE) continue;
    zone.region = table_zone_region(tree, zone);
    // The table's outline joins the lines of the page, which are handed back in one go after the
    // loop.
    add_frame_edges(lines, zone.bounding_rect());
  }
  page.SetLines(std::move(lines));
  return zones;
}

/// Puts them back behind those of the text, the last one first. Text in tables belongs to them.
void put_back_zones(CPage& page, const std::vector<CZone>& zones) {
  constexpr int kFringe = 5;  // pixels
  int place = page.OCRZoneCount();
  for (const CZone& zone : zones) {
    const I2BOX around = widened(to_box(zone.bounding_rect()), kFringe);
    // Only zones below `place` are looked at, so none that was already put back is deleted. With 5
    // zones of text, 2 of them within the table, `place` drops to 3 and the table goes in there;
    // the next zone goes before it.
    for (int i = place; zone.type == WT_TABLE && i-- > 0;) {
      if (!around.contains(to_box(page.OCRZone(i).bounding_rect()))) continue;
      page.DeleteOCRZone(i);
      --place;
    }
    page.InsertOCRZone(place, zone);
  }
}

void add_graphic_regions(DLIST<POLY_BASE>& tree, const PIXELS& image) {
  const CPage& page = *image.get_cpage();
  BlockMap blocks(image.size());
  const CellMap map = blocks.map();
  mark_graphics(map, tree, image);
  clear_unwanted_graphics(map, page);
  bridge_map_gaps(map);
  mark_text(map, page);
  // The new regions form a list of their own until they are nested into the tree.
  DLIST<POLY_BASE> graphics = graphic_regions(map, image.size());
  nest_graphic_regions(tree, graphics);
  add_user_zone_regions(tree, page);
  unite_graphic_outlines(tree);
}

}  // namespace

void make_text_and_graphics(DLIST<POLY_BASE>& tree, CLASSIFIER_SLOT* slot, const PIXELS& image) {
  // Needs an image with a page, which `pdf_parse` checks before it calls.
  CPage& page = *image.get_cpage();
  OwnedNodes ink = trace_ink(page);
  free_letters(*ink.front(), page);
  take_rules(*ink.front(), tree);
  hand_over_rules(page, tree, image);

  // Copied before the decomposition, and after the rules were handed over, so that the edges of
  // table zones are not joined with other lines.
  const std::vector<CZone> zones_before = take_zones(page, tree);
  DecompPdf(page);
  const CLetterCont* const letters = page.GetPdfLetters();
  // Without letters the source is set to an empty span, so none from an earlier call stays in use.
  pdf_set_letter_source(letters ? letters->GetText() : std::span<const LETTER>());
  mark_underlines(tree, page);

  add_graphic_regions(tree, image);
  // Has to come before `add_zone_regions`, which gets the page with these zones in it again.
  put_back_zones(page, zones_before);
  add_zone_regions(tree, *ink.front(), page, image);
  classify_region_groups(tree, slot, image);
  drop_rules_in_graphics(tree);
}

}  // namespace tevk
