/*
 * Measures the gap between two characters, by their boxes or, when both fonts lean, between the
 * groups that face each other. Each step that finds no font or group falls back to the plain
 * difference of the boxes.
 */
#include "engine/chop/word_gap.h"

#include "engine/model/fonts/font_statistics.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"

namespace tevk {
namespace {

const FONT_RECORD* italic_font(int font_id) {
  const FONT_RECORD* font = fonttab_get(page_fonts(), font_id);
  return font && font->italic_balance > 0 ? font : nullptr;
}

/// The last group that ends within the left cell; a space may stand behind it.
const CHAR_GROUP* facing_group(const CHAR_RESULT& left, const CHAR_RESULT& right, const DLIST<CHAR_GROUP>& groups) {
  const CHAR_GROUP* group = groups.previous_of(right.first_group);
  // The group before the right cell may reach past the left cell; then the one before it is tried,
  // but none further back.
  if (group && group->box.right > left.box.right) group = groups.previous_of(group);
  return group && group->box.right <= left.box.right ? group : nullptr;
}

}  // namespace

int word_gap(const GapSide& left, const GapSide& right, const DLIST<CHAR_GROUP>& groups) {
  const int plain_gap = right.cell.box.left - left.cell.box.right;
  const FONT_RECORD* font = italic_font(right.font_id);
  // One upright or unknown font is enough to measure by the boxes.
  if (!font || !italic_font(left.font_id)) return plain_gap;
  const CHAR_GROUP* group = facing_group(left.cell, right.cell, groups);
  return group ? group_centre_gap(*group, *right.cell.first_group, font_bold_correction(*font)) : plain_gap;
}

}  // namespace tevk
