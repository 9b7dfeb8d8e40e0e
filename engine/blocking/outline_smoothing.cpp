/*
 * Measures in each region how many groups look ragged, and smooths the larger groups of regions
 * where more than an eighth do. The groups are changed in place; regions at or below that share
 * are left as they are.
 */
#include "engine/blocking/outline_smoothing.h"

#include <cstdlib>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/log.h"

namespace tevk {
namespace {

/// Whether so many groups are ragged, or of no clear shape, that their outlines are better smoothed.
bool is_ragged(const DLIST<CHAR_GROUP>& groups) {
  constexpr int kLeastHeight = 16, kFewHoles = 2, kShare = 8;
  std::size_t ragged = 0;
  for (const CHAR_GROUP* group : groups) {
    if (group->box.height() < kLeastHeight) continue;
    const bool is_narrow = group->box.width() < group->box.height();
    ragged += group->shape_class == 0 || (is_narrow && group_inner_outline_count(*group) > kFewHoles);
  }
  // Low groups aren't judged but still count in the total. Of 80 groups 11 must be ragged (88 >
  // 80), and an empty region isn't ragged.
  return kShare * ragged > groups.size();
}

void smooth_outlines(CHAR_GROUP& group) {
  for (POLY_STEP* outline : group.outlines) outline->smooth_notches();
  ISLIST<POLY_STEP> none;
  group_move_outline_boxes(group, none);
  // The starting result keeps a box of its own, which must follow the group's.
  if (CHAR_RESULT* result = group.starting_results.front()) result->box = group.box;
}

}  // namespace

void region_component_census(const ISLIST<POLY_REGN>& regions) {
  constexpr int kSpeckArea = 16;
  constexpr int kRaggedRegion = 239;  // in the trace
  for (POLY_REGN* region : regions) {
    if (!is_ragged(region->groups)) continue;
    global_log.trace_point(kRaggedRegion);
    for (CHAR_GROUP* group : region->groups) {
      if (std::abs(group_area(*group)) > kSpeckArea) smooth_outlines(*group);
    }
  }
}

}  // namespace tevk
