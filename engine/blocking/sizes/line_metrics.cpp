/*
 * Turns the measured sizes of a line into pixel rows and hands them to its infos and their groups.
 * It reads the first record in the line's sizes, so those must have been made before. Once a
 * region is through, its flag keeps both this step and measure_text_sizes() from treating it
 * again.
 */
#include "engine/blocking/block_records.h"
#include "engine/blocking/sizes/x_heights.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {

// Rows grow downwards, so heights are subtracted and the descender, a positive depth, is negated.
// With a base of 200, a descender of 8, an x-height of 20 and capitals of 30 the rows are 200,
// 208, 180 and 170.
LineRows rows_above(double base, const TEXT_SIZE& size) {
  const auto row_at = [base](double height) { return clamp_coordinate(trunc_plus_half(base - height)); };
  return {.base = row_at(0),
          .second = row_at(-size.descender),
          .mean = row_at(size.x_height),
          .top = row_at(size.cap_height)};
}

void apply_line_metrics(TEXT_LINE& line) {
  const BK_LINE& bk_line = *bk_line_of(line);
  const TEXT_SIZE* size = bk_line.line_sizes.front();
  // A line without sizes keeps its old x-height and rows.
  if (!size) return;
  line.x_height = static_cast<float>(size->x_height);
  for (COMPONENT_INFO* info : bk_line.infos) {
    // Each info has its own baseline, so the rows may differ along a line though the size is the
    // same.
    info->rows = rows_above(info->box.bottom - info->bottom_offset, *size);
    if (info->group) group_set_line_metrics(*info->group, info->rows);
  }
}

void apply_region_line_metrics(const ISLIST<POLY_REGN>& regions) {
  for (POLY_REGN* region : regions) {
    BK_REGN& bk_regn = blocking_of(*region);
    if (bk_regn.x_heights_done) continue;
    for (TEXT_LINE* line : region->text_lines) apply_line_metrics(*line);
    bk_regn.x_heights_done = true;
  }
}

}  // namespace tevk
