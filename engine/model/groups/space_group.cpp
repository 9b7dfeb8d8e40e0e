// Groups that stand for spaces.
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"

namespace tevk {
namespace {

constexpr int kLastSpaceWidth = 10;

/// Where the space lies between two groups, or how far they overlap.
I2BOX space_box(const CHAR_GROUP& before, const CHAR_GROUP* next) {
  // Rows whose base equals their top hold no height, so the sides of the box stand in for them.
  const bool has_rows = before.rows.base != before.rows.top;
  I2BOX box(before.box.right, has_rows ? before.rows.top : before.box.top,
            clamp_coordinate(before.box.right + kLastSpaceWidth), has_rows ? before.rows.base : before.box.bottom);
  // No next group, or one that starts no further right than this one, as on a new line, tells
  // nothing about the width. The fixed width stays: from a right side at 200 the space reaches to
  // 210.
  if (!next || next->box.left <= before.box.left) return box;
  if (next->box.left > before.box.right) {
    box.right = next->box.left;
  } else {
    // The groups touch or overlap, and the box covers the shared stretch: 10 to 30 before 26 to 40
    // gives 26 to 30. If the next one starts at 30 exactly, the box would be empty, so it becomes
    // 30 to 31.
    box.left = next->box.left;
    box.right = before.box.right;
    if (box.left == box.right) ++box.right;
  }
  return box;
}

}  // namespace

CHAR_GROUP* group_make_from_code(const CHAR_GROUP& before, CHAR_GROUP* next, BreakKind kind) {
  CHAR_GROUP* space = group_init();
  space->space_kind = kind;
  space->shape_class = 0;
  space->box = space_box(before, next);
  space->band_top = space->box.top;
  space->band_bottom = space->box.bottom;

  CHAR_RESULT* result = result_init_span(space, next, space->box, 1, 0);
  result->context_cost = result->second_context_cost = result->least_context_cost = 0;
  auto add = [result](char16_t code) {
    choice_list_insert(choice_new(choice_init_from_score(code, CHOICE_SOURCE::SYSTEM, 0)), result->choices);
  };
  add(kSpaceChoice);
  // Any break that is not a real one stays open: the group then offers both readings, each with
  // score 0.
  if (kind != BreakKind::real) add(kNoSpaceChoice);
  space->starting_results.append_at_end(result);
  return space;
}

}  // namespace tevk
