/*
 * Answers questions about a page from the engine's tree and zones, and rebuilds a page around one
 * table. The queries only read: margins and frames come from walking nodes, line counts from the
 * region behind a zone. `parse_table` changes the page: it puts the first user zone in front of
 * the other zones, moves the letters over, finds the lines again and then has the table parsed.
 */
#include "engine/face/page_queries.h"

#include <algorithm>

#include "engine/face/engine_context.h"
#include "engine/tables/find_tables.h"
#include "engine/zones/zone_coordinates.h"
#include "host/page/letter_order.h"
#include "host/page/searched_lines.h"

namespace tevk {
namespace {

/// Puts the nodes on top of the stack, the first one uppermost.
void push_nodes(std::vector<const POLY_BASE*>& stack, const DLIST<POLY_BASE>& nodes) {
  // Only the new part is reversed; what was on the stack keeps its place, so siblings are popped
  // in list order.
  std::size_t end = stack.size();
  for (const POLY_BASE* node : nodes) stack.push_back(node);
  std::reverse(stack.begin() + end, stack.end());
}

/// On a page that was read the first zone becomes a table, whatever it was marked as, and takes the letters that stand
/// there. Zones that keep none go, and tables that keep some are none any more.
void take_letters(CPage& page, const I2BOX& table) {
  const std::span<LETTER> letters = page.GetLetters().GetText();
  if (letters.empty()) return;
  page.SetOCRZoneType(0, WT_TABLE);
  bool is_inside = false;
  for (LETTER& letter : letters) {
    // A space goes with the last letter before it that isn't one; spaces at the very start count
    // as outside.
    if (!letter.is_space()) is_inside = table.contains(letter.box().centre());
    // The table was inserted as zone 0, so a letter outside that had zone 2 now belongs to zone 3.
    letter.zone = static_cast<uint16_t>(is_inside ? 0 : letter.zone + 1);
  }
  // Stable, so that letters of one zone keep their order among themselves.
  std::ranges::stable_sort(letters, {}, &LETTER::zone);
  // Runs backwards, so that deleting a zone doesn't shift the ones still to be visited; zone 0,
  // the table itself, is left out.
  for (int i = page.OCRZoneCount() - 1; i > 0; --i) {
    const CZone& zone = page.OCRZone(i);
    const bool is_text = zone.type == WT_FLOW || zone.type == WT_TABLE;
    if (!is_text || !table.contains(to_box(zone.bounding_rect()).centre()) || delete_empty_zone(page, i)) continue;
    page.SetOCRZoneType(i, WT_FLOW);
    page.SetOCRZoneTable(i, {});
    page.SubOCRZoneRect(i, to_rect(table));
  }
}

}  // namespace

std::optional<tagRECT> page_margins(const PPARSE_CONTEXT& context) {
  std::optional<tagRECT> area;
  for (const POLY_BASE* node : context.margins) {
    const POLY_REGN* region = as_region(node);
    if (!region || region->region_type != NOISE_REGN) continue;
    // A second such region makes the answer ambiguous, so there is none.
    if (area) return std::nullopt;
    area = to_rect(region->box);
  }
  return area;
}

std::vector<CELL_INFO> page_frames(const PPARSE_CONTEXT& context) {
  std::vector<CELL_INFO> frames;
  std::vector<const POLY_BASE*> open;
  push_nodes(open, context.tree);
  while (!open.empty()) {
    const POLY_BASE* node = open.back();
    open.pop_back();
    // Skips the node together with everything below it.
    if (node->kind == POLYT_STEP) continue;
    const POLY_REGN* region = as_region(node);
    if (region && region->region_type == BOX_REGN) {
      CELL_INFO frame;
      frame.rect = to_rect(region->box);
      frame.parent = -1;
      frames.push_back(frame);
    }
    push_nodes(open, node->children);
  }
  return frames;
}

std::optional<int> zone_line_count(const CPage& page, int zone) {
  if (!page.GetEngineContext() || zone < 0 || zone >= page.OCRZoneCount()) return std::nullopt;
  const CZone& text = page.OCRZone(zone);
  if (text.type != WT_FLOW || !text.region) return std::nullopt;
  return static_cast<int>(text.region->text_lines.size());
}

RECERR parse_table(CPage& page) {
  if (page.UserZoneCount() == 0) return 0;
  const CZone& table = page.UserZone(0);
  // Must come before `take_letters`, which counts on the other zones having moved up by one.
  page.InsertOCRZone(0, table);
  page.SetOCRZoneUserZoneIndex(0, 0);
  take_letters(page, to_box(table.bounding_rect()));
  page.DeleteLines();
  find_page_lines(page, table.bounding_rect());
  // On an error the letters stay sorted by zone, not by cell.
  if (RECERR code = TableParse(page)) return code;
  SortLettersByCells(page);
  return 0;
}

}  // namespace tevk
