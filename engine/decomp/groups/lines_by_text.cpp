#include "engine/decomp/groups/lines_by_text.h"

#include <cmath>

#include "engine/decomp/alignment/group_grid.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kReachBeside = 10.0;    // of the window across the line, in its sizes
constexpr double kFarthestAbove = 0.85;  // of a letter's height, from its middle: the rules of cells lie further below
constexpr double kThickest = 0.2;        // of the letters' height: thicker ones are bars
constexpr double kTextShare = 0.1;       // of the line's length: heights of the text below it, or ends without text

/// Whether text stands right below a line that runs to the right, or right above the whole of it: rules of tables and
/// forms are longer than the text on them.
bool belongs_to_text(const CLUMP& line, const CLUMP_BUCKETS& grid) {
  const F4COORD direction = line.end_b - line.end_a;
  int heights_below = 0, thin_for = 0, near = 0;  // letters
  I2BOX above;
  grid.for_each_near(grid.window(line.box, 0, kReachBeside), [&](const FiledClump& clump) {
    const F4COORD centre((clump.box.left + clump.box.right) / 2.0f, (clump.box.top + clump.box.bottom) / 2.0f);
    const float below = F4COORD::cross(centre - line.end_a, direction);  // times the length
    if (std::abs(below) >= clump.box.height() * line.length) return;
    ++near;
    thin_for += line.thickness <= kThickest * clump.box.height();
    if (below > 0) heights_below += clump.box.height();
    if (below < 0 && -below < kFarthestAbove * clump.box.height() * line.length) above |= clump.box;
  });
  if (2 * thin_for < near) return false;
  const double share = dblmuldbl(kTextShare, line.length);
  return heights_below > share || (above.left <= line.box.left + share && above.right >= line.box.right - share);
}

}  // namespace

void retype_lines_by_text(POLY_REGN& region, const CLUMP_BUCKETS& grid) {
  for (CLUMP* line : region.rule_lines) {
    if (line->kind != ClumpKind::row || !belongs_to_text(*line, grid)) continue;
    line->kind = ClumpKind::underline;
    for (POLY_BASE* member : line->members) member->set_tag(static_cast<int>(ClumpKind::underline));
  }
}

}  // namespace tevk
