/*
 * Gives each group that has no starting results a first one, passes its choices to the slot's
 * classifier and turns them into marks on the group. Without a slot the group gets its result but
 * no marks.
 */
#include "engine/decomp/groups/first_classification.h"

#include <string_view>

#include "engine/model/codes/char_classes.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/groups/line_fit_tables.h"
#include "engine/run/run_state.h"
#include "engine/slots/slot_run.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD marks_shape_class{1};
INT_THRESHOLD worst_distance{2};

bool ends_below_base(char16_t unit) { return (line_fit_of_unit(unit) & kBottomEdge) == kBottomAtSecond; }

}  // namespace

void find_clumps(DLIST<CHAR_GROUP>& groups, CLASSIFIER_SLOT* slot) {
  for (CHAR_GROUP* group : groups) {
    // This also lets a call after a cancelled one go on with the groups still left.
    if (!group->starting_results.empty()) continue;
    CHAR_RESULT* result = group_add_result(group, nullptr);
    if (!slot) continue;
    classify_with_slot(*slot, {.result = result, .groups = &groups, .choices = &result->choices});
    mark_by_choices(*group, result->choices);
    if (run_is_cancelled()) return;
  }
}

void mark_by_choices(CHAR_GROUP& group, const SLIST<CHOICE>& choices) {
  for (const CHOICE* choice : choices) {
    // A distant choice is skipped, not the end of the search: with the limit at 2, one at 3 is
    // passed over and a later one at 1 still counts.
    if (choice->D > worst_distance) continue;
    const char16_t unit = choice_code_at(*choice, 0);
    const bool is_plain_letter = choice == choices.front() && !is_ambiguous_sign(unit);
    // Only the first choice can set the class, and a class set before is kept.
    if (marks_shape_class && group.shape_class == 0 && is_plain_letter) group.shape_class = 1;
    if (ends_below_base(unit)) {
      group.flags.set(GroupFlag::descends);
      return;
    }
  }
}

}  // namespace tevk
