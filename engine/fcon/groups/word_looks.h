#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// What a word shows of its font, by itself or with all words of its line.
struct WORD_LOOK {
  FaceForm face = FaceForm::none;  // serif or sans serif
  int x_height = 0;                // of the line, in 64ths of a pixel; 0 where hardly any letters show it
};
/// For each letter of the batch the look of its word.
std::vector<WORD_LOOK> looks_of_words(const GALLEY& galley);

/// Unless both show otherwise.
bool may_share_font(const WORD_LOOK& a, const WORD_LOOK& b);

}  // namespace tevk
