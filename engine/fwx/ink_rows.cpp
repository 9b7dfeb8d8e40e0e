/*
 * Fills a cell's rows of bits from a bitmap with a byte to a pixel or from a 1-bit image, and
 * turns them back into runs or a bitmap. Both ways in gather several pixels into a word with the
 * leftmost lowest, and hand it to add. The way out follows the edges of the ink.
 */
#include "engine/fwx/ink_rows.h"

#include <algorithm>
#include <cstring>
#include <numeric>

#include "host/image/image.h"

namespace tevk {
namespace {

static_assert(std::endian::native == std::endian::little, "pixels are read many at once");
constexpr int kAtOnce = 8;

/// Eight pixels in eight bits, the first one lowest.
uint64_t pack(uint64_t pixels) { return pixels * 0x0102'0408'1020'4080 >> 56; }

/// Turns each byte over, bit by bit.
uint32_t bytes_reversed(uint32_t word) {
  // Swaps neighbouring bits, then pairs, then the halves of each byte: 0x80 becomes 0x40, 0x10 and
  // at last 0x01.
  word = (word >> 1 & 0x5555'5555) | (word & 0x5555'5555) << 1;
  word = (word >> 2 & 0x3333'3333) | (word & 0x3333'3333) << 2;
  return (word >> 4 & 0x0F0F'0F0F) | (word & 0x0F0F'0F0F) << 4;
}

}  // namespace

// The white border takes two more columns and rows: a width of 62 still fits one word, 63 needs
// two.
FwxInkRows::FwxInkRows(int width, int height)
    : width_(width),
      height_(height),
      words_per_row_((width + 2 + 63) / 64),
      words_(static_cast<std::size_t>(height + 2) * words_per_row_ + 1) {}

FwxInkRows::FwxInkRows(const FWX_BITMAP& bitmap) : FwxInkRows(bitmap.width, bitmap.height) {
  const uint8_t* const end = bitmap.pixels.data() + bitmap.pixels.size();
  for (int y = 0; y < height_; ++y) {
    const uint8_t* pixels = bitmap.row(y);
    for (int x = 0; x < width_; x += kAtOnce) {
      const int rest = std::min(width_ - x, kAtOnce);
      uint64_t bytes = 0;
      // Eight bytes may reach into the next row, which the mask below cuts off, but not past the
      // buffer's end.
      std::memcpy(&bytes, pixels + x, end - pixels - x >= kAtOnce ? kAtOnce : rest);
      add(x, y, pack(bytes) & ((1 << rest) - 1));
    }
  }
}

FwxInkRows::FwxInkRows(const PIXELS& image, int width, int height) : FwxInkRows(width, height) {
  const int columns = std::min(width, image.x_size());
  const int rows = std::min(height, image.y_size());
  for (int x = 0; x < columns; x += 32) {
    // A shift by 32 would be undefined, so a full word has its own case; with 40 columns the
    // second word keeps 8 bits.
    const uint32_t wanted = columns - x < 32 ? (1U << (columns - x)) - 1 : ~0U;
    const uint8_t* pixels = image.image_data(x, 0);
    for (int y = 0; y < rows; ++y, pixels += image.bytes_per_line()) {
      uint32_t word;  // rows are padded to whole ones
      std::memcpy(&word, pixels, sizeof word);
      add(x, y, bytes_reversed(word) & wanted);
    }
  }
}

int FwxInkRows::ink_in_rows(int first, int end) const {
  return std::transform_reduce(row(first), row(end), 0, std::plus(), [](uint64_t word) { return std::popcount(word); });
}

bool FwxInkRows::is_white() const {
  return std::ranges::all_of(words_, [](uint64_t word) { return word == 0; });
}

FWX_BITMAP FwxInkRows::bitmap() const {
  FWX_BITMAP bitmap(width_, height_);
  for (const FWX_RUN& run : runs()) std::fill_n(bitmap.row(run.row) + run.first, run.length(), 1);
  return bitmap;
}

std::vector<FWX_RUN> FwxInkRows::runs() const {
  std::vector<FWX_RUN> runs;
  for (int y = 0; y < height_; ++y) {
    bool is_open = false;
    // The white border makes edges come in pairs: ink in columns 3 to 5 gives 3, which opens a
    // run, and 6, which closes it at 5.
    for_edges(y, [&](int x) {
      if (is_open) {
        runs.back().last = x - 1;
      } else {
        runs.push_back({y, x, x});
      }
      is_open = !is_open;
    });
  }
  return runs;
}

}  // namespace tevk
