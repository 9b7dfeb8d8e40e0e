/*
 * Cuts text lines at their wide gaps into stretches and records each with its line's height,
 * shifted sideways to undo the page's skew.
 */
#include "engine/regions/columns/column_pieces.h"

#include "engine/blocking/block_records.h"
#include "engine/model/regions/region.h"

namespace tevk {

std::vector<I2BOX> line_stretches(const BK_LINE& line) {
  const double height = line.bottom - line.top;
  const double speck_size = 0.2 * height;
  const int gap = static_cast<int>(height) / 5;
  std::vector<I2BOX> stretches;
  for (const CHAR_GROUP* member : line.members) {
    const I2BOX& box = member->box;
    if (box.width() < speck_size && box.height() < speck_size) continue;
    if (stretches.empty() || box.left >= stretches.back().right + gap) {
      stretches.push_back(box);
    } else {
      stretches.back() |= box;
    }
  }
  return stretches;
}

void make_column_pieces(const POLY_REGN& region, int resolution, double skew, ColumnPieces& pieces) {
  const POLY_REGN* parent = as_region(region.parent);
  if (parent && parent->region_type == TABLE_REGN) return;
  for (const TEXT_LINE* text_line : region.text_lines) {
    const BK_LINE& line = *bk_line_of(*text_line);
    const int line_height = std::min<int>(static_cast<int>(line.bottom), region.box.bottom) -
                            std::max<int>(static_cast<int>(line.top), region.box.top);
    for (I2BOX box : line_stretches(line)) {
      if (!is_text_sized(box, resolution)) continue;
      // The shift grows with the distance from the top: 20 pixels at row 1000 for a skew of 0.02.
      box.translate({static_cast<int>(box.top * skew), 0});
      pieces.push_back({box, line_height});
    }
  }
}

}  // namespace tevk
