/*
 * Pools the groups of all regions in one line finder, so that rows and text edges can run across
 * region borders. The finder is filled first, then groups are screened and dropped, and joined
 * mode is chosen from its counts before edges are traced. What it puts out goes back to the
 * regions through the same list.
 */
#include "engine/blocking/text_lines/page_line_pass.h"

#include "engine/blocking/text_lines/dot_rows.h"
#include "engine/blocking/text_lines/gutters.h"
#include "engine/blocking/text_lines/line_finder.h"
#include "engine/blocking/text_lines/text_edges.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/params/blocking.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// Gives the groups back to the regions that hold their outlines.
void return_groups(DLIST<CHAR_GROUP>& groups) {
  while (CHAR_GROUP* group = groups.pop_front())
    as_region(group->outlines.front()->parent)->groups.append_at_end(group);
}

}  // namespace

void find_page_lines(const ISLIST<POLY_REGN>& regions, int resolution, SKEW_LINE_SET& lines) {
  if (regions.empty()) return;
  I2BOX box;
  DLIST<CHAR_GROUP> groups;
  for (POLY_REGN* region : regions) {
    box |= region->box;
    groups.splice_back(region->groups);
  }
  LINE_FINDER finder(box, resolution);
  finder.fill(groups);
  screen_overlapping_components(finder);
  mark_region_rule_lines(finder, regions);
  drop_dot_rows(finder);
  if (line_finder_mode) finder.merge_parts();
  // Joins must outnumber twice the splits plus the alnum count: with 10 splits and a count of 20,
  // 41 joins are enough and 40 aren't.
  finder.joined_mode = finder.joined_count - finder.split_count > finder.split_count + finder.alnum_count;
  if (text_edges_part_lines) {
    find_cell_gaps(finder);
    settle_text_edges(finder, trace_text_edges(finder, lines), lines);
  }
  if (const auto window = blocking_display_linefinder ? open_debug_image_window("line finder cells") : nullptr) {
    draw_line_finder_cells(finder, &lines, *window);
    window->update();
  }
  finder.output(groups);
  return_groups(groups);
}

}  // namespace tevk
