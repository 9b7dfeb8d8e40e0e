#include "engine/recog/corrections/percent_signs.h"

#include "engine/model/groups/char_result.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/recog/corrections/pieced_characters.h"

namespace tevk {
namespace {

bool has_hole(const CHAR_GROUP& group) {
  for (const POLY_STEP* outline : group.outlines)
    if (!outline->children.empty()) return true;
  return false;
}

bool is_figure(char16_t code) { return code >= u'1' && code <= u'9'; }

/// Small rings read as many things, but not as the figures of a fraction.
bool is_ring(const CHAR_GROUP& group) {
  return group.space_kind == BreakKind::none && has_hole(group) && !is_figure(single_code(&group));
}

/// Whether the rings are about as high, one at the top and one at the foot of the slash between them.
bool are_at_ends(const I2BOX& left, const I2BOX& slash, const I2BOX& right) {
  const int quarter = slash.height() / 4;
  const bool overlap = slash.left < left.right && right.left < slash.right;
  const bool are_alike = 4 * left.height() >= 3 * right.height() && 4 * right.height() >= 3 * left.height();
  return overlap && are_alike && left.top <= slash.top + quarter && left.bottom <= slash.bottom - quarter &&
         right.top >= slash.top + quarter && right.bottom >= slash.bottom - quarter;
}

void fix_percent_sign(CHAR_GROUP& left, POLY_REGN& region) {
  const DLIST<CHAR_GROUP>& groups = region.groups;
  const CHAR_GROUP* slash = groups.next_of(&left);
  if (single_code(slash) != u'/') return;
  CHAR_GROUP* right = groups.next_of(slash);
  if (!right || !is_ring(left) || !is_ring(*right) || !are_at_ends(left.box, slash->box, right->box)) return;
  join_pieces_as(u"%", &left, groups.next_of(right), region);
}

}  // namespace

void fix_percent_signs(POLY_REGN& region) {
  for (CHAR_GROUP* group = region.groups.front(); group; group = region.groups.next_of(group)) {
    fix_percent_sign(*group, region);
  }
}

}  // namespace tevk
