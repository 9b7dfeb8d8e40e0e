/*
 * Judges letters by their form and words by their letters. The height tests sort letters into tall
 * and small ones for the font measurements. The word functions find a word's ends from its marks,
 * then weigh the slants in it or compare its capitals. Only small_caps_word_test() changes the
 * galley: it sets or clears a mark on the word's first capital.
 */
#include "engine/fcon/groups/letter_predicates.h"

#include <algorithm>

#include "engine/fcon/groups/character_forms.h"
#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

/// It goes below the line, and has no height of its own.
bool is_slanted_f(const FCON_LETTER& letter) { return letter.code == 'f' && letter.slant > 3; }

}  // namespace

// An italic 'f' is refused even without a measured slant, which the broad test doesn't do.
bool tall_letter_test(const FCON_LETTER& letter) {
  if (letter.punctuation || is_slanted_f(letter) || (letter.code == 'f' && letter.face_form == FaceForm::italic))
    return false;
  return character_form(letter.code).has_any(Flags(CharacterForm::capital_height) | CharacterForm::ascender);
}

bool tall_letter_broad_test(const FCON_LETTER& letter) {
  if (letter.punctuation || is_slanted_f(letter)) return false;
  const Flags<CharacterForm> form = character_form(letter.code);
  // A bare stroke is refused here whatever its height.
  return !form.has(CharacterForm::bare_stroke) &&
         form.has_any(Flags(CharacterForm::capital_height) | CharacterForm::ascender | CharacterForm::above_x_height);
}

bool x_height_letter_test(const FCON_LETTER& letter) {
  return !letter.punctuation && character_form(letter.code).has(CharacterForm::x_height);
}

// An 'l' that is a word by itself is compared with the capitals of the letters on both sides,
// which must share a group. At either end of the batch a side is missing, so it fails.
bool tall_letter_test(const FCON_STATE& state, int letter) {
  constexpr int kTolerance = 3;  // pixels
  const GALLEY& galley = state.galley;
  const FCON_LETTER& here = galley.letters[letter];
  if (tall_letter_test(here)) return true;
  const bool is_alone = here.status.has(LetterStatus::word_start) && here.status.has(LetterStatus::word_end);
  if (here.code != 'l' || !is_alone || letter == 0 || letter + 1 >= galley.batch_size) return false;
  const int group = galley.letters[letter - 1].group;
  return group > 0 && group == galley.letters[letter + 1].group &&
         is_near(here.height, state.groups[group].cap_height, kTolerance);
}

int word_start_of(const GALLEY& galley, int letter) {
  // Stops behind a line end too, if the word's start isn't marked.
  while (letter > 0 && !galley.letters[letter].status.has(LetterStatus::word_start) &&
         !galley.letters[letter - 1].is_line_end())
    --letter;
  return letter;
}

int word_end_of(const GALLEY& galley, int letter) {
  while (letter + 1 < galley.batch_size && !galley.letters[letter].status.has(LetterStatus::word_end)) ++letter;
  return letter;
}

// Upright needs three upright letters and none slanted. Slanted needs at least two and a majority:
// two against one gives the strength, two against two gives 0. A slant of 3 counts for neither
// side.
int word_slant_verdict(const GALLEY& galley, int letter) {
  int upright = 0;
  int slanted = 0;
  int strength = 0;
  const int end = word_end_of(galley, letter);
  for (; letter <= end; ++letter) {
    const auto& [slant, form] = std::pair(galley.letters[letter].slant, galley.letters[letter].face_form);
    if (slant == 0 && form == FaceForm::italic) {
      ++slanted;
      // An italic form without a slant stands in as 5 unless a real slant came first; later ones
      // can only raise it.
      if (strength < 2) strength = 5;
    } else if (slant > 3) {
      ++slanted;
      strength = std::max<int>(strength, slant);
    } else if (slant == 1 || slant == 2) {
      ++upright;
    }
  }
  if (upright >= 3 && slanted == 0) return kUpright;
  return slanted < 2 || slanted <= upright ? 0 : strength;
}

// Being lower in height isn't enough: the top must also lie further down than that of the first.
bool is_small_beside(const FCON_LETTER& capital, const FCON_LETTER& first) {
  return capital.top > first.top + frac(first.height, 13) && capital.height < frac(first.height, 115);
}

SmallCapitals small_caps_word_test(GALLEY& galley, int letter) {
  const int start = word_start_of(galley, letter);
  // Five characters at most decide.
  const int end = std::min(word_end_of(galley, start), start + 4);
  FCON_LETTER* reference = nullptr;
  SmallCapitals result = SmallCapitals::no;
  for (int i = start; i <= end; ++i) {
    FCON_LETTER& here = galley.letters[i];
    // A small letter settles it, even after small capitals were found.
    if (is_lowercase(here)) {
      result = SmallCapitals::has_lowercase;
      break;
    }
    if (!is_capital(here)) continue;
    // The first capital is the measure for the others; alone it leaves the result at no.
    if (!reference) {
      reference = &here;
    } else if (is_small_beside(here, *reference)) {
      result = SmallCapitals::yes;
    } else {
      // One more capital of full size overturns a yes.
      result = SmallCapitals::no;
      break;
    }
  }
  // Also clears a mark left by an earlier call.
  if (reference) reference->status.set(LetterStatus::first_capital, result == SmallCapitals::yes);
  return result;
}

}  // namespace tevk
