/*
 * Finds the reason why a reference word is not among a word's readings, by trying ever more
 * intrusive ways to spell it. With resegmentation enabled, the whole text is looked for first and
 * an ambiguity search is run; then the choices at hand are combined, and at last the differing
 * parts are cut anew. The first way that works decides the counter and ends the search. On
 * success, results that spell the text are marked as the reference's, which changes the page's
 * word data.
 */
#include "tools/cgtest/words/unread_words.h"

#include <memory>

#include "engine/model/regions/region.h"
#include "engine/params/accuracy.h"
#include "engine/recog/choices/agreement.h"
#include "engine/recog/choices/context_keys.h"
#include "engine/recog/words/ambiguity_search.h"
#include "engine/recog/words/string_spelling.h"
#include "host/base/log.h"
#include "host/text/utf8.h"
#include "tools/cgtest/words/reference_marks.h"
#include "tools/cgtest/words/resegmentation.h"

namespace tevk {
namespace {

// Several grades share a counter. For the caller kAbsent means that this way failed and the next
// one is to be tried, so a wildcard match counts as no match.
WordCounter reason_of(SpellingGrade grade) {
  switch (grade) {
    case SpellingGrade::exact:
      return kNotSearched;
    case SpellingGrade::exact_by_one_source:
      return kPruned;
    case SpellingGrade::stroke_or_round:
    case SpellingGrade::ambiguity:
      return kAmbiguous;
    case SpellingGrade::other_case:
      return kOnlyCase;
    case SpellingGrade::skipped_space:
      return kLostSpace;
    case SpellingGrade::skipped_mark:
      return kLostMark;
    case SpellingGrade::skipped_character:
      return kLostCharacter;
    case SpellingGrade::wildcard:
    case SpellingGrade::none:
      break;
  }
  return kAbsent;
}

/// Tells the classifiers' views of characters that searches never got to see.
void log_pruned(const WORD_CHOICE& word, const POLY_REGN& region) {
  if (!log_is_on()) return;
  for (const auto& [result, choice] : word.entries) {
    // Scored choices did take part in a search; only the others explain why the word was lost.
    if (choice->flags.has(ChoiceFlag::scored)) continue;
    const CHOICE& winner = *result->choices.front();
    log_text(LogModule::trace, 6, "diffstr", __LINE__, "Ch (%d,%d) pruned, kcon=%s, lp=%d ch=%s", result->box.left,
             result->box.top, agreement_text(*choice, *result).c_str(),
             check_char_sources(*result, *choice, result_kind_class(*result), region),
             utf8_from_utf16(choice_dump(*choice)).c_str());
    log_text(LogModule::trace, 6, "diffstr", __LINE__, "Ch pruned, winner kcon=%s, ch=%s",
             agreement_text(winner, *result).c_str(), utf8_from_utf16(choice_dump(winner)).c_str());
  }
}

/// Marks the word where its results spell the text.
bool mark_spelled(const WordSpan& span, std::u16string_view text, WORD_ARC& arc) {
  // The word built here is temporary and is freed on return; what lasts are the marks on its
  // results and on the arc.
  const std::unique_ptr<WORD_CHOICE> word = word_choice_from_string(span, text);
  if (word) mark_reference(*word, text, arc);
  return word != nullptr;
}

}  // namespace

WordCounter explain_unread_word(const PAGE_PAIR& pages, const CharRange& reference, const CharRange& result,
                                std::u16string_view text) {
  const TEST_CHAR& first = pages.result->chars[result.start];
  WORD_ARC& arc = *first.arc;
  if (diffstr_cfs_enabled) {
    const WordCounter reason = reason_of(nr_string_match(*pages.result, result, text));
    if (reason != kAbsent) {
      // Uses the span of the whole arc, as the groups of the word may have been joined or cut by
      // the match.
      mark_spelled(span_of(arc, *first.region), text, arc);
      return reason;
    }
    ambisrch_line(groups_of(*pages.result, result));
  }

  const WordSpan span = groups_of(*pages.result, result);
  const WordCounter reason = reason_of(enumerate_choice_combinations(span, text));
  // Only adds log lines; the word is marked below like those with other reasons.
  if (reason == kPruned) {
    if (const auto word = word_choice_from_string(span, text)) log_pruned(*word, span.region);
  }
  if (reason != kAbsent) {
    // The reason stands even when no word can be put together from the results and nothing gets
    // marked.
    mark_spelled(span, text, arc);
    return reason;
  }
  // The order matters: the cuts must be made before the results can spell the text. Successful
  // cuts alone are not enough, the arc's results must also give the whole word.
  if (diffstr_cfs_enabled && force_segmentation(pages, reference, result) &&
      mark_spelled(span_of(arc, span.region), text, arc)) {
    return kResegmented;
  }
  return kAbsent;
}

}  // namespace tevk
