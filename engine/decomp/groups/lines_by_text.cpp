#include "engine/decomp/groups/lines_by_text.h"

#include "engine/decomp/groups/group_grid.h"
#include "engine/model/regions/region.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kReachBeside = 10.0;  // of the window across the line, in its sizes
constexpr double kTextShare = 0.1;     // of the line's length: more heights of text beside it own the line

/// The heights of the groups that lie less than their own height below a line that runs to the right.
int text_below(const CLUMP& line, const CLUMP_BUCKETS& grid) {
  const F4COORD direction = line.end_b - line.end_a;
  int heights = 0;
  grid.for_each_near(grid.window(line.box, 0, kReachBeside), [&](const FiledClump& clump) {
    const F4COORD centre((clump.box.left + clump.box.right) / 2.0f, (clump.box.top + clump.box.bottom) / 2.0f);
    const float distance = F4COORD::cross(centre - line.end_a, direction);  // times the length
    if (distance > 0 && distance < clump.box.height() * line.length) heights += clump.box.height();
  });
  return heights;
}

}  // namespace

void retype_lines_by_text(POLY_REGN& region, const CLUMP_BUCKETS& grid) {
  for (CLUMP* line : region.rule_lines) {
    if (line->kind != ClumpKind::row || text_below(*line, grid) <= dblmuldbl(kTextShare, line->length)) continue;
    line->kind = ClumpKind::underline;
    for (POLY_BASE* member : line->members) member->set_tag(static_cast<int>(ClumpKind::underline));
  }
}

}  // namespace tevk
