#pragma once
// What letters and the words that they stand in say about size, slant and case.
#include "engine/fcon/records.h"
#include "engine/model/codes/engine_codes.h"

namespace tevk {

inline bool is_capital(const FCON_LETTER& letter) { return engine_code_kind(letter.code) & kUpperCode; }
inline bool is_lowercase(const FCON_LETTER& letter) { return engine_code_kind(letter.code) & kLowerCode; }
inline bool is_digit(const FCON_LETTER& letter) { return engine_code_kind(letter.code) & kDigitCode; }
inline bool is_letter_or_digit(const FCON_LETTER& letter) {
  return engine_code_kind(letter.code) & (kDigitCode | kLowerCode | kUpperCode);
}

// Whether a letter's height is that of capitals, at least about that, or the x-height.
bool tall_letter_test(const FCON_LETTER& letter);
bool tall_letter_broad_test(const FCON_LETTER& letter);
bool x_height_letter_test(const FCON_LETTER& letter);
/// The first, also of a stroke that stands alone among letters of one group, as high as its capitals.
bool tall_letter_test(const FCON_STATE& state, int letter);

// The word around a letter; the end is its last letter.
int word_start_of(const GALLEY& galley, int letter);
int word_end_of(const GALLEY& galley, int letter);

/// Of the rest of the word: 0 unknown, 1 upright, above 3 slanted, as letters are.
int word_slant_verdict(const GALLEY& galley, int letter);
constexpr int kUpright = 1;

/// Whether a capital is a small one in a word that begins with the other.
bool is_small_beside(const FCON_LETTER& capital, const FCON_LETTER& first);

enum class SmallCapitals { no, yes, has_lowercase };
/// Marks the word's first capital when the others are small ones.
SmallCapitals small_caps_word_test(GALLEY& galley, int letter);

}  // namespace tevk
