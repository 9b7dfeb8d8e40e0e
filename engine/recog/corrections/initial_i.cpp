/*
 * Shifts the scores of a word's readings so that one spelling wins. First the best pair that
 * differs only in a leading "i" or "I" is decided by the dictionaries, the word's own signs and
 * letters, and the character before it; then, for some languages and while a parameter is on,
 * readings of bare strokes are settled. No reading is removed or rewritten: losers get a deduction
 * from pri, and totals are computed anew after each change.
 */
#include "engine/recog/corrections/initial_i.h"

#include <algorithm>
#include <cstdlib>

#include "engine/model/regions/region.h"
#include "engine/recog/words/word_costs.h"
#include "host/base/parameter.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

INT_THRESHOLD rate_initial_patterns{1};

constexpr int kCloseCosts = 1000;  // of readings with the same characters, shared among these

constexpr std::u16string_view kOpeningQuotes = u"\"«„";

// French and Italian, where "il" is a word.
constexpr bool has_word_il(int language) { return language == 2 || language == 13; }

// Relies on the order of WordKind: kinds up to the system dictionary count as dictionary words.
bool is_dictionary_word(const WORD_CHOICE& reading) { return reading.kind <= WordKind::system_dictionary; }

/// The text from its first letter on.
std::u16string_view letters_of(const WORD_CHOICE& reading) {
  const std::u16string_view text = reading.text;
  // A text without letters gives an empty view.
  return text.substr(std::ranges::find_if(text, ChrUIsAlpha) - text.begin());
}

// Searches only what stands before the first letter: «il is quoted, il» isn't.
bool is_quoted(const WORD_CHOICE& reading) {
  const std::u16string_view text = reading.text;
  return text.substr(0, text.size() - letters_of(reading).size()).find_first_of(kOpeningQuotes) != text.npos;
}

/// Whether the character before the word ends a sentence.
bool follows_full_stop(const WORD_ARC& word, const POLY_REGN& region) {
  // The group before the word is taken for the space, and the result that ends at it gives the
  // character. If any of these is lacking, the answer is false.
  const CHAR_GROUP* space = region.groups.previous_of(word.start->first_group);
  const CHAR_RESULT* before = space ? result_list_find_single(space->ending_results) : nullptr;
  return before && !before->choices.empty() && before->choices.front()->codes[0] == u'.';
}

// Lowers each reading with these letters, as several may differ only in the signs before them.
void put_out(const SC_WORD& readings, std::u16string_view letters) {
  for (WORD_CHOICE* reading : readings) {
    if (!reading || letters_of(*reading) != letters) continue;
    reading->pri -= kOutOfTheRace;
    word_choice_total(*reading);
  }
}

/// The best readings that begin with "i" and with "I" and are the same otherwise.
struct CasePair {
  WORD_CHOICE* small = nullptr;
  WORD_CHOICE* capital = nullptr;
};

/// The small one begins with an "i".
bool differ_in_case_of_i(const WORD_CHOICE& small, const WORD_CHOICE& capital) {
  const std::u16string_view a = letters_of(small);
  const std::u16string_view b = letters_of(capital);
  // The allowed difference shrinks with length: 1000 for one entry, 250 for four. The small
  // reading must have a letter, or substr(1) would throw; find_case_pair checks that first.
  return b.starts_with(u'I') && a.substr(1) == b.substr(1) &&
         std::abs(small.cls - capital.cls) <= kCloseCosts / std::max(1, static_cast<int>(small.entries.size()));
}

CasePair find_case_pair(const SC_WORD& readings) {
  CasePair best;
  for (WORD_CHOICE* small : readings) {
    if (!small || !letters_of(*small).starts_with(u'i')) continue;
    for (WORD_CHOICE* capital : readings) {
      if (!capital || !differ_in_case_of_i(*small, *capital)) continue;
      // A higher pri is better. On equal sums the pair found first stays.
      const bool is_better = !best.small || small->pri + capital->pri > best.small->pri + best.capital->pri;
      if (is_better) best = {small, capital};
    }
  }
  return best;
}

bool begins_with_capital(const CasePair& pair, const WORD_ARC& word, const POLY_REGN& region) {
  const std::u16string_view letters = letters_of(*pair.small);
  // "inc." passes; "income" doesn't, nor does "inc" with nothing behind it.
  const bool is_incorporated = letters.starts_with(u"inc") && letters.size() > 3 && !ChrUIsAlpha(letters[3]);
  return (is_dictionary_word(*pair.capital) && !is_dictionary_word(*pair.small)) || is_incorporated ||
         is_quoted(*pair.small) || std::ranges::any_of(letters, ChrUIsUpper) || follows_full_stop(word, region);
}

void decide_case(const SC_WORD& readings, const CasePair& pair, const WORD_ARC& word, const POLY_REGN& region) {
  const bool capital = begins_with_capital(pair, word, region);
  WORD_CHOICE& better = capital ? *pair.capital : *pair.small;
  const WORD_CHOICE& worse = capital ? *pair.small : *pair.capital;
  // The winner takes the higher pri of the two. This has to come before put_out, which lowers the
  // loser's.
  better.pri = std::max(better.pri, worse.pri);
  word_choice_total(better);
  put_out(readings, letters_of(worse));
}

/// Keeps one of "il", "Il" and "II", and of "Ill" and "III".
void decide_strokes(const SC_WORD& readings, const WORD_ARC& word, const POLY_REGN& region) {
  const auto keep = [&](std::u16string_view kept, std::initializer_list<std::u16string_view> others) {
    const bool is_read =
        std::ranges::any_of(readings, [&](const WORD_CHOICE* r) { return r && letters_of(*r) == kept; });
    // Without the spelling to keep, the others are left alone and the caller may try the next
    // rule.
    if (!is_read) return false;
    for (const std::u16string_view other : others) put_out(readings, other);
    return true;
  };
  if (follows_full_stop(word, region) ? keep(u"Il", {u"il", u"II"}) : keep(u"il", {u"Il", u"II"})) return;
  // Reached only when the two-letter spelling wanted here isn't among the readings.
  keep(u"III", {u"Ill", u"IlI", u"IIl"});
}

}  // namespace

void rate_initial_i(const SC_WORD& readings, const WORD_ARC& word, const POLY_REGN& region) {
  const CasePair pair = find_case_pair(readings);
  if (pair.small) decide_case(readings, pair, word, region);
  if (rate_initial_patterns && has_word_il(region.language)) decide_strokes(readings, word, region);
}

}  // namespace tevk
