/*
 * Judges whether two matched words look alike by walking their characters in step and stopping at
 * the first pair whose style differs. The attribute table gives both the order of the tests and
 * the counters, two for each row, so kAttributes and kNames must change together. A word pair adds
 * to at most one of these counters.
 */
#include "tools/cgtest/diff_attr.h"

#include "tools/cgtest/words/word_walk.h"

namespace tevk {
namespace {

/// A way in which a character may look. Some styles have an opposite; a character with neither tells nothing of it.
struct Attribute {
  LetterStyle style;
  Flags<LetterStyle> opposite{};

  // With an opposite, only its presence proves the style lacking, so a letter marked neither Bold
  // nor Regular gives no difference. Without one, absence is enough.
  bool is_lacking(Flags<LetterStyle> letter) const {
    return opposite.any() ? letter.has_any(opposite) : !letter.has(style);
  }
};
// In the order of their counters.
constexpr Attribute kAttributes[] = {
    {LetterStyle::Bold, LetterStyle::Regular},
    {LetterStyle::Italic, LetterStyle::Upright},
    {LetterStyle::Underlined},
    {LetterStyle::Serif, LetterStyle::SansSerif},
    {LetterStyle::Proportional, LetterStyle::FixedPitch},
    {LetterStyle::SmallCapital},
    {LetterStyle::Subscript},
    {LetterStyle::Superscript},
    {LetterStyle::DropCapital},
    {LetterStyle::Inverse},
    {LetterStyle::StruckThrough},
};

/// The counter of the first difference; `kCorrect` for none.
int find_difference(Flags<LetterStyle> reference, Flags<LetterStyle> result) {
  // Where the weights agree, upright read as italic answers kPlainCounters + 2 from the second
  // row, and italic read as upright + 3.
  int counter = kPlainCounters;
  for (const Attribute& attribute : kAttributes) {
    if (attribute.is_lacking(reference) && result.has(attribute.style)) return counter;
    if (reference.has(attribute.style) && attribute.is_lacking(result)) return counter + 1;
    counter += 2;
  }
  return kCorrect;
}

constexpr std::string_view kNames[] = {
    "bold_add", "bold_drop", "italic_add", "italic_drop", "under_add",  "under_drop", "serif_add", "serif_drop",
    "prop_add", "prop_drop", "small_add",  "small_drop",  "sub_add",    "sub_drop",   "super_add", "super_drop",
    "drop_add", "drop_drop", "inv_add",    "inv_drop",    "strike_add", "strike_drop"};

}  // namespace

DIFF_ATTR::DIFF_ATTR() : ERR_COUNT('a', kPlainCounters, kNames) {}

bool DIFF_ATTR::judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) {
  if (!reference || reference->state != MatchState::one_to_one) return false;
  int difference = kCorrect;
  walk_words(pair_, reference->range, result.range, [&difference](const TEST_CHAR& wanted, const TEST_CHAR& read) {
    difference = find_difference(wanted.style, read.style);
    return difference == kCorrect;
  });
  // One count moves from kMatchErrors to the specific counter, so their sum stays the same.
  if (difference != kCorrect) {
    ++values_[difference];
    --values_[kMatchErrors];
  }
  mark_pair(*reference, result, difference == kCorrect ? MatchState::correct : MatchState::one_to_one, difference);
  return difference == kCorrect;
}

}  // namespace tevk
