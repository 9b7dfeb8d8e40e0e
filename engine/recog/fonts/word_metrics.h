#pragma once
// The heights of a word's letters, told by where its characters begin and end.
#include "engine/model/fonts/font_statistics.h"
#include "engine/recog/fonts/font_word.h"

namespace tevk {

/// Over the base line, and the depth below it, in pixels.
struct LetterHeights {
  int x_height = 0;
  int cap_height = 0;
  int depth = 0;
};

/// How well a word's letters fit heights.
struct HeightsFit {
  int misfit = 0;            // 0 when every letter fits
  bool x_confirmed = false;  // by letters that show the height
  bool cap_confirmed = false;
  bool depth_confirmed = false;
  int height_vote = 0;  // letters that are too high less those that are too low
};
/// Each letter stands on its own base row, unless one is given for all.
constexpr int kOwnBaseRows = 0x7FFFFFFF;
HeightsFit score_word_metrics(const FONT_WORD& word, const LetterHeights& heights, int base = kOwnBaseRows);

/// The heights that suit the word best. An estimated one is confirmed by no letter.
struct WordMetrics {
  LetterHeights heights;
  bool x_height_estimated = false;
  bool cap_height_estimated = false;
  bool depth_estimated = false;
  int misfit = 0;  // as `HeightsFit` tells it

  bool is_estimated() const { return x_height_estimated && cap_height_estimated; }
};
WordMetrics fit_word_metrics(const FONT_WORD& word);

/// Gives letters like 'o' and 'O' the case that fits the heights.
void fix_letter_case_by_metrics(FONT_WORD& word, const LetterHeights& heights);

/// How far the heights of one font may lie apart.
struct HeightTolerance {
  int x_height = 0;
  int cap_height = 0;
};
HeightTolerance height_tolerance(const FontSizes& font, const LetterHeights& word);

}  // namespace tevk
