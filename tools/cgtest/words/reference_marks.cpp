/*
 * Writes the reference's text into the character results that a word was read from. Each result
 * that agrees with the text gets a choice with the reference's codes, results skipped between them
 * get a reject choice, and then the walk goes on outwards from both ends of the word until a space
 * or an unclear spot. The word's arc is flagged last, and only if at least one result agreed.
 */
#include "tools/cgtest/words/reference_marks.h"

#include <algorithm>

#include "host/text/characters.h"
#include "tools/cgtest/links/diff_span.h"

namespace tevk {
namespace {

/// Takes a result for nothing, unless it is a space. Whether it was none.
bool reject(CHAR_RESULT& result) {
  if (result.first_group->space_kind != BreakKind::none) return false;
  add_reference_choice(result, {&kRejectCode, 1});
  return true;
}

// Case is ignored. If less text is left than there are codes, the lengths differ and the answer is
// no.
bool is_like(std::u16string_view codes, std::u16string_view text) {
  return std::ranges::equal(codes, text.substr(0, codes.size()), {}, ChrUConv2Lower, ChrUConv2Lower);
}

void reject_between(const CHAR_RESULT& left, const CHAR_RESULT& right) {
  // Equal groups mean that the two results touch and nothing was left out.
  if (!left.end_group || left.end_group == right.first_group) return;
  if (CHAR_RESULT* result = result_over(*left.end_group, right.first_group)) reject(*result);
}

void reject_before(const CHAR_GROUP* group) {
  CHAR_RESULT* result = result_list_find_single(group->ending_results);
  while (result && reject(*result)) result = result_list_find_single(result->first_group->ending_results);
}

/// The space behind is marked too.
void reject_behind(const CHAR_GROUP* group) {
  while (group) {
    CHAR_RESULT* result = result_list_find_single(group->starting_results);
    if (!result) return;
    if (!reject(*result)) {
      result->flags.set(ResultFlag::reference);
      return;
    }
    group = result->end_group;
  }
}

}  // namespace

void add_reference_choice(CHAR_RESULT& result, std::u16string_view codes) {
  choice_list_insert(choice_new(choice_init_codes(CHOICE_SOURCE::GTRUTH, kNoScore, codes)), result.choices);
  result.flags.set(ResultFlag::reference);
}

void mark_reference(const WORD_CHOICE& reading, std::u16string_view text, WORD_ARC& word) {
  if (text.find(kUnknownText) != text.npos) return;
  const CHAR_RESULT* first = nullptr;
  const CHAR_RESULT* last = nullptr;
  for (const auto& [result, choice] : reading.entries) {
    if (!result || choice_code_at(*choice, 0) == kNoSpaceChoice) continue;
    const std::u16string_view codes = choice_codes(*choice);
    // Stops at the first disagreement, but what was marked before it stays marked.
    if (!is_like(codes, text)) break;
    // Takes the codes from the text, not from the reading: "th" read against "The" gets the choice
    // "Th", and "e" is left for the next result.
    add_reference_choice(*result, text.substr(0, codes.size()));
    text.remove_prefix(codes.size());
    if (last) reject_between(*last, *result);
    if (!first) first = result;
    last = result;
  }
  if (!first) return;
  reject_before(first->first_group);
  reject_behind(last->end_group);
  word.flags.set(ArcFlag::reference);
}

}  // namespace tevk
