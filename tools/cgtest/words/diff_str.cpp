/*
 * Compares the words of a reference with those that were read, and finds a reason for each wrong
 * one. For a one-to-one pair the letters are compared first, then the word's readings are searched
 * for the reference text: found but not on top is a wrong choice, not found goes to
 * explain_unread_word. Words without an arc are judged by their letters alone. Reasons are counted
 * upwards, while the counters for details such as widths of choice, kMatchErrors and kTicks run
 * differently: the ones here go down.
 */
#include "tools/cgtest/words/diff_str.h"

#include <algorithm>

#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "host/base/host_settings.h"
#include "host/base/log.h"
#include "host/text/characters.h"
#include "host/text/utf8.h"
#include "tools/cgtest/words/reading_errors.h"
#include "tools/cgtest/words/reference_marks.h"
#include "tools/cgtest/words/unread_words.h"
#include "tools/cgtest/words/word_walk.h"

namespace tevk {
namespace {

/// A reference may have other quotation marks than the page.
bool are_like_quotes(char16_t wanted, char16_t read) {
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

/// Readings have the quotation marks of typewriters, unless a setting asks for others.
std::u16string with_quotes_of_readings(std::u16string text) {
  if (sts_quoteInVorna) return text;
  for (char16_t& code : text) {
    // The two tests don't build on each other: a double mark made by the first isn't like a single
    // one, so the second leaves it alone.
    if (are_like_quotes(code, u'"')) code = u'"';
    if (are_like_quotes(code, u'\'')) code = u'\'';
  }
  return text;
}

constexpr int kLongestText = 316;

enum class Likeness { same, other_case, different };

/// The reference takes over the result's quotation marks.
Likeness compare_words(const PAGE_PAIR& pages, const DIFF_SPAN& reference, const DIFF_SPAN& result) {
  Likeness likeness = Likeness::same;
  const bool ended = walk_words(pages, reference.range, result.range, [&likeness](TEST_CHAR& wanted, TEST_CHAR& read) {
    // Writes into the reference page, so the text copied from it afterwards has the marks as they
    // were read.
    if (are_like_quotes(wanted.code, read.code)) wanted.code = read.code;
    if (wanted.code == read.code) return true;
    // Stays once set, since equal letters don't reset it. "Ab" against "ab" ends as other_case;
    // "Ab" against "ax" stops at the second letter and is different.
    likeness = Likeness::other_case;
    return ChrUConv2Lower(wanted.code) == ChrUConv2Lower(read.code);
  });
  return ended ? likeness : Likeness::different;
}

WORD_CHOICE* find_reading(const WORD_ARC& word, std::u16string_view text) {
  for (WORD_CHOICE* reading : word.words) {
    if (reading->text == text) return reading;
  }
  return nullptr;
}

/// Tells when another word of the dictionary scored lower than the right one.
void log_priorities(const WORD_ARC& word, std::u16string_view text) {
  const WORD_CHOICE* right = nullptr;
  const WORD_CHOICE* lowest = nullptr;
  for (const WORD_CHOICE* reading : word.words) {
    if (reading->kind != WordKind::system_dictionary) continue;
    if (reading->text == text) {
      right = reading;
    } else if (!lowest || reading->pri < lowest->pri) {
      lowest = reading;
    }
  }
  // Equal values are no news: with 120 for the right word, another at 100 is logged and one at 120
  // isn't.
  if (!right || !lowest || lowest->pri >= right->pri) return;
  log_text(LogModule::trace, 6, "diffstr", __LINE__, "Lowest_pri\t%d\tCorrect_pri\t%d", lowest->pri, right->pri);
}

void explain_right_word(WORD_ARC& word, std::u16string_view text, std::vector<int>& counts) {
  log_priorities(word, text);
  if (const WORD_CHOICE* reading = find_reading(word, text)) mark_reference(*reading, text, word);
  if (const WORD_CHOICE* top = word.words.front()) check_widths(word, *top, counts);
}

/// Counts a reading by the search that found it; `first` is the counter of `kWrongReadings` or `kRightReadings`.
void count_kind(const WORD_CHOICE& reading, int first, std::vector<int>& counts) {
  // Dictionary, viterbi and top_choice have two counters each, the first for rank 1 and the second
  // for later ranks. A viterbi reading of rank 3 lands on first + 2 + 1. The counters run
  // downwards.
  const int later = reading.rank == 1 ? 0 : 1;
  switch (reading.kind) {
    case WordKind::system_dictionary:
      --counts[first + later];
      break;
    case WordKind::viterbi:
      --counts[first + 2 + later];
      break;
    case WordKind::top_choice:
      --counts[first + 4 + later];
      break;
    case WordKind::top_alpha:
      --counts[first + 6];
      break;
    case WordKind::all_capitals:
      --counts[first + 7];
      break;
    default:
      break;
  }
}

/// For a word of which another reading was taken; false when none of its readings is right.
bool explain_choice(WORD_ARC& word, std::u16string_view text, std::vector<int>& counts) {
  const WORD_CHOICE* right = find_reading(word, text);
  if (!right) return false;
  // The list can't be empty here, because a right reading was just found in it.
  const WORD_CHOICE& top = *word.words.front();
  mark_reference(*right, text, word);
  log_text(LogModule::trace, 6, "diffstr", __LINE__, "W_wcherr:top word=%s",
           utf8_from_utf16(word_choice_dump(top)).c_str());
  log_text(LogModule::trace, 6, "diffstr", __LINE__, "W_wcherr:correct word=%s",
           utf8_from_utf16(word_choice_dump(*right)).c_str());
  const int right_is_other = right->kind == WordKind::system_dictionary ? 0 : 1;
  const int top_is_other = top.kind == WordKind::system_dictionary ? 0 : 1;
  // Four counters for the pairs: 0 when both are from the system dictionary, 1 when just the top
  // one is, 2 when just the right one is, 3 when neither is.
  --counts[kDictionaryPairs + right_is_other + 2 * top_is_other];
  count_kind(top, kWrongReadings, counts);
  count_kind(*right, kRightReadings, counts);
  check_widths(word, *right, counts);
  compare_readings(word, *right, counts);
  return true;
}

/// Whether the reference has the same characters in the results of a reading.
bool agrees_with_reference(const WORD_CHOICE& reading) {
  return std::ranges::all_of(reading.entries, [](const WORD_ENTRY& entry) {
    const char16_t code = code_of(entry);
    // Entries that stand for no character can't disagree, so a reading made of nothing else agrees
    // as well.
    if (!entry.result || code == kEmptyCode || code == kNoSpaceChoice) return true;
    for (const CHOICE* choice : entry.result->choices) {
      if (choice->source == CHOICE_SOURCE::GTRUTH && choice_equal(*choice, *entry.choice)) return true;
    }
    return false;
  });
}

}  // namespace

DIFF_STR::DIFF_STR() : ERR_COUNT('w', kSegmentationCounters, kWordCounterNames) {}

void DIFF_STR::compare_timed(const PAGE_PAIR& pair, std::clock_t start) {
  compare(pair);
  // Needs the totals that compare leaves behind, so it must come after it.
  values_[kReferenceErrors] = values_[kErrorTotal] + values_[kAdded];
  // Start minus now, so the time is stored as a negative number: from 1000 to 1500 gives -500.
  values_[kTicks] = static_cast<int>(start - std::clock());
}

bool DIFF_STR::judge_pair(DIFF_SPAN* reference, DIFF_SPAN& result) {
  // Spans that aren't paired one to one have no single counterpart to compare with.
  if (!reference || reference->state != MatchState::one_to_one) return false;
  const Likeness likeness = compare_words(pair_, *reference, result);
  spaces_.check_word_spaces(result.range);
  // Follows compare_words, which may have changed quotation marks in the reference. The limit
  // counts the span's characters before line ends are dropped, so the text can come out shorter.
  const std::u16string text = with_quotes_of_readings(copy_span_codes(
      *pair_.reference, reference->range.start, std::min(reference->range.start + kLongestText, reference->range.end)));
  WORD_ARC* word = pair_.result->chars[result.range.start].arc;
  if (likeness == Likeness::same) {
    if (word) explain_right_word(*word, text, values_);
    mark_pair(*reference, result, MatchState::correct, kCorrect);
    return true;
  }
  int reason = likeness == Likeness::other_case ? kOnlyCase : kAbsent;
  // With an arc the readings tell more than the letters do, and their reason replaces the one from
  // the likeness.
  if (word) {
    reason = explain_choice(*word, text, values_) ? kNotFirst
                                                  : explain_unread_word(pair_, reference->range, result.range, text);
  }
  ++values_[reason];
  --values_[kMatchErrors];
  mark_pair(*reference, result, MatchState::one_to_one, reason);
  return false;
}

bool DIFF_STR::excuse_join(DIFF_SPAN& result) {
  // Just counts the spaces; the false means that a join is never excused. Splits are treated the
  // same way below.
  spaces_.count_dropped(result);
  return false;
}

bool DIFF_STR::excuse_split(DIFF_SPAN& reference) {
  spaces_.count_added(reference);
  return false;
}

void DIFF_STR::mark_refinement(const std::vector<POLY_REGN*>& regions, bool after) {
  for (const POLY_REGN* region : regions) {
    for (const auto& [word, reading] : region->word_positions) {
      const bool is_readable = agrees_with_reference(*reading);
      if (!after) {
        // The first call, with `after` false, keeps its verdict in the word's flag; the second
        // compares with it. A word that agreed before and doesn't now counts as lost, the reverse
        // as found, and an unchanged one not at all.
        word->flags.set(ArcFlag::compared, is_readable);
      } else if (is_readable != word->flags.has(ArcFlag::compared)) {
        ++values_[is_readable ? kFoundByRefining : kLostByRefining];
      }
    }
  }
}

}  // namespace tevk
