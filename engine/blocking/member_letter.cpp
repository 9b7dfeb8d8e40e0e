/*
 * Finds what a group was read as by going from its first starting result to that result's first
 * choice and then to its first code. An unread group passes as kEmptyCode into the test for
 * letters and digits.
 */
#include "engine/blocking/member_letter.h"

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/page_records.h"
#include "host/text/characters.h"

namespace tevk {

const CHOICE* first_choice(const CHAR_GROUP& group) {
  if (page_records().choices.in_use() == 0) return nullptr;  // before the page is read: saves a look at each group
  const CHAR_RESULT* result = group.starting_results.front();
  return result ? result->choices.front() : nullptr;
}

char16_t first_code(const CHAR_GROUP& group) {
  const CHOICE* choice = first_choice(group);
  return choice ? choice_code_at(*choice, 0) : kEmptyCode;
}

bool reads_as_alnum(const CHAR_GROUP& group) { return ChrUIsAlNum(first_code(group)); }

}  // namespace tevk
