#pragma once
#include <optional>

#include "engine/model/groups/enclosed_groups.h"

namespace tevk {

class POLY_REGN;

enum class SmallGroups { refuse, accept };

/// Moves the groups that lie inside a region into it, and their outlines below it. Answers the sum of their alignment
/// scores, which may be negative; none, and the groups go back, when all of them are small and that isn't accepted.
std::optional<int> collect_region_groups(OPEN_GROUPS& groups, POLY_REGN& region, SmallGroups small);

/// The same for the groups that a region has already.
int settle_region_groups(POLY_REGN& region);

}  // namespace tevk
