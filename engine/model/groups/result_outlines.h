#pragma once

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"

namespace tevk {

/// Calls `visit` with every outline of the result's run and its group, or with those of the group traced from its
/// image.
template <class Visit>
void for_result_outlines(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, const Visit& visit) {
  const auto visit_group = [&visit](const CHAR_GROUP& group) {
    for (POLY_STEP* outline : group.outlines) visit(*outline, group);
  };
  if (result.traced_group) {
    visit_group(*result.traced_group);
  } else {
    for (const CHAR_GROUP* group : result_groups(result, groups)) visit_group(*group);
  }
}

}  // namespace tevk
