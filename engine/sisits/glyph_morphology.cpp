/*
 * Smooths, thins and thickens packed black and white bitmaps with word and byte operations, so
 * that many pixels are decided at once. Pixels outside the glyph count as white. Source rows are
 * buffered or read before they are overwritten, which lets both arguments be the same glyph, and
 * glyph_trim then fits the size to the ink that is left.
 */
#include <algorithm>
#include <array>
#include <tuple>
#include <utility>

#include "engine/sisits/glyph_transforms.h"

namespace tevk {
namespace {

uint64_t most(uint64_t a, uint64_t b, uint64_t c) { return (a & b) | (a & c) | (b & c); }

/// How many of three pixels are black, for each pixel of a word, as two binary digits.
struct ThreePixels {
  uint64_t ones = 0;
  uint64_t twos = 0;
};
ThreePixels sum_of(uint64_t a, uint64_t b, uint64_t c) { return {a ^ b ^ c, most(a, b, c)}; }

}  // namespace

int glyph_smooth(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  std::array<ThreePixels, kMaxGlyphRows + 2> rows{};  // with a white one above and below
  for (int row = 0; row < from.height; ++row) {
    const uint64_t pixels = from.row_pixels(row);
    rows[row + 1] = sum_of(pixels << 1, pixels, pixels >> 1);
  }
  if (&to != &from) to = from;
  for (int row = 0; row < from.height; ++row) {
    const auto& [above, here, below] = std::tie(rows[row], rows[row + 1], rows[row + 2]);
    // Adds the counts of three rows digit by digit: `ones.ones` weighs 1, `ones.twos` and
    // `twos.ones` weigh 2, `twos.twos` and `carry` weigh 4. A black pixel with three black
    // neighbours makes 4 and stays; a white one needs five.
    const ThreePixels ones = sum_of(above.ones, here.ones, below.ones);
    const ThreePixels twos = sum_of(above.twos, here.twos, below.twos);
    const uint64_t carry = twos.ones & ones.twos;
    const uint64_t eight = twos.twos & carry;
    const uint64_t four = twos.twos ^ carry;
    // Of four black ones among nine the pixel itself decides.
    const uint64_t more = ones.ones | (twos.ones ^ ones.twos) | to.row_pixels(row);
    to.set_row_pixels(row, eight | (four & more));
  }
  return glyph_trim(to, to);
}

int glyph_erode(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  if (from.height < 3) {
    to.height = to.width = to.stride = 0;
    return 0;
  }
  uint64_t above = from.row_pixels(0);
  uint64_t here = from.row_pixels(1);
  const int height = from.height - 2;
  if (&to != &from) to = from;
  for (int row = 0; row < height; ++row) {
    // Result row `row` comes from source row `row + 1`, so this row isn't overwritten yet; the two
    // before it are kept in `above` and `here`.
    const uint64_t below = to.row_pixels(row + 2);
    to.set_row_pixels(row, here & (here >> 1) & (here << 1) & above & below);
    above = std::exchange(here, below);
  }
  to.height = height;
  return glyph_trim(to, to);
}

int glyph_dilate(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  // A byte is added on each side and a row above and below.
  const int height = from.height + 2;
  const int stride = from.stride + 2;
  constexpr int kMostBytes = kMaxGlyphRows / 8 + 2;
  std::array<std::array<uint8_t, kMostBytes>, kMaxGlyphRows + 4> rows{};  // two more white ones above and below
  for (int row = 0; row < from.height; ++row) {
    const uint8_t* pixels = &from.bits[row * from.stride];
    const auto at = [&](int byte) { return byte >= 0 && byte < from.stride ? pixels[byte] : 0; };
    for (int byte = 0; byte < stride; ++byte) {
      // Result byte `byte` lies over source byte `byte - 1`; both its neighbours are needed for
      // the pixels that spread across a byte's edge.
      const int wide = at(byte - 2) << 16 | at(byte - 1) << 8 | at(byte);
      rows[row + 2][byte] = static_cast<uint8_t>((wide | wide << 1 | wide >> 1) >> 8);
    }
  }
  if (&to != &from) to = from;
  to.height = height;
  to.stride = stride;
  to.width = 8 * stride;
  for (int row = 0; row < height; ++row)
    for (int byte = 0; byte < stride; ++byte)
      to.bits[row * stride + byte] = rows[row][byte] | rows[row + 1][byte] | rows[row + 2][byte];
  const int top = from.top;
  const int left = from.left;
  glyph_trim(to, to);
  // Checked after trimming, because the added bytes are mostly white: 64 full columns become 80,
  // then 66, and are halved to 33.
  if (to.height > kMaxGlyphRows || to.width > kMaxGlyphRows) glyph_shrink_to_64(to, to);
  to.top = top;
  to.left = left;
  return to.height;
}

}  // namespace tevk
