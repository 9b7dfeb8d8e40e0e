#pragma once
// The size of small capitals is that of the capitals around them: their words get a font that knows both.
#include <vector>

namespace tevk {

class POLY_REGN;

/// Factor within which two letter heights are one.
constexpr double kSameLetterHeight = 1.1;

/// A word that stands among small capitals.
struct CapitalsWord {
  int index = 0;           // in the region's chosen words
  float font_size = 0;     // 0 without a font
  float small_height = 0;  // means over its letters of either size, 0 for none
  float full_height = 0;
};

/// `words` are in order.
void assign_small_caps_fonts(const POLY_REGN& region, const std::vector<CapitalsWord>& words);
/// Of numbers beside small capitals.
void fix_digit_word_fonts(const POLY_REGN& region, const std::vector<CapitalsWord>& words);

}  // namespace tevk
