#include "engine/face/page_queries.h"

#include <algorithm>

#include "engine/face/engine_context.h"
#include "host/page/letter_order.h"
#include "host/page/searched_lines.h"
#include "host/page/tables/find_tables.h"

namespace tevk {
namespace {

/// Puts the nodes on top of the stack, the first one uppermost.
void push_nodes(std::vector<const POLY_BASE*>& stack, const DLIST<POLY_BASE>& nodes) {
  std::size_t end = stack.size();
  for (const POLY_BASE* node : nodes) stack.push_back(node);
  std::reverse(stack.begin() + end, stack.end());
}

}  // namespace

std::optional<tagRECT> page_margins(const PPARSE_CONTEXT& context) {
  std::optional<tagRECT> area;
  for (const POLY_BASE* node : context.margins) {
    const POLY_REGN* region = as_region(node);
    if (!region || region->region_type != NOISE_REGN) continue;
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
  page.InsertOCRZone(0, table);
  page.SetOCRZoneUserZoneIndex(0, 0);
  page.DeleteLines();
  find_page_lines(page, table.bounding_rect());
  if (RECERR code = TableParse(page)) return code;
  SortLettersByCells(page);
  return 0;
}

}  // namespace tevk
