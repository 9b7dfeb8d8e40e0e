/*
 * Turns character groups into marks on a region's class and score maps. Pixel boxes are first
 * moved to the map's origin and clipped to boxes of cells; painting then fills these cells, draws
 * the group's outlines, or does both. Text also leaves its direction and, unless it is 0, a score
 * that is mixed with the one already in the cell, so groups that overlap share it.
 */
#include "engine/decomp/maps/group_cells.h"

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"

namespace tevk {
namespace {

constexpr float kPlainShape = 1.5f;  // compactness: a simpler shape tells no text size
constexpr int kAlignedScore = 2;
constexpr int kHighestScore = 127;

I2BOX clip_cells(CellSpan columns, CellSpan rows, const CellMap& map) {
  return {std::max(columns.first, 0), std::max(rows.first, 0), std::min(columns.end, map.width() - 1),
          std::min(rows.end, map.height() - 1)};
}

/// The cells of a stretch with a margin on both sides.
CellSpan cells_with_margin(int low, int high, int margin) {
  // The end is exclusive: a cell that the far margin only partly reaches is left out, but at least
  // one cell remains. A stretch whose margin ends in the middle of cell 5 gets the end 5 and so
  // stops at cell 4.
  const int first = (low - margin) / kCellSize;
  return {first, std::max(first + 1, (high + margin) / kCellSize)};
}

// An old score of 0 counts as none yet. Otherwise the two are averaged and rounded up, so 10 and
// 15 give 13, and the newest score weighs as much as all earlier ones together.
uint8_t mix_scores(int old_score, int score) {
  return static_cast<uint8_t>(std::min(old_score == 0 ? score : (old_score + score + 1) / 2, kHighestScore));
}

}  // namespace

I2BOX cells_of_box(const I2BOX& box, const RegionMaps& maps) {
  const I2COORD origin = maps.origin;
  return clip_cells(covered_cells(box.left - origin.x, box.right - origin.x),
                    covered_cells(box.top - origin.y, box.bottom - origin.y), maps.classes);
}

I2BOX group_cell_box(const CHAR_GROUP& group, const RegionMaps& maps) {
  const I2BOX& box = group.box;
  if (!group.flags.has(GroupFlag::sure_row_repeat) || group.outlines.front()->test_flag(NodeFlag::line_part)) {
    return cells_of_box(box, maps);
  }
  const I2COORD origin = maps.origin;
  const int band_height = group.band_height();
  return clip_cells(cells_with_margin(box.left - origin.x, box.right - origin.x, band_height),
                    cells_with_margin(box.top - origin.y, box.bottom - origin.y, band_height), maps.classes);
}

int group_text_score(const CHAR_GROUP& group) {
  return group.align_score >= kAlignedScore && group_compactness(group) > kPlainShape ? group.band_mark : 0;
}

void paint_group_class(const CHAR_GROUP& group, const GroupPaint& paint, const RegionMaps& maps) {
  const bool is_text = paint.group_class == cell::text;
  uint8_t bits = paint.group_class;
  if (is_text) bits |= group.flags.has(GroupFlag::vertical_text) ? cell::vertical : cell::upright;

  if (is_text || paint.whole_box) {
    const I2BOX cells = group_cell_box(group, maps);
    for (int row = cells.top; row < cells.bottom; ++row) {
      for (int column = cells.left; column < cells.right; ++column) {
        uint8_t& code = maps.classes.row(row)[column];
        code = static_cast<uint8_t>(paint.change == CellChange::set ? code | bits : code & ~bits);
        if (!is_text || paint.score == 0) continue;
        uint8_t& score = maps.scores.row(row)[column];
        score = mix_scores(score, paint.score);
      }
    }
  }
  // Without `whole_box` a text group has just its box painted, while a group of another class has
  // just its outlines drawn.
  if (is_text && !paint.whole_box) return;
  for (const POLY_STEP* outline : group.outlines) {
    draw_outline_cells(*outline, maps, bits, OutlineDepth::with_children, paint.change);
  }
}

}  // namespace tevk
