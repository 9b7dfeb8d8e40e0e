#pragma once
#include <vector>

#include "engine/fcon/bold/bold.h"
#include "host/base/histogram.h"

namespace tevk {

/// How many words of a font have which density and stroke width.
struct FontWords {
  int candidates = 0;  // bold ones that may be wrong
  int others = 0;
  HISTOGRAM regular_densities{1, 100};
  HISTOGRAM regular_strokes{1, 63};
  HISTOGRAM bold_strokes{1, 63};
};

/// Whether it consists mostly of digits. These have strokes of other widths than letters, and no two digits the same.
bool is_number(const GALLEY& galley, const FCON_WORD& word);

/// The words of each font, its numbers apart. Fonts of one size and face count as one, as the regular and the bold one
/// of a text do.
class WordsByFont {
 public:
  WordsByFont(const FCON_STATE& state, const BOLD_LENGTHS& px);

  /// The largest of the fonts that count as one; 0 for none.
  int largest(int group) const { return group > 0 && group < static_cast<int>(largest_.size()) ? largest_[group] : 0; }
  FontWords& of(const FCON_WORD& word) { return words_[2 * largest(word.group) + is_number(galley_, word)]; }
  const FontWords& of(const FCON_WORD& word) const {
    return words_[2 * largest(word.group) + is_number(galley_, word)];
  }

 private:
  const GALLEY& galley_;
  std::vector<int> largest_;
  std::vector<FontWords> words_;  // of each font, then its numbers
};

}  // namespace tevk
