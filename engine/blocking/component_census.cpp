// What kinds of groups a region holds.
#include "engine/blocking/component_census.h"

#include <cstdlib>

#include "engine/blocking/block_records.h"
#include "engine/blocking/member_letter.h"
#include "engine/model/codes/char_classes.h"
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
  return kShare * ragged > groups.size();
}

void smooth_outlines(CHAR_GROUP& group) {
  for (POLY_STEP* outline : group.outlines) outline->smooth_notches();
  ISLIST<POLY_STEP> none;
  group_take_outlines(group, none);
  if (CHAR_RESULT* result = group.starting_results.front()) result->box = group.box;
}

/// Of the groups of a region that were read as a letter or digit of a shape of its own.
double regular_share(const DLIST<CHAR_GROUP>& groups) {
  int regular = 0;
  for (const CHAR_GROUP* group : groups) {
    const char16_t code = first_code(*group);
    regular += code != kEmptyCode && code != kRejectCode && !is_ambiguous_sign(code);
  }
  return groups.empty() ? 0 : static_cast<float>(regular) / static_cast<float>(groups.size());
}

}  // namespace

void region_component_census(const ISLIST<POLY_REGN>& regions) {
  constexpr int kSpeckArea = 16;
  for (POLY_REGN* region : regions) {
    if (!is_ragged(region->groups)) continue;
    global_log.log_action(0, 2, "", 239);
    for (CHAR_GROUP* group : region->groups) {
      if (std::abs(group_area(*group)) > kSpeckArea) smooth_outlines(*group);
    }
  }
}

void screen_narrow_components(const ISLIST<POLY_REGN>& regions, bool textual_pdf) {
  for (POLY_REGN* region : regions) {
    if (!region->blocking_record) region->blocking_record = std::make_unique<BK_REGN>();
    BK_REGN& bk_regn = blocking_of(*region);
    bk_regn.votes = true;
    bk_regn.regular_share = textual_pdf ? 1 : regular_share(region->groups);
  }
}

}  // namespace tevk
