#include "engine/tables/filled_gap.h"

#include <algorithm>
#include <vector>

namespace tevk {

bool is_filled_gap(const CImage& ink, const LETTER& before, const LETTER& behind, int letter_height, int wide_gap) {
  constexpr int kWidest = 5;  // letter heights
  if (ink.bits_per_pixel() != 1 || behind.left - before.right() > kWidest * letter_height) return false;
  // Between the baseline and the tops of small letters: leaders and rules fill less of it.
  const int baseline = (before.baseline + behind.baseline) / 2;
  const int top = std::max(baseline - 7 * letter_height / 10, 0);
  const int bottom = std::min(baseline - letter_height / 10, ink.y_size());
  const int right = std::min<int>(behind.left, ink.x_size());
  const int least_white = letter_height / 8;  // beside the word; a dark ground leaves none

  std::vector<bool> are_rows_inked(std::max(bottom - top, 0));
  int inked_columns = 0, last = before.right();
  for (int x = last; x < right; ++x) {
    bool is_inked = false;
    for (int y = top; y < bottom; ++y) {
      if ((ink.row(y)[x / 8] >> (7 - x % 8) & 1) != 0) is_inked = are_rows_inked[y - top] = true;
    }
    if (!is_inked) continue;
    if (x - last > wide_gap || (inked_columns == 0 && x - last < least_white)) return false;
    last = x;
    ++inked_columns;
  }
  const bool has_white_behind = right - last <= wide_gap && right - last >= least_white;
  return has_white_behind && 3 * inked_columns >= letter_height &&
         std::ranges::count(are_rows_inked, false) <= letter_height / 8;
}

}  // namespace tevk
