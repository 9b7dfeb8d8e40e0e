/*
 * Reads a group by the front choice of its front starting result, and replaces a run of groups by
 * one result with given codes.
 */
#include "engine/recog/corrections/pieced_characters.h"

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_editing.h"
#include "engine/model/regions/region.h"
#include "engine/recog/classification.h"

namespace tevk {

char16_t single_code(const CHAR_GROUP* group) {
  const CHAR_RESULT* result = group ? group->starting_results.front() : nullptr;
  const CHOICE* choice = result ? result->choices.front() : nullptr;
  // A choice of two codes gives `kEmptyCode` too, so callers can compare without testing for null.
  return choice && choice->code_count == 1 ? choice->codes[0] : kEmptyCode;
}

bool join_pieces_as(std::u16string_view codes, CHAR_GROUP* first, CHAR_GROUP* end, POLY_REGN& region) {
  CHAR_RESULT* joined = result_make_span(first, end, region.groups, true);
  if (!joined) return false;
  set_result_codes(*joined, codes, region);
  group_join_result(joined, region.groups);
  return true;
}

}  // namespace tevk
