/*
 * Counts for each pixel between two sides how many rows have text there, and finds the gaps that
 * few rows cross. The constructor does the counting, then a gap can be narrowed to its clearest
 * part. Counts begin at the left side, while spans are given in places of the page.
 */
#include "engine/tables/white_gaps.h"

#include <algorithm>

namespace tevk {

RowCover::RowCover(std::span<const TextRow> rows, int left, int right, int least)
    : left_(left), counts_(std::max(0, right - left)) {
  for (const TextRow& row : rows) {
    bool is_inside = false;
    for (const TextSpan& span : row.spans) {
      const int from = std::max(span.left, left), to = std::min(span.right, right);
      if (to - from < least) continue;
      is_inside = true;
      for (int x = from; x < to; ++x) ++counts_[x - left];
    }
    // Rows without enough text between the sides don't count.
    rows_ += is_inside;
  }
}

std::vector<TextSpan> RowCover::gaps(int most_crossing, int least_width) const {
  std::vector<TextSpan> found;
  const int width = static_cast<int>(counts_.size());
  for (int x = 0; x < width; ++x) {
    const int from = x;
    while (x < width && counts_[x] <= most_crossing) ++x;
    // Stretches that touch either side are no gaps, as they lack text on both sides.
    if (from > 0 && x < width && x - from >= std::max(1, least_width)) found.push_back({left_ + from, left_ + x});
  }
  return found;
}

TextSpan RowCover::clearest_part(const TextSpan& gap) const {
  const auto first = counts_.begin() + (gap.left - left_), last = counts_.begin() + (gap.right - left_);
  // The gap must not be empty. Of equally long runs with the fewest crossings the first wins.
  const int fewest = *std::min_element(first, last);
  TextSpan best{gap.left, gap.left};
  for (auto from = std::find(first, last, fewest); from != last;) {
    const auto to = std::find_if(from, last, [fewest](int count) { return count != fewest; });
    const int left = static_cast<int>(from - counts_.begin()) + left_;
    if (to - from > best.width()) best = {left, left + static_cast<int>(to - from)};
    from = std::find(to, last, fewest);
  }
  return best;
}

}  // namespace tevk
