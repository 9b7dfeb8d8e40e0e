/*
 * Turns, cuts, scales and shears glyph bitmaps and measures their ink. The functions share one
 * layout: rows of `stride` bytes with white padding behind `width`, which has to stay white
 * because trimming and the word operations read whole bytes. Cropping carries the place in the
 * record along, halving and doubling change `scale`, and shearing falls back on halving when the
 * result would be too wide. Where source and target may be the same glyph, old sizes are saved and
 * rows are copied or read ahead of the writing.
 */
#include "engine/sisits/glyph_transforms.h"

#include <algorithm>
#include <array>
#include <bit>

namespace tevk {
namespace {

/// The left pixel of each pair of a byte, as four bits.
constexpr auto kHalves = [] {
  // Bits 7, 5, 3 and 1 move to bits 3 to 0, so 0xA0 gives 0xC.
  std::array<uint8_t, 256> halves{};
  for (int byte = 0; byte < 256; ++byte)
    halves[byte] = static_cast<uint8_t>((byte >> 4 & 8) | (byte >> 3 & 4) | (byte >> 2 & 2) | (byte >> 1 & 1));
  return halves;
}();

/// 256 times the tangent of 0 to 44 degrees.
constexpr std::array<uint8_t, 45> kTangents{0,   4,   9,   13,  18,  22,  27,  31,  36,  41,  45,  50,  54,  59,  64,
                                            69,  73,  78,  83,  88,  93,  98,  103, 109, 114, 119, 125, 130, 136, 142,
                                            148, 154, 160, 166, 173, 179, 186, 193, 200, 207, 215, 223, 231, 239, 247};

/// How far a row moves to the right when the glyph is sheared by 0 to 89 degrees.
int row_offset(int row, int angle) {
  // Rounds to the nearest pixel: row 10 at 30 degrees gives (10 * 148 + 128) >> 8 = 6.
  if (angle < 45) return (row * kTangents[angle] + 128) >> 8;
  if (angle == 45) return row;
  // The table ends at 44 degrees, so steeper angles divide by the tangent of the rest: row 10 at
  // 60 degrees gives (5120 + 148) / 296 = 17. At 90 degrees this would divide by zero, so callers
  // must stop at 89.
  const int cotangent = kTangents[90 - angle];
  return (2 * 256 * row + cotangent) / (2 * cotangent);
}

void set_size(SISITS_GLYPH& glyph, int height, int width) {
  glyph.height = height;
  glyph.width = width;
  glyph.stride = (width + 7) / 8;
}

// Size and bits are left alone, so callers that work in place can still read the old ones.
void copy_header(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  to.top = from.top;
  to.left = from.left;
  to.scale = from.scale;
  to.pass_flags = from.pass_flags;
}

/// Swaps rows and columns of 8 x 8 pixels, a byte each row.
uint64_t transpose_block(uint64_t block) {
  // Three rounds of exchanges across the diagonal: single pixels within 2 x 2, then pairs within 4
  // x 4, then 4 x 4 quarters. The first row is the highest byte.
  uint64_t swap = (block ^ (block >> 7)) & 0x00AA00AA00AA00AA;
  block ^= swap ^ (swap << 7);
  swap = (block ^ (block >> 14)) & 0x0000CCCC0000CCCC;
  block ^= swap ^ (swap << 14);
  swap = (block ^ (block >> 28)) & 0x00000000F0F0F0F0;
  return block ^ swap ^ (swap << 28);
}

/// The transposed bytes are given to `put` with their row and byte.
template <class Put>
void transpose_bytes(const SISITS_GLYPH& from, Put put) {
  for (int row = 0; row < from.height; row += 8) {
    const int rows = std::min(8, from.height - row);
    for (int byte = 0; byte < from.stride; ++byte) {
      uint64_t block = 0;
      // Rows missing below the last full eight stay white in the block.
      for (int i = 0; i < rows; ++i) block |= uint64_t{from.bits[(row + i) * from.stride + byte]} << (56 - 8 * i);
      block = transpose_block(block);
      // Padding columns aren't passed on, as they would become rows past the height of the
      // transposed glyph.
      const int cols = std::min(8, from.width - 8 * byte);
      for (int i = 0; i < cols; ++i) put(8 * byte + i, row / 8, static_cast<uint8_t>(block >> (56 - 8 * i)));
    }
  }
}

/// Halves both sides once and cuts the white off.
void halve(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  const int height = (from.height + 1) / 2;
  const int stride = from.stride;
  std::array<uint8_t, kMostRowBytes> row{};
  copy_header(to, from);
  uint8_t* end = to.bits.data();
  for (int i = 0; i < height; ++i) {
    // Even rows are kept and odd ones dropped, so a line one pixel thick may vanish. The copy goes
    // through `row` because the halving works in place and `from` is constant; `end` never
    // overtakes the rows still to be read.
    std::copy_n(&from.bits[2 * i * stride], stride, row.data());
    end = std::copy_n(row.data(), glyph_halve_width(row.data(), stride, 1), end);
  }
  // Set after the loop, since `to` may be `from` and its old width is needed here.
  set_size(to, height, (from.width + 1) / 2);
  ++to.scale;
  glyph_trim(to, to);
}

/// The upper half of a word with a white pixel behind each of its own.
uint64_t spread_pixels(uint64_t pixels) {
  // Each pixel lands on the right one of its pair: the leftmost moves from bit 63 to bit 62.
  // Shifting the result by one puts it on the left.
  pixels >>= 32;
  pixels = (pixels | pixels << 16) & 0x0000FFFF0000FFFF;
  pixels = (pixels | pixels << 8) & 0x00FF00FF00FF00FF;
  pixels = (pixels | pixels << 4) & 0x0F0F0F0F0F0F0F0F;
  pixels = (pixels | pixels << 2) & 0x3333333333333333;
  return (pixels | pixels << 1) & 0x5555555555555555;
}

/// A quarter of each pixel: as its three neighbours there when they agree, otherwise as the pixel itself.
uint64_t quarter_pixels(uint64_t here, uint64_t beside, uint64_t next, uint64_t next_beside) {
  // A black pixel loses the quarter when the three neighbours are white, and a white one gains it
  // when they are black. A lone pixel therefore vanishes altogether.
  return (here & (beside | next | next_beside)) | (beside & next & next_beside);
}

}  // namespace

void glyph_transpose(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  set_size(to, from.width, from.height);
  to.top = from.left;
  to.left = from.top;
  to.scale = from.scale;
  to.pass_flags = from.pass_flags;
  transpose_bytes(from, [&](int row, int byte, uint8_t pixels) { to.bits[row * to.stride + byte] = pixels; });
}

void glyph_transpose_or(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  transpose_bytes(from, [&](int row, int byte, uint8_t pixels) {
    // The size of `to` stays as it is; rows and bytes that lie past it are dropped.
    if (row < to.height && byte < to.stride) to.bits[row * to.stride + byte] |= pixels;
  });
}

int glyph_trim(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  const int stride = from.stride;
  int first_row = -1;
  int last_row = -1;
  std::array<uint8_t, kMostRowBytes> ink{};  // of all rows
  for (int row = 0; row < from.height; ++row) {
    uint8_t any = 0;
    for (int byte = 0; byte < stride; ++byte) {
      const uint8_t pixels = from.bits[row * stride + byte];
      any |= pixels;
      ink[byte] |= pixels;
    }
    if (any == 0) continue;
    if (first_row < 0) first_row = row;
    last_row = row;
  }
  if (first_row < 0) {
    // Only the size is set here; place, scale and flags of `to` keep their values.
    set_size(to, 0, 0);
    return 0;
  }
  const auto has_ink = [](uint8_t pixels) { return pixels != 0; };
  // With the ink of the rows merged, the outermost bits give the columns: 0x30 in byte 0 has two
  // leading zeros, so the window begins at column 2.
  const int first = static_cast<int>(std::find_if(ink.begin(), ink.begin() + stride, has_ink) - ink.begin());
  int last = stride - 1;
  while (ink[last] == 0) --last;
  const GlyphWindow window{first_row, 8 * first + std::countl_zero(ink[first]), last_row,
                           8 * last + 7 - std::countr_zero(ink[last])};
  const bool is_tight =
      first_row == 0 && window.col0 == 0 && last_row == from.height - 1 && window.col1 == from.width - 1;
  // A tight glyph still has to be copied when the target is another record.
  if (!is_tight || &to != &from) glyph_crop(to, from, window);
  return to.height;
}

void glyph_crop(SISITS_GLYPH& to, const SISITS_GLYPH& from, const GlyphWindow& window) {
  // The window's last row and column belong to it; parts outside the glyph are cut off, and
  // nothing left gives an empty glyph.
  const int row0 = std::max(window.row0, 0);
  const int col0 = std::max(window.col0, 0);
  const int height = std::min(window.row1, from.height - 1) - row0 + 1;
  const int width = std::min(window.col1, from.width - 1) - col0 + 1;
  if (height <= 0 || width <= 0) {
    set_size(to, 0, 0);
    return;
  }
  // Saved before set_size, which would change it when `to` is `from`.
  const int from_stride = from.stride;
  copy_header(to, from);
  // The place is kept in units of the record, so a step of one pixel counts 1 << scale.
  to.top += row0 << from.scale;
  to.left += col0 << from.scale;
  set_size(to, height, width);
  const int first = col0 / 8;
  const int shift = col0 % 8;
  const int beyond = 8 * to.stride - width;
  for (int row = 0; row < height; ++row) {
    const uint8_t* source = &from.bits[(row0 + row) * from_stride];
    uint8_t* target = &to.bits[row * to.stride];
    for (int byte = 0; byte < to.stride; ++byte) {
      // Joins two bytes to fill one that begins at bit `shift`. Reading runs at or ahead of
      // writing, so cropping in place loses nothing.
      const int here = first + byte;
      const int next = here + 1 < from_stride ? source[here + 1] : 0;
      target[byte] = static_cast<uint8_t>((source[here] << 8 | next) << shift >> 8);
    }
    // Keeps the padding white: 13 columns take two bytes, `beyond` is 3 and the mask is 0xF8.
    target[to.stride - 1] &= static_cast<uint8_t>(0xFF << beyond);
  }
}

int glyph_double(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  std::array<uint64_t, kMaxGlyphRows / 2 + 2> rows{};  // with a white one above and below
  const int height = from.height;
  // The rows are copied first, as the doubled rows would overwrite source rows not yet read.
  for (int row = 0; row < height; ++row) rows[row + 1] = from.row_pixels(row);
  copy_header(to, from);
  --to.scale;
  set_size(to, 2 * height, 2 * from.width);
  for (int row = 0; row < 2 * height; ++row) {
    const uint64_t here = rows[row / 2 + 1];
    // The upper half of a pixel looks at the row above, the lower half at the row below.
    const uint64_t next = rows[row / 2 + (row % 2 == 0 ? 0 : 2)];
    const uint64_t left = quarter_pixels(here, here >> 1, next, next >> 1);
    const uint64_t right = quarter_pixels(here, here << 1, next, next << 1);
    to.set_row_pixels(row, spread_pixels(left) << 1 | spread_pixels(right));
  }
  return glyph_trim(to, to);
}

int glyph_shrink_to(SISITS_GLYPH& to, const SISITS_GLYPH& from, int most_rows, int most_cols) {
  halve(to, from);
  while (to.height > most_rows || to.width > most_cols) halve(to, to);
  return to.height;
}

int glyph_halve_width(uint8_t* row, int bytes, int times) {
  for (; times > 0; --times) {
    const int left = (bytes + 1) / 2;
    for (int i = 0; i < left; ++i) {
      // An odd last byte is paired with white.
      const uint8_t second = 2 * i + 1 < bytes ? kHalves[row[2 * i + 1]] : 0;
      row[i] = static_cast<uint8_t>(kHalves[row[2 * i]] << 4 | second);
    }
    // Clears just the first byte set free; later ones keep old pixels.
    if (left < bytes) row[left] = 0;
    bytes = left;
  }
  return bytes;
}

// Rows move right by their offset, or left for a negative angle. The extent of the moved ink is
// measured first, and the glyph is halved and measured again until it fits. At least 2 columns
// must be allowed: a single pixel can't get smaller and would be halved for ever.
int glyph_shear(SISITS_GLYPH& to, const SISITS_GLYPH& from, int angle, int most_cols) {
  const int steep = angle < 0 ? -angle : angle;
  if (steep > 89 || from.is_empty()) {
    set_size(to, 0, 0);
    return 0;
  }
  const auto offset = [&](int row) { return angle < 0 ? -row_offset(row, steep) : row_offset(row, steep); };

  // Holds the halved copy, so `from` stays unchanged while the loop looks for a size that fits.
  SISITS_GLYPH smaller;
  const SISITS_GLYPH* source = &from;
  for (;;) {
    int start = most_cols;
    int end = 0;
    for (int row = 0; row < source->height; ++row) {
      const uint64_t pixels = source->row_pixels(row);
      if (pixels == 0) continue;
      start = std::min(start, std::countl_zero(pixels) + offset(row));
      end = std::max(end, kMaxGlyphRows - std::countr_zero(pixels) + offset(row));
    }
    if (end - start >= most_cols) {
      glyph_shrink_to_64(smaller, *source);
      source = &smaller;
      continue;
    }
    // Halving may have dropped the last ink; then no row has moved `start` below `end`.
    if (end <= start) {
      set_size(to, 0, 0);
      return start;
    }
    std::array<uint64_t, kMaxGlyphRows> rows{};
    for (int row = 0; row < source->height; ++row) {
      const int shift = offset(row) - start;
      const uint64_t pixels = source->row_pixels(row);
      // White rows are skipped because their offset may exceed 63, which is no valid shift. Rows
      // with ink land in columns 0 to 63, so theirs is in range.
      if (pixels != 0) rows[row] = shift >= 0 ? pixels >> shift : pixels << -shift;
    }
    const int height = source->height;
    copy_header(to, *source);
    set_size(to, height, end - start);
    for (int row = 0; row < height; ++row) to.set_row_pixels(row, rows[row]);
    // In pixels of the possibly halved glyph; below 0 when ink moved past the left edge.
    return start;
  }
}

void glyph_ink_stats(SISITS_GLYPH& glyph) {
  std::array<int, kMaxGlyphRows> ink{};
  int all = 0;
  for (int row = 0; row < glyph.height; ++row) all += ink[row] = std::popcount(glyph.row_pixels(row));
  glyph.ink_percent = percent_of(all, glyph.width * glyph.height);
  int rows = 0;
  // Takes rows until their ink passes the rounded half: for rows of 4, 4 and 4 two are taken, as 8
  // passes 6. With no ink or a single pixel that never happens, and the height ends the loop.
  for (int sum = 0; rows < glyph.height && sum <= (all + 1) / 2; ++rows) sum += ink[rows];
  glyph.ink_half_row = 1 + rows;
}

}  // namespace tevk
