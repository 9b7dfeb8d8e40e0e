#pragma once
// What stands at a place of a printed page.
#include <string>
#include <vector>

#include "tools/models/printing/printed_page.h"

namespace tevk {

/// How a character's image goes together with the letters on the page.
struct CoveredLetters {
  int count = 0;                         // letters that lie in it, at least for the most part
  const PlacedLetter* letter = nullptr;  // the only one
};

class PageTruth {
 public:
  explicit PageTruth(std::vector<PlacedLetter> letters) : letters_(std::move(letters)) {}

  const std::vector<PlacedLetter>& letters() const { return letters_; }
  CoveredLetters covered_by(const I2BOX& box) const;
  /// The letters with their middles in a box, without spaces.
  std::u16string text_in(const I2BOX& box) const;

 private:
  std::vector<PlacedLetter> letters_;
};

/// The number of a note. Its width tells nothing of figures on the line.
bool is_raised_figure(const PlacedLetter& letter);

/// Whether a reading is what was printed. Quotation marks of all shapes are one.
bool is_right_reading(std::u16string_view reading, std::u16string_view printed);

}  // namespace tevk
