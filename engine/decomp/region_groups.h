#pragma once
#include <optional>

#include "engine/decomp/list_places.h"
#include "engine/model/char_group.h"

namespace tevk {

class POLY_REGN;

/// Groups that regions share out among themselves. The list changes only here meanwhile.
struct OPEN_GROUPS {
  OPEN_GROUPS(DLIST<CHAR_GROUP>& groups, const I2BOX& area) : list(groups), places(groups, area) {}

  DLIST<CHAR_GROUP>& list;
  LIST_PLACES<CHAR_GROUP> places;
};

enum class SmallGroups { refuse, accept };

/// Moves the groups that lie inside a region into it, and their outlines below it. Answers the sum of their alignment
/// scores, which may be negative; none, and the groups go back, when all of them are small and that isn't accepted.
std::optional<int> collect_region_groups(OPEN_GROUPS& groups, POLY_REGN& region, SmallGroups small);

/// The same for the groups that a region has already.
int settle_region_groups(POLY_REGN& region);

}  // namespace tevk
