/*
 * Walks a region's groups in order and tests each with its two followers as numerator, slash and
 * denominator. Where all three fit by code and by position, they are joined under one text; at the
 * first misfit the groups stay as they are.
 */
#include "engine/recog/corrections/fractions.h"

#include <array>
#include <string_view>

#include "engine/model/groups/char_result.h"
#include "engine/model/regions/region.h"
#include "engine/recog/corrections/pieced_characters.h"
#include "engine/slots/position_fixes.h"

namespace tevk {
namespace {

/// '1' or '3'; 0 for a group that is no numerator.
char16_t numerator_of(const CHAR_GROUP& group) {
  // What a raised 1 may be read as. All of these come out as '1', so "l/2" is joined as "1/2".
  constexpr std::u16string_view kLikeOne = u"1lI'";
  if (group.flags.has(GroupFlag::sure_row_repeat)) return kEmptyCode;
  const char16_t code = single_code(&group);
  const bool is_one = code != kEmptyCode && kLikeOne.find(code) != kLikeOne.npos;
  if (!is_one && code != u'3') return kEmptyCode;
  if (!is_raised(group.box, group.rows)) return kEmptyCode;
  return is_one ? u'1' : u'3';
}

// Y grows downward: the slash has to reach lower than the numerator and to begin no farther right
// than the numerator's right edge.
bool is_slash_behind(const CHAR_GROUP& numerator, const CHAR_GROUP* group) {
  return single_code(group) == u'/' && group->box.left <= numerator.box.right &&
         group->box.bottom > numerator.box.bottom;
}

// The denominator begins left of the slash's right edge and below its top, at most one pixel above
// the mean line.
bool is_denominator_behind(const CHAR_GROUP& slash, const CHAR_GROUP* group) {
  return group && group->box.top >= group->rows.mean - 1 && group->box.left < slash.box.right &&
         slash.box.top < group->box.top;
}

void fix_fraction(CHAR_GROUP& group, POLY_REGN& region) {
  const char16_t numerator = numerator_of(group);
  if (numerator == kEmptyCode) return;
  const CHAR_GROUP* slash = region.groups.next_of(&group);
  if (!is_slash_behind(group, slash)) return;
  const CHAR_GROUP* below = region.groups.next_of(slash);
  if (!is_denominator_behind(*slash, below)) return;
  const char16_t denominator = single_code(below);
  // Behind a 1 both 2 and 4 pass, behind a 3 only 4, so "3/2" stays as it is.
  if (denominator != u'4' && (denominator != u'2' || numerator == u'3')) return;

  const std::array text{numerator, u'/', denominator};
  join_pieces_as({text.data(), text.size()}, &group, region.groups.next_of(below), region);
}

}  // namespace

void fix_fractions(POLY_REGN& region) {
  for (CHAR_GROUP* group = region.groups.front(); group; group = region.groups.next_of(group)) {
    fix_fraction(*group, region);
  }
}

}  // namespace tevk
