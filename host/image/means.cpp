/*
 * Blurs a grey image by taking means of 8 by 8 squares twice. SquareMeans keeps a sum for each
 * column and moves it down a row at a time, so the cost doesn't grow with the square. MeansAround
 * feeds the rows of the first pass into the second through a ring of nine rows.
 */
#include "host/image/means.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr int kSide = SquareMeans::kSide;
static_assert(256 * kSide * kSide <= UINT16_MAX);

}  // namespace

SquareMeans::SquareMeans(int width, int height, int before, int first_row)
    : width_(width),
      height_(height),
      before_(before),
      first_row_(first_row),
      y_(first_row),
      sums_(width + kSide - 1),
      room_(sums_.size()) {}

void SquareMeans::add_row(const uint8_t* pixels) {
  for (int x = 0; x < width_; ++x) sums_[before_ + x] += pixels[x];
}

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
void SquareMeans::move_on(const uint8_t* next, const uint8_t* last, uint8_t* to) {
  const int width = width_;
  uint16_t *const sums = sums_.data(), *const own = sums + before_, *const room = room_.data();
  // The difference may be negative; unsigned sums wrap and still come out right.
  for (int x = 0; x < width; ++x) own[x] += next[x] - last[x];
  std::fill_n(sums, before_, own[0]);
  std::fill_n(own + width, kSide - 1 - before_, own[width - 1]);
  static_assert(kSide == 8);
  for (int x = 0; x < width + 6; ++x) room[x] = sums[x] + sums[x + 1];
  // Works in place because x rises: room[x + 2] still holds a sum of two when it is added.
  for (int x = 0; x < width + 4; ++x) room[x] += room[x + 2];
  for (int x = 0; x < width; ++x) {
    to[x] = static_cast<uint16_t>(room[x] + room[x + 4] + kSide * kSide / 2) / (kSide * kSide);
  }
}

MeansAround::MeansAround(const CImage& grey, int first_row)
    : grey_(grey),
      y_(first_row),
      first_done_(std::max(first_row - kSide / 2, 0)),
      first_(grey.x_size(), grey.y_size(), kSide / 2, first_done_),
      second_(grey.x_size(), grey.y_size(), kSide / 2 - 1, first_row),
      first_rows_((kSide + 1) * grey.x_size()),
      row_(grey.x_size()) {}

const uint8_t* MeansAround::next_row() {
  // The second pass reaches 4 rows down and, with the row it drops, 4 up. Starting at row 10, the
  // first call makes rows 6 to 14, which just fill the ring.
  const int needed = std::min(++y_ + kSide / 2, grey_.y_size());
  for (; first_done_ < needed; ++first_done_) {
    first_.next_row([this](int y) { return grey_.row(y); }, row_of_first(first_done_));
  }
  second_.next_row([this](int y) { return row_of_first(y); }, row_.data());
  return row_.data();
}

}  // namespace tevk
