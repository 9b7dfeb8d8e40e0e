/*
 * Turns the table cells under a picture into one and tells where among the page's letters the
 * picture's own letter belongs. The tests come before any change, so a refusal leaves the page as
 * it was: the cells must be text cells without letters, fill a rectangle and have no ruled line
 * between them. Then a changed copy of the table is set on the zone, and the letters' cell numbers
 * are moved to match. Cell rectangles are relative to the zone, the picture and the merged box to
 * the page.
 */
#include "engine/face/finish/picture_cells.h"

#include <algorithm>
#include <vector>

#include "engine/face/engine_context.h"
#include "host/page/page.h"

namespace tevk {
namespace {

/// What lies this far over the edge of a cell doesn't count: a share of an inch, and of the picture.
constexpr int kInchShare = 10;
constexpr int kSideShare = 20;

I2BOX on_page(const CELL_INFO& cell, const tagRECT& zone) {
  return {cell.rect.left + zone.left, cell.rect.top + zone.top, cell.rect.right + zone.left,
          cell.rect.bottom + zone.top};
}

/// A line inside the merged cell would part it.
bool has_inner_line(const CELL_INFO& cell, const I2BOX& box, const I2BOX& merged) {
  const auto is_ruled = [&cell](Side side) {
    return cell.side_styles[side] != SideStyle::None && cell.side_widths[side] != 0;
  };
  return (box.left != merged.left && is_ruled(kLeft)) || (box.top != merged.top && is_ruled(kTop)) ||
         (box.right != merged.right && is_ruled(kRight)) || (box.bottom != merged.bottom && is_ruled(kBottom));
}

/// Cuts out what lies within the merged cell, whose bounds are given along and across the splitters.
void cut_splitters(std::vector<TableSplitter>& splitters, int from, int to, int least, int most) {
  std::vector<TableSplitter> cut;
  for (const TableSplitter& splitter : splitters) {
    // A splitter on the edge of the merged cell stays whole. One inside that runs from 0 to 500
    // leaves 0 to 100 and 300 to 500 when the cell spans 100 to 300.
    const bool crosses =
        least < splitter.position && splitter.position < most && splitter.from < to && from < splitter.to;
    if (!crosses) {
      cut.push_back(splitter);
      continue;
    }
    if (splitter.from < from) cut.push_back({splitter.position, splitter.from, from});
    if (to < splitter.to) cut.push_back({splitter.position, to, splitter.to});
  }
  splitters = std::move(cut);
}

void merge(CTable& table, const std::vector<int>& selected, const I2BOX& merged, const tagRECT& zone) {
  const tagRECT rect{merged.left - zone.left, merged.top - zone.top, merged.right - zone.left,
                     merged.bottom - zone.top};
  CELL_INFO& first = table.cells[selected.front()];
  const CELL_INFO& last = table.cells[selected.back()];
  first.rect = rect;
  // The left and top sides are the first cell's own already; the last one is taken to lie at the
  // lower right. This has to precede the erasing, which invalidates the reference to it.
  for (const Side side : {kRight, kBottom}) {
    first.side_styles[side] = last.side_styles[side];
    first.side_widths[side] = last.side_widths[side];
    first.side_colours[side] = last.side_colours[side];
  }
  // From the back, so that the indexes still to be erased stay right. The first cell remains as
  // the merged one.
  for (std::size_t i = selected.size() - 1; i > 0; --i) table.cells.erase(table.cells.begin() + selected[i]);
  cut_splitters(table.h_splitters, rect.left, rect.right, rect.top, rect.bottom);
  cut_splitters(table.v_splitters, rect.top, rect.bottom, rect.left, rect.right);
}

}  // namespace

std::optional<PictureCell> merge_cells_under_box(CPage& page, int zone_index, I2BOX box) {
  const CZone& zone = page.OCRZone(zone_index);
  const PIXELS image(page.GetImage(kBilevelImage));
  if (!zone.table) return {};
  // Negative, so the box shrinks: at 300 dpi a picture 400 pixels wide gives min(30, 20) = 20.
  box.outset(-std::min(image.x_resolution() / kInchShare, box.width() / kSideShare),
             -std::min(image.y_resolution() / kInchShare, box.height() / kSideShare));
  const tagRECT bounds = zone.bounding_rect();
  std::vector<int> selected;
  I2BOX merged;
  int64_t area = 0;
  for (int i = 0; i < static_cast<int>(zone.table->cells.size()); ++i) {
    const I2BOX cell = on_page(zone.table->cells[i], bounds);
    if (cell.h_overlap(box) < 0 || cell.v_overlap(box) < 0) continue;
    if (zone.table->cells[i].type != WT_FLOW) return {};
    selected.push_back(i);
    merged |= cell;
    area += cell.area();
  }
  // Equal areas mean that the cells fill their common box. Three cells of 100 by 100 from a block
  // of four have 30000 against 40000 and are refused.
  if (selected.empty() || area != merged.area()) return {};

  // The indexes were collected in rising order, which this search and the one for renumbering
  // need.
  const auto is_selected = [&selected](int cell) { return std::ranges::binary_search(selected, cell); };
  const std::span<LETTER> letters = page.GetLetters().GetText();
  for (const LETTER& letter : letters) {
    if (letter.zone == zone_index && is_selected(letter.cell)) return {};
  }
  for (const int i : selected) {
    const CELL_INFO& cell = zone.table->cells[i];
    if (has_inner_line(cell, on_page(cell, bounds), merged)) return {};
  }

  CTable table = *zone.table;
  merge(table, selected, merged, bounds);
  page.SetOCRZoneTable(zone_index, std::move(table));
  // Without a later letter the index stays one past the last, and the picture goes to the end of
  // the page's letters.
  PictureCell result{selected.front(), merged, static_cast<int>(letters.size())};
  for (int i = 0; i < static_cast<int>(letters.size()); ++i) {
    LETTER& letter = letters[i];
    if (letter.zone == zone_index) {
      const auto before = std::ranges::upper_bound(selected, letter.cell) - selected.begin();
      // The first merged cell keeps its number and the others vanish: with 2, 3 and 5 selected,
      // cell 4 becomes 3 and cell 7 becomes 5.
      if (before > 1) letter.cell -= static_cast<int32_t>(before - 1);
    }
    const bool is_later = letter.zone > zone_index || (letter.zone == zone_index && letter.cell > result.number);
    if (is_later) result.letter_index = std::min(result.letter_index, i);
  }
  return result;
}

}  // namespace tevk
