#include "engine/decomp/groups/lines_by_text.h"

#include <cmath>

#include "engine/decomp/alignment/group_grid.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

constexpr double kReachBeside = 10.0;    // of the window across the line, in its sizes
constexpr double kFarthestAbove = 0.85;  // of a letter's height, from its middle: the rules of cells lie further below
constexpr double kThickest = 0.2;        // of the letters' height: thicker ones are bars
constexpr double kTextShare = 0.1;       // of the line's length: heights of the text below it, or ends without text

/// How far the middle of a box lies below a line that runs to the right, times the line's length.
float depth_below(const CLUMP& line, const I2BOX& box) {
  const F4COORD centre((box.left + box.right) / 2.0f, (box.top + box.bottom) / 2.0f);
  return F4COORD::cross(centre - line.end_a, line.end_b - line.end_a);
}

/// Whether text stands right below a line that runs to the right, or right above the whole of it: rules of tables and
/// forms are longer than the text on them.
bool belongs_to_text(const CLUMP& line, const CLUMP_BUCKETS& grid) {
  int heights_below = 0, thin_for = 0, near = 0;  // letters
  I2BOX above;
  grid.for_each_near(grid.window(line.box, 0, kReachBeside), [&](const FiledClump& clump) {
    const float below = depth_below(line, clump.box);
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

void retype(CLUMP& line, ClumpKind kind) {
  line.kind = kind;
  for (POLY_BASE* member : line.members) member->set_tag(static_cast<int>(kind));
}

}  // namespace

void retype_lines_by_text(POLY_REGN& region, const CLUMP_BUCKETS& grid) {
  for (CLUMP* line : region.rule_lines) {
    if (line->kind != ClumpKind::row || !belongs_to_text(*line, grid)) continue;
    retype(*line, ClumpKind::underline);
  }
}

void line_text_on_sides(const CLUMP_BUCKETS& grid, MANWIN* window, CLUMP& line, LineSides sides) {
  if (line.kind == ClumpKind::cell_row || line.kind == ClumpKind::cell_column) return;
  int heights = 0;
  grid.for_each_near(grid.window(line.box, 0, kReachBeside), [&](const FiledClump& clump) {
    const float below = depth_below(line, clump.box);
    const bool counts = std::abs(below) < clump.box.height() * line.length && (sides == LineSides::both || below > 0);
    if (counts) heights += clump.box.height();
    if (!window) return;
    window->pen_color(counts ? pen::gold : pen::orange);
    window->rectangle(clump.box.left, clump.box.top, clump.box.right, clump.box.bottom);
  });
  if (heights <= dblmuldbl(kTextShare, line.length)) return;
  retype(line, sides == LineSides::one ? ClumpKind::underline : ClumpKind::crossed_line);
}

}  // namespace tevk
