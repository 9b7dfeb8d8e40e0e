/*
 * Writes a decision about slant to a word and its letters together, and draws the decision
 * "upright" from letters that were measured before. Letters with clear stems weigh more in it.
 */
#include "engine/fcon/bold/word_slant.h"

namespace tevk {
namespace {

/// How much a letter's stems tell, 3 at most; 0 for letters without any.
int stem_weight(uint16_t code) {
  if (is_one_of(code, "1Il")) return 3;
  if (is_one_of(code, "04BDEFGHJKLMNPTU[]bdhjkpqt")) return 2;
  return is_one_of(code, "569agimnru") ? 1 : 0;
}

}  // namespace

void set_word_slant(GALLEY& galley, int index, SlantState slant) {
  constexpr Flags<SlantState> kDecisions = Flags(SlantState::undecided) | SlantState::slanted | SlantState::upright;
  FCON_WORD& word = galley.words[index];
  for (FCON_LETTER& letter : galley.letters_of(word)) {
    // The three decisions exclude each other, so the old one goes first. Bits outside them stay.
    letter.slant_state.clear(kDecisions);
    letter.slant_state.set(slant);
    if (slant == SlantState::undecided) continue;
    letter.style.set(LetterStyle::Italic, slant == SlantState::slanted);
    letter.line_style.set(LetterStyle::Italic, slant == SlantState::slanted);
  }
  if (slant == SlantState::undecided) return;
  word.flags.set(WordMark::slanted, slant == SlantState::slanted);
  if (slant == SlantState::upright) word.flags.set(WordMark::set_regular);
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
  // One measured letter with a stem is enough alone, even an `a` of weight 1. Several need 3
  // together: upright `n` and `d` give 1 + 2, but two `n` give 2 and change nothing.
  if (upright >= (letters == 1 ? 1 : 3)) set_word_slant(galley, word, SlantState::upright);
}

}  // namespace tevk
