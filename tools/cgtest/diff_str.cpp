/*
 * Compares matched words character by character and sorts each pair into same, differing only in
 * case, or different. Quotation marks of another form are accepted, and the reference's characters
 * are changed to match, so a comparison alters the reference page's text.
 */
#include "tools/cgtest/diff_str.h"

#include "host/text/characters.h"
#include "tools/cgtest/word_counters.h"
#include "tools/cgtest/word_walk.h"

namespace tevk {
namespace {

/// A reference may have other quotation marks than the page.
bool are_like_quotes(char16_t wanted, char16_t read) {
  // The direction matters: a straight double mark read for a curly one passes, but a curly one
  // read for a straight one doesn't.
  switch (read) {
    case u'"':
      return wanted == u'“' || wanted == u'”';
    case u'„':
      return wanted == u'"';
    case u'\'':
      return wanted == u'‘' || wanted == u'’';
    default:
      return false;
  }
}

enum class Likeness { same, other_case, different };

/// The reference takes over the result's quotation marks.
Likeness compare_words(const PAGE_PAIR& pages, const DIFF_SPAN& reference, const DIFF_SPAN& result) {
  Likeness likeness = Likeness::same;
  const bool ended = walk_words(pages, reference.range, result.range, [&likeness](TEST_CHAR& wanted, TEST_CHAR& read) {
    if (are_like_quotes(wanted.code, read.code)) wanted.code = read.code;
    if (wanted.code == read.code) return true;
    // Provisional until the walk ends: "Hat" against "hat" stays at other_case, while "Hat"
    // against "hot" fails at the second letter, which makes the words different.
    likeness = Likeness::other_case;
    return ChrUConv2Lower(wanted.code) == ChrUConv2Lower(read.code);
  });
  return ended ? likeness : Likeness::different;
}

}  // namespace

DIFF_STR::DIFF_STR() : ERR_COUNT('w', kSegmentationCounters, kWordCounterNames) {}

void DIFF_STR::compare_timed(const PAGE_PAIR& pair, std::clock_t start) {
  compare(pair);
  // Needs the totals that compare has just filled in.
  values_[kReferenceErrors] = values_[kErrorTotal] + values_[kAdded];
  values_[kTicks] = static_cast<int>(start - std::clock());
}

bool DIFF_STR::judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) {
  if (!reference || reference->state != MatchState::one_to_one) return false;
  const Likeness likeness = compare_words(pair_, *reference, result);
  if (likeness == Likeness::same) {
    mark_pair(*reference, result, MatchState::correct, kCorrect);
    return true;
  }
  const int category = likeness == Likeness::other_case ? kOnlyCase : kAbsent;
  ++values_[category];
  --values_[kMatchErrors];
  mark_pair(*reference, result, MatchState::one_to_one, category);
  return false;
}

void DIFF_STR::mark_refinement(const std::vector<POLY_REGN*>&, bool) {}

}  // namespace tevk
