#pragma once
// Whether a word is printed as dark as a font: by the ink of each character, and by the width of its strokes.
//
// `weight_offset` is that of the word's place on the page: the ink that print there lacks for each pixel of outline.
#include "engine/model/fonts/font_record.h"
#include "engine/recog/fonts/font_word.h"

namespace tevk {

/// Letters by what their ink says, weighed by how well their character is known in the font.
struct InkVotes {
  int agree = 0;
  int disagree = 0;
  int neutral = 0;
  int unknown = 0;          // characters that the font doesn't have
  float weight_offset = 0;  // that would make the letters that agree fit best
};
InkVotes word_class_weight_votes(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset);

/// Above 0 when the word is as dark as the font.
int word_font_match(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset);
/// 2 or more: the word doesn't belong to the font.
int word_font_mismatch(const FONT_WORD& word, const FONT_RECORD& font, float weight_offset);

}  // namespace tevk
