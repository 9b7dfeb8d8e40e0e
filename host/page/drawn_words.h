#pragma once
// Words of a page whose file tells its letters.
#include <climits>
#include <span>
#include <vector>

#include "host/page/pdf_info.h"

namespace tevk {

/// Letters that were drawn together, and where they stand in their line. A line that runs up, down or on its head is
/// looked at as if it were turned upright.
struct DrawnWord {
  DrawnWord(std::span<const LETTER> of, int quarter_turns);

  std::span<const LETTER> letters;
  int turns;  // clockwise quarters
  int left = INT_MAX;
  int right = INT_MIN;
  int top = INT_MAX;  // of capitals
  int bottom = INT_MIN;
  int capital = -1;  // height of the largest one

  I2BOX ink() const;
  uint16_t tag() const { return letters.front().zone; }

 private:
  void add(const LETTER& letter);
  void widen(const LETTER& letter, int from, int to, int above, int below);
};

/// In the order of the letters, which must stay where they are.
std::vector<DrawnWord> words_of(const PdfPageInfo& pdf);

}  // namespace tevk
