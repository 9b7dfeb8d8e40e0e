/*
 * Finds a ring, a slash and another ring in successive groups and replaces the three by one group
 * that reads as a percent sign. Each group of the region is tried as the left ring; reading, shape
 * and position must all fit before anything is changed.
 */
#include "engine/face/characters/percent_signs.h"

#include <string_view>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"

namespace tevk {
namespace {

// Looks only at the best choice of the first result, which must be a single code. A group without
// results or choices reads as nothing.
bool reads_as(const CHAR_GROUP& group, std::u16string_view codes) {
  const CHAR_RESULT* result = group.starting_results.front();
  const CHOICE* choice = result ? result->choices.front() : nullptr;
  return choice && choice->code_count == 1 && codes.find(choice->codes[0]) != codes.npos;
}

bool has_hole(const CHAR_GROUP& group) {
  for (const POLY_STEP* outline : group.outlines)
    if (!outline->children.empty()) return true;
  return false;
}

/// Small rings read as many things, but not as the figures of a fraction.
bool is_ring(const CHAR_GROUP& group) {
  return group.space_kind == BreakKind::none && has_hole(group) && !reads_as(group, u"123456789");
}

/// Whether the rings are about as high, one at the top and one at the foot of the slash between them.
bool are_at_ends(const I2BOX& left, const I2BOX& slash, const I2BOX& right) {
  // With a slash from 0 to 40 the quarter is 10: the left ring must start by 10 and end by 30, the
  // right one start at 10 or lower down and end at 30 or lower down. Heights of 15 and 20 are
  // still alike (4 * 15 = 3 * 20), 14 and 20 are not.
  const int quarter = slash.height() / 4;
  const bool overlap = slash.left < left.right && right.left < slash.right;
  const bool are_alike = 4 * left.height() >= 3 * right.height() && 4 * right.height() >= 3 * left.height();
  return overlap && are_alike && left.top <= slash.top + quarter && left.bottom <= slash.bottom - quarter &&
         right.top >= slash.top + quarter && right.bottom >= slash.bottom - quarter;
}

void fix_percent_sign(CHAR_GROUP& left, POLY_REGN& region) {
  const DLIST<CHAR_GROUP>& groups = region.groups;
  const CHAR_GROUP* slash = groups.next_of(&left);
  if (!slash || !reads_as(*slash, u"/")) return;
  CHAR_GROUP* right = groups.next_of(slash);
  if (!right || !is_ring(left) || !is_ring(*right) || !are_at_ends(left.box, slash->box, right->box)) return;
  // The span runs up to the group after the right ring, which is null at the end of the region.
  CHAR_RESULT* joined = result_make_span(&left, groups.next_of(right), groups, true);
  if (!joined) return;
  set_result_codes(*joined, u"%", region);
  group_join_result(joined, region.groups);
}

}  // namespace

void fix_percent_signs(POLY_REGN& region) {
  for (CHAR_GROUP* group = region.groups.front(); group; group = region.groups.next_of(group)) {
    fix_percent_sign(*group, region);
  }
}

}  // namespace tevk
