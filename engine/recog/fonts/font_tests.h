#pragma once
// Whether a word belongs to a font.
#include "engine/model/fonts/font_record.h"
#include "engine/recog/fonts/word_metrics.h"

namespace tevk {

// Signs against a font.
bool font_height_conflict(const FONT_WORD& word, const FONT_RECORD& font, const WordMetrics& metrics);
bool font_pitch_conflict(const FONT_WORD& word, const FONT_RECORD& font);
bool font_style_vote_conflict(const FONT_WORD& word, const FONT_RECORD& font);

/// Which letters a word or a font has: 1 with serifs, -1 without, 0 for mixed ones and for letters that tell neither.
int serif_style(const FONT_WORD& word);
/// All letters have serifs, or none, as the font's do.
bool word_style_matches_font(const FONT_WORD& word, const FONT_RECORD& font);

/// A word that looks for a font.
struct FontQuery {
  const FONT_WORD& word;
  const WordMetrics& metrics;
  float weight_offset = 0;  // of the word's place on the page
};
/// The first of the fonts that suit the word best, with its place from 1 on; null for none.
struct ListedFont {
  FONT_RECORD* font = nullptr;
  int number = 0;
};
ListedFont find_list_font_for_word(const FontQuery& query, const DLIST<FONT_RECORD>& fonts);
/// The page font that suits the word best and scores above the threshold; null for none. `slant_hint` is the slant of
/// the words around: 1, -1 or 0 for unknown.
FONT_RECORD* find_page_font_for_word(const FontQuery& query, int threshold, int slant_hint = 0);

}  // namespace tevk
