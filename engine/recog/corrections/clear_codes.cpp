#include "engine/recog/corrections/clear_codes.h"

#include <algorithm>
#include <utility>

#include "engine/recog/words/word_costs.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Longer words are seldom codes, or parts of names if they have small letters.
constexpr int kLongestCode = 4, kLongestPart = 2;
// Costs of a character that reads clearly, and of one that hardly can be what it was taken for; the last one for parts
// of names, such as the "Mc" before others.
constexpr int kClear = -10000, kUnlikely = -80000, kImpossible = -250000;

/// Strokes and rings look clear whichever they are.
bool is_clear(const CHOICE& choice) {
  return 10 * choice.CLP > kClear && choice.codes[0] != u'I' && choice.codes[0] != u'O';
}

bool may_be_code(const WORD_CHOICE& reading) {
  const int longest = std::ranges::any_of(reading.text, ChrUIsLower) ? kLongestPart : kLongestCode;
  return std::ranges::any_of(reading.text, ChrUIsUpper) && std::ranges::count_if(reading.text, ChrUIsAlNum) <= longest;
}

/// Whether the first reading is clear, and the other one unlikely wherever they differ.
bool is_clearer(const WORD_CHOICE& reading, const WORD_CHOICE& other) {
  const int limit = std::ranges::any_of(reading.text, ChrUIsLower) ? kImpossible : kUnlikely;
  return std::ranges::equal(reading.entries, other.entries, [limit](const WORD_ENTRY& own, const WORD_ENTRY& others) {
    if (own.result != others.result) return false;
    if (choice_equal(*own.choice, *others.choice)) return 10 * own.choice->CLP > kClear;
    // Many letters have the same shape in both cases.
    const bool is_same_letter = ChrUConv2Lower(own.choice->codes[0]) == ChrUConv2Lower(others.choice->codes[0]);
    return !is_same_letter && is_clear(*own.choice) && 10 * others.choice->CLP < limit;
  });
}

}  // namespace

void rate_clear_codes(const SC_WORD& readings) {
  for (WORD_CHOICE* code : readings) {
    if (!code || !may_be_code(*code)) continue;
    for (WORD_CHOICE* word : readings) {
      if (!word || code->pri >= word->pri || code->text == word->text) continue;
      if (word->kind > WordKind::system_dictionary || !is_clearer(*code, *word)) continue;
      code->pri = std::exchange(word->pri, word->pri - kOutOfTheRace);
      word_choice_total(*code);
      word_choice_total(*word);
    }
  }
}

}  // namespace tevk
