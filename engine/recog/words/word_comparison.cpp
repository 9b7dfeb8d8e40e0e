/*
 * Compares the readings of one word by the results they are made of and the choices taken there.
 * One walk, for_divergences, lines two readings up at their common results and hands over the
 * stretches between; the classing against the best rival, the count and the rating rest on it.
 * Duplicates are to be marked before the classing, which leaves marked readings out as rivals.
 */
#include "engine/recog/words/word_comparison.h"

#include <algorithm>
#include <cstddef>

#include "engine/recog/choices/choice_selectors.h"
#include "engine/recog/recog_context.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// A place where two readings part: their characters from the last common one up to the next.
struct Divergence {
  std::span<const WORD_ENTRY> own;
  std::span<const WORD_ENTRY> other;
};

/// Calls `visit` for each such place, until it answers false.
template <class Visit>
void for_divergences(const WORD_CHOICE& reading, const WORD_CHOICE& other, Visit visit) {
  const std::span<const WORD_ENTRY> own(reading.entries), others(other.entries);
  // First entries not yet handed over. With results A B C against A D E C and equal choices, A
  // passes silently, B finds no partner and waits, and C closes a place with B on one side and D E
  // on the other.
  std::size_t i = 0, k = 0;
  const auto part_up_to = [&](std::size_t own_end, std::size_t other_end) {
    const Divergence place{own.subspan(i, own_end - i), others.subspan(k, other_end - k)};
    i = own_end;
    k = other_end;
    // Empty on both sides means that common results follow each other directly, which must not
    // count as a place.
    return (place.own.empty() && place.other.empty()) || visit(place);
  };
  for (std::size_t at = 0; at < own.size(); ++at) {
    const auto common = std::ranges::find(others.subspan(k), own[at].result, &WORD_ENTRY::result);
    if (common == others.subspan(k).end()) continue;
    if (!part_up_to(at, static_cast<std::size_t>(&*common - others.data()))) return;
    // A common result that is read differently is a place of its own, with one entry on both
    // sides.
    if (choice_equal(*own[i].choice, *others[k].choice)) {
      ++i, ++k;
    } else if (!part_up_to(i + 1, k + 1)) {
      return;
    }
  }
  part_up_to(own.size(), others.size());
}

WordDifference difference_by_text(std::u16string_view text) {
  using enum WordDifference;
  if (text == u"rn") return letters_rn;
  if (text.size() != 1) return other;
  constexpr std::u16string_view kCodes = u"012ISilm";  // from `zero` on; the 2 stands for all further digits
  // A 7 is looked up as 2, found at index 2 and becomes zero + 2, other_digit. The string and the
  // enum have to keep the same order.
  const std::size_t place = kCodes.find(ChrUIsDigit(text[0]) ? std::min(text[0], u'2') : text[0]);
  return place == kCodes.npos ? other : static_cast<WordDifference>(static_cast<std::size_t>(zero) + place);
}

}  // namespace

void mark_word_source_duplicates(const SC_WORD& readings) {
  const RECOG_CONTEXT& context = recog_context();
  for (std::size_t i = 0; i < readings.size(); ++i) {
    if (!readings[i]) continue;
    const bool is_out = (i >= kDictionary1 && i <= kDictionary2 && !context.use_dictionary_words) ||
                        (i <= kViterbi2 && !context.use_viterbi_words);
    // Earlier slots got their mark in this same pass. A marked one is no twin, so a search without
    // a say can't silence the same text in a later slot.
    const auto is_twin = [&](const WORD_CHOICE* earlier) {
      return earlier && !earlier->flags.has(WordFlag::duplicate) && word_text_equal(*earlier, *readings[i]);
    };
    const bool is_repeated = std::any_of(readings.begin(), readings.begin() + static_cast<std::ptrdiff_t>(i), is_twin);
    readings[i]->flags.set(WordFlag::duplicate, is_out || is_repeated);
  }
}

void sort_word_choices_by_total(SLIST<WORD_CHOICE>& readings) { readings.sort(word_compare_by_score); }

WordDifference word_difference_class(const WORD_CHOICE& reading, const SC_WORD& readings) {
  const WORD_CHOICE* rival = nullptr;
  for (const WORD_CHOICE* other : readings) {
    if (!other || other->flags.has(WordFlag::duplicate) || word_text_equal(*other, reading)) continue;
    // Of equal scores the earlier slot stays the rival.
    if (!rival || other->score > rival->score) rival = other;
  }
  WordDifference difference = WordDifference::none;
  if (!rival) return difference;
  for_divergences(reading, *rival, [&](const Divergence& place) {
    const std::size_t longest = std::max(place.own.size(), place.other.size());
    if (place.own.size() == 1 && place.other.size() == 1 && place.own[0].result == place.other[0].result) {
      difference = difference_by_text(choice_codes(*place.own[0].choice));
    } else {
      // One side may be empty, so the longer one decides: two entries against one give near_cuts.
      difference = longest == 1   ? WordDifference::cut
                   : longest == 2 ? WordDifference::near_cuts
                                  : WordDifference::far_cuts;
    }
    return false;
  });
  return difference;
}

int word_divergence_count(const WORD_CHOICE& a, const WORD_CHOICE& b) {
  int count = 0;
  for_divergences(a, b, [&count](const Divergence&) {
    ++count;
    return true;
  });
  return count;
}

void rate_words_by_divergence(const SLIST<WORD_CHOICE>& readings) {
  for (WORD_CHOICE* reading : readings) {
    reading->pri = 0;
    // The list holds the reading itself too, which adds nothing. With 1 place against a second
    // reading and 2 against a third it gets -3.
    for (const WORD_CHOICE* other : readings) reading->pri -= word_divergence_count(*reading, *other);
  }
}

WordCase word_case_class(std::u16string_view text) {
  using enum WordCase;
  if (std::ranges::any_of(text, ChrUIsDigit)) return has_digits;
  if (std::ranges::none_of(text, ChrUIsAlpha)) return no_letters;
  // A lone capital ends here and not as capitalised.
  if (std::ranges::none_of(text, ChrUIsLower)) return capitals;
  if (std::ranges::none_of(text, ChrUIsUpper)) return small;
  // Both cases occur by now, so a letter is found. Paris is capitalised; iPad and McCoy are mixed.
  const auto first = std::ranges::find_if(text, [](char16_t code) { return ChrUIsUpper(code) || ChrUIsLower(code); });
  return ChrUIsUpper(*first) && std::none_of(first + 1, text.end(), ChrUIsUpper) ? capitalised : mixed;
}

int word_ama_sum(const WORD_CHOICE& reading, int from, int to) {
  int sum = 0;
  for (int i = from; i < to; ++i) {
    const auto& [result, choice] = reading.entries[static_cast<std::size_t>(i)];
    const SLIST<CHOICE>& choices = result->choices;
    const CHOICE* same = first_raw_choice(choices);
    while (same && (same->AMA == kNoScore || !choice_equal(*same, *choice))) same = choices.next_of(same);
    // A character that the matcher has no distance for weighs as much as a refused one.
    sum += result->group_count * (same ? same->AMA : kRefusedDistance);
  }
  return sum;
}

}  // namespace tevk
