/*
 * Gives a region the character groups inside it, then hangs their outlines below it and derives
 * its score and inverse flag from them. Collecting can still be undone until settling starts,
 * because only settling moves outlines in the tree.
 */
#include "engine/decomp/region_groups.h"

#include <algorithm>

#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD small_group_steps{12};

/// Lets the groups run as the region's text does.
void orient_groups(POLY_REGN& region) {
  const bool is_vertical = region.test_flags(RegionFlag::vertical_text);
  for (CHAR_GROUP* group : region.groups) {
    if (group->flags.has(GroupFlag::vertical_text) == is_vertical) continue;
    group->flags.set(GroupFlag::vertical_text, is_vertical);
    // A group's band lies across its text, so a changed direction needs the other pair of sides.
    group->band_top = is_vertical ? group->box.left : group->box.top;
    group->band_bottom = is_vertical ? group->box.right : group->box.bottom;
  }
}

bool has_large_group(const POLY_REGN& region) {
  for (const CHAR_GROUP* group : region.groups) {
    // Only the first outline is measured; a group without outlines counts as small.
    const POLY_STEP* outline = group->outlines.front();
    if (outline && outline->step_count > small_group_steps) return true;
  }
  return false;
}

}  // namespace

std::optional<int> collect_region_groups(OPEN_GROUPS& groups, POLY_REGN& region, SmallGroups small) {
  groups_move_inside_outline(region, groups, region.groups);
  if (region.region_type == TEXT_REGN) orient_groups(region);
  if (small == SmallGroups::refuse && !has_large_group(region)) {
    groups.put_in_front(region.groups);
    return std::nullopt;
  }
  return settle_region_groups(region);
}

int settle_region_groups(POLY_REGN& region) {
  DLIST<POLY_BASE> outlines;
  int score = 0;
  int inverse_votes = 0;
  for (const CHAR_GROUP* group : region.groups) {
    for (POLY_STEP* outline : group->outlines) {
      // Each outline needs a parent here, and leaves its list before it enters the new one.
      outline->parent->children.remove(outline);
      outlines.append_at_end(outline);
    }
    score += group->align_score;
    const POLY_STEP* first = group->outlines.front();
    // Groups that start with a hole vote for inverse, others against: three to two gives 1 and
    // sets the flag, a tie clears it.
    inverse_votes += first && first->test_flag(NodeFlag::hole) ? 1 : -1;
  }
  region.adopt_children(outlines);
  region.set_flags(RegionFlag::inverse, inverse_votes > 0);
  region.text_score = score;
  return score;
}

}  // namespace tevk
