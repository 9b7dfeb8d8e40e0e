/*
 * Sets the slant of whole words. word_upright_from_stems adds up the weights of letters that were
 * measured as upright and, when they suffice, hands the word to set_word_slant, which brings the
 * states and styles of its letters and the word's flags into line.
 */
#include "engine/fcon/word_slant.h"

#include <string_view>

namespace tevk {
namespace {

/// How much a letter's stems tell, 3 at most; 0 for letters without any.
int stem_weight(uint16_t code) {
  constexpr std::string_view kByWeight[] = {"", "569agimnru", "04BDEFGHJKLMNPTU[]bdhjkpqt", "1Il"};
  for (int weight = 1; weight <= 3; ++weight) {
    // The range is tested before the cast, or a code such as 0x131 would be cut down to '1'.
    if (code < 128 && kByWeight[weight].find(static_cast<char>(code)) != std::string_view::npos) return weight;
  }
  return 0;
}

}  // namespace

void set_word_slant(GALLEY& galley, int index, SlantState slant) {
  constexpr Flags<SlantState> kDecisions = Flags(SlantState::undecided) | SlantState::slanted | SlantState::upright;
  FCON_WORD& word = galley.words[index];
  for (FCON_LETTER& letter : galley.letters_of(word)) {
    // Only the decision is replaced; `measured` stays.
    letter.slant_state.clear(kDecisions);
    letter.slant_state.set(slant);
    // An undecided word keeps the styles and flags it had.
    if (slant == SlantState::undecided) continue;
    letter.style.set(LetterStyle::Italic, slant == SlantState::slanted);
    letter.line_style.set(LetterStyle::Italic, slant == SlantState::slanted);
  }
  if (slant == SlantState::undecided) return;
  word.flags.set(WordMark::slanted, slant == SlantState::slanted);
  if (slant == SlantState::upright) word.flags.set(WordMark::set_upright);
}

void word_upright_from_stems(GALLEY& galley, int word) {
  int letters = 0;
  int upright = 0;
  for (const FCON_LETTER& letter : galley.letters_of(galley.words[word])) {
    const int weight = stem_weight(letter.code);
    if (weight == 0 || !letter.slant_state.has(SlantState::measured)) continue;
    ++letters;
    if (letter.slant_state.has(SlantState::upright) && !letter.slant_state.has(SlantState::slanted)) upright += weight;
  }
  // A lone telling letter is enough; otherwise the weights must reach 3. An upright h and i give 2
  // + 1 and pass, n and u give 2 and don't. A letter marked both upright and slanted adds to the
  // count but not to the weight.
  if (upright >= (letters == 1 ? 1 : 3)) set_word_slant(galley, word, SlantState::upright);
}

}  // namespace tevk
