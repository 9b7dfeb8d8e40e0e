/*
 * Finds particular choices in a result's list and judges whether the adaptive matcher may overrule
 * the other classifiers. That judgement rests on choices_agree, a loose comparison that lets
 * easily confused shapes pass, while find_equal_choice asks for strict equality. Nothing here
 * changes a result or hands over ownership of a choice.
 */
#include "engine/recog/choices/choice_selectors.h"

#include <algorithm>
#include <array>
#include <string_view>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/choice.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

/// How many times as far the others' reading must be for the adaptive matcher to overrule them.
FLOAT_THRESHOLD amm_decisive_factor{5.0F};

/// Widths, by the height. Several groups that are narrower may be a letter in pieces, a single one an unknown letter.
FLOAT_THRESHOLD widest_broken_letter{0.8F};
FLOAT_THRESHOLD widest_unknown_letter{1.4F};

bool is_real(const CHOICE& choice) {
  const char16_t code = choice_code_at(choice, 0);
  return code != kRejectCode && code != kJoinCode && code != kSplitCode;
}

// Falls back to the front of the list when nothing fits, so the caller has to check the source of
// what it gets. UNKNOWN stands for any source.
template <class Test>
CHOICE* find_or_first(const SLIST<CHOICE>& choices, CHOICE_SOURCE source, Test test) {
  for (CHOICE* choice : choices) {
    if ((source == CHOICE_SOURCE::UNKNOWN || choice->source == source) && test(*choice)) return choice;
  }
  return choices.front();
}

}  // namespace

// Not transitive: a reject agrees with a join and with a split, but those two don't agree with
// each other. Null agrees with nothing, not even with null.
bool choices_agree(const CHOICE* a, const CHOICE* b) {
  if (!a || !b) return false;
  if (choice_equal(*a, *b)) return true;
  if (a->code_count != 1 || b->code_count != 1) return false;
  const char16_t first = a->codes[0];
  const char16_t second = b->codes[0];
  constexpr std::array<std::u16string_view, 3> kLookAlikes = {u"O0", u"1lI", u"i\u00A1"};
  const bool look_alike = std::ranges::any_of(
      kLookAlikes, [&](std::u16string_view codes) { return is_one_of(first, codes) && is_one_of(second, codes); });
  auto is_cut = [](char16_t code) { return code == kJoinCode || code == kSplitCode; };
  return look_alike || (first == kRejectCode && is_cut(second)) || (second == kRejectCode && is_cut(first));
}

bool amm_is_much_surer(const CHOICE& adaptive_choice, int AMA) {
  // With the factor 5, a D of 4 takes an AMA above 20. Callers deal with kUntaught first, as it is
  // no distance to compare.
  return AMA > dblmuldbl(adaptive_choice.D, amm_decisive_factor);
}

bool amm_is_decisive(const CHAR_RESULT& result) {
  const CHOICE* adaptive = result.adaptive_choice;
  const CHOICE* current = result.current_choice;
  if (!adaptive) return false;
  if (!current) return true;
  // One vote is enough: CSEL or PCC backs the adaptive choice, or the matcher itself also reads
  // the current one. Distances are compared only when there is no such vote.
  for (const CHOICE* choice : result.choices) {
    const bool speaks_for_amm = choice->source == CHOICE_SOURCE::CSEL || choice->source == CHOICE_SOURCE::PCC;
    if (speaks_for_amm && choices_agree(choice, adaptive)) return true;
    if (choice->source == CHOICE_SOURCE::AMM && choices_agree(choice, current)) return true;
  }
  if (current->AMA == kUntaught) return result.flags.has(ResultFlag::csel_misfit);
  return amm_is_much_surer(*adaptive, current->AMA);
}

bool is_refused_as_wide(const CHAR_RESULT& result) {
  if (!result.current_choice || result.current_choice->codes[0] != kRejectCode) return false;
  const LineRows& rows = result.first_group->rows;
  const float widest = result.group_count > 1 ? widest_broken_letter : widest_unknown_letter;
  // The height counts as at least that of an x, so a flat stroke isn't wide too soon: a single
  // group 10 high where an x is 20 high must be 28 wide.
  return result.box.width() >= widest * std::max(result.box.height(), rows.base - rows.mean);
}

CHOICE* first_raw_choice(const SLIST<CHOICE>& choices) {
  for (CHOICE* choice : choices) {
    if (!choice->flags.has(ChoiceFlag::scored)) return choice;
  }
  return nullptr;
}

CHOICE* first_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE source) {
  return find_or_first(choices, source, [](const CHOICE&) { return true; });
}

CHOICE* first_real_choice_of_source(const SLIST<CHOICE>& choices, CHOICE_SOURCE source) {
  return find_or_first(choices, source, is_real);
}

const CHOICE* find_equal_choice(const CHOICE& choice, const SLIST<CHOICE>& choices) {
  const CHOICE* same = first_raw_choice(choices);
  while (same && !choice_equal(*same, choice)) same = choices.next_of(same);
  // Without a match the argument itself comes back, so the pointer may not outlive `choice`.
  return same ? same : &choice;
}

}  // namespace tevk
