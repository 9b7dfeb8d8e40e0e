/*
 * Searches 1-bit rows 32 pixels at a time for where ink begins and ends. find_pixel does the
 * scanning; GetRuns calls it by turns for ink and for paper, and VertRuns does the same on a
 * turned copy, so that columns are read as rows. Its runs are shifted back to rows of the whole
 * image.
 */
#include "host/image/shapes/runs.h"

#include <algorithm>
#include <bit>

#include "host/image/bit_rows.h"
#include "host/image/rotate.h"
#include "host/image/scale.h"

namespace tevk {

int find_pixel(const uint8_t* row, int from, int to, bool ink) {
  if (from >= to) return to;
  const uint32_t flip = ink ? 0 : ~0u;
  int place = from / 32;
  // The leftmost pixel is the highest bit: for from = 35 the mask clears the top 3 bits of word 1.
  uint32_t word = (row_word(row, place) ^ flip) & (~0u >> (from % 32));
  while (word == 0) {
    if (++place * 32 >= to) return to;
    word = row_word(row, place) ^ flip;
  }
  // The word may reach beyond the range: with to = 40, a hit at 45 gives 40.
  return std::min(place * 32 + std::countl_zero(word), to);
}

int GetRuns(const uint8_t* row, int left, int right, std::span<PixelRun> runs) {
  int count = 0;
  for (int x = left; count < std::ssize(runs); ++count) {
    const int start = find_pixel(row, x, right, true);
    if (start >= right) break;
    x = find_pixel(row, start, right, false);
    runs[count] = {start, x};
  }
  return count;
}

int GetRuns(const PIXELS& image, int y, int left, int right, std::span<PixelRun> runs) {
  if (y < 0 || y >= image.y_size()) return 0;
  return GetRuns(image.image_data(0, y), std::max(left, 0), std::min(right, image.x_size()), runs);
}

VertRuns::VertRuns(const CImage& image, const tagRECT& area) {
  const tagRECT part = image.clip(area);
  left_ = part.left;
  if (part.is_empty()) return;
  // A quarter turn to the left makes the first column the last row.
  const CImage turned = rotated(GetImageArea(image, part), 3);
  for (int x = 0; x < part.width(); ++x) {
    first_.push_back(runs_.size());
    const uint8_t* row = turned.row(part.width() - 1 - x);
    int start = 0;
    for (int y = 0; (start = find_pixel(row, y, part.height(), true)) < part.height();) {
      y = find_pixel(row, start, part.height(), false);
      runs_.push_back({part.top + start, part.top + y});
    }
  }
  first_.push_back(runs_.size());
}

std::span<const PixelRun> VertRuns::column(int x) const {
  const int i = x - left_;
  // The last entry is only an end, not a column. For an empty area there are no entries, so any x
  // gives no runs.
  if (i < 0 || i + 1 >= std::ssize(first_)) return {};
  return std::span(runs_).subspan(first_[i], first_[i + 1] - first_[i]);
}

bool IsImgEmpty(const CImage& ink) {
  return std::ranges::all_of(ink.data(), [](uint8_t byte) { return byte == 0; });
}

int64_t count_ink(const CImage& ink) {
  // Whole words are counted, so set bits that pad a row would count as ink.
  const int words = static_cast<int>(ink.data().size() / sizeof(uint32_t));
  int64_t count = 0;
  for (int i = 0; i < words; ++i) count += std::popcount(row_word(ink.data().data(), i));
  return count;
}

}  // namespace tevk
