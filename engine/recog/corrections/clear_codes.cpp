#include "engine/recog/corrections/clear_codes.h"

#include <algorithm>
#include <utility>

#include "engine/recog/words/word_costs.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

/// Longer words are seldom codes.
constexpr int kMostCharacters = 4;
// Costs of a character that reads clearly, and of one that hardly can be what it was taken for.
constexpr int kClear = -10000, kUnlikely = -80000;

/// Strokes and rings look clear whichever they are.
bool is_clear(const CHOICE& choice) {
  return 10 * choice.CLP > kClear && choice.codes[0] != u'I' && choice.codes[0] != u'O';
}

bool is_code(const WORD_CHOICE& reading) {
  return std::ranges::count_if(reading.text, ChrUIsAlNum) <= kMostCharacters &&
         std::ranges::any_of(reading.text, ChrUIsUpper) && std::ranges::none_of(reading.text, ChrUIsLower);
}

/// Whether each character that the readings don't share is clear in the first one, and unlikely in the other.
bool is_clearer(const WORD_CHOICE& reading, const WORD_CHOICE& other) {
  return std::ranges::equal(reading.entries, other.entries, [](const WORD_ENTRY& own, const WORD_ENTRY& others) {
    if (own.result != others.result) return false;
    return choice_equal(*own.choice, *others.choice) || (is_clear(*own.choice) && 10 * others.choice->CLP < kUnlikely);
  });
}

}  // namespace

void rate_clear_codes(const SC_WORD& readings) {
  for (WORD_CHOICE* code : readings) {
    if (!code || !is_code(*code)) continue;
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
