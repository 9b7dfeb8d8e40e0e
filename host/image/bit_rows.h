#pragma once
// Rows of 1-bit pixels, the leftmost pixel in the highest bit of the first byte.
#include <bit>
#include <cstdint>
#include <cstring>

namespace tevk {

static_assert(std::endian::native == std::endian::little, "words of a row are turned over below");

/// Pixels 32 i to 32 i + 31, the leftmost in the highest bit. Rows are padded to whole words.
inline uint32_t row_word(const uint8_t* row, int i) {
  uint32_t word;
  std::memcpy(&word, row + 4 * i, 4);
  return __builtin_bswap32(word);
}

inline void set_row_word(uint8_t* row, int i, uint32_t word) {
  word = __builtin_bswap32(word);
  std::memcpy(row + 4 * i, &word, 4);
}

/// 64 pixels from column x on, the leftmost in the highest bit; 0 from `end` on, which lies behind x in the row.
inline uint64_t row_pixels(const uint8_t* row, int x, int end) {
  const int first = x / 32;
  const int last = (end - 1) / 32;
  const auto word = [&](int i) { return i <= last ? uint64_t{row_word(row, i)} : 0; };
  uint64_t pixels = (word(first) << 32 | word(first + 1)) << (x % 32);
  if (x % 32 != 0) pixels |= word(first + 2) >> (32 - x % 32);
  return end - x >= 64 ? pixels : pixels & ~(~uint64_t{0} >> (end - x));
}

/// Hands over each byte that holds pixels of [from, to): `change(byte, mask of those pixels, x of its first pixel)`.
template <class Byte, class Change>
void for_bytes_of_row(Byte* row, int from, int to, Change change) {
  if (from >= to) return;
  const int first = from / 8;
  const int last = (to - 1) / 8;
  const unsigned head = 0xFFu >> (from % 8);
  const unsigned tail = 0xFFu << (7 - (to - 1) % 8) & 0xFF;
  if (first == last) return change(row[first], static_cast<uint8_t>(head & tail), first * 8);
  change(row[first], static_cast<uint8_t>(head), first * 8);
  for (int i = first + 1; i < last; ++i) change(row[i], static_cast<uint8_t>(0xFF), i * 8);
  change(row[last], static_cast<uint8_t>(tail), last * 8);
}

/// Combines `count` pixels of two rows that needn't lie alike: `merge(target byte, source bits, mask)`.
template <class Merge>
void merge_rows(uint8_t* target, int to, const uint8_t* source, int from, int count, Merge merge) {
  const int first = from / 8;
  const int last = (from + count - 1) / 8;
  for_bytes_of_row(target, to, to + count, [&](uint8_t& byte, uint8_t mask, int x) {
    const int at = from + x - to + 8;  // 8 more than the place of the wanted bits, which can lie before the row
    const int i = at / 8 - 1;
    const unsigned high = i >= first ? source[i] : 0;
    const unsigned low = i < last ? source[i + 1] : 0;
    merge(byte, static_cast<uint8_t>((high << 8 | low) << (at % 8) >> 8), mask);
  });
}

/// Calls `visit` with the column of each pixel that is ink in a row of so many words.
template <class Visit>
void for_ink(const uint8_t* row, int words, Visit visit) {
  for (int i = 0; i < words; ++i) {
    for (uint32_t word = row_word(row, i); word != 0;) {
      const int place = std::countl_zero(word);
      visit(32 * i + place);
      word &= ~(0x80000000 >> place);
    }
  }
}

/// Counts the ink in [from, to).
inline int count_ink(const uint8_t* row, int from, int to) {
  int count = 0;
  for_bytes_of_row(row, from, to,
                   [&](uint8_t byte, uint8_t mask, int) { count += std::popcount<uint8_t>(byte & mask); });
  return count;
}

/// Writes a whole row: `is_ink(x)` answers true for ink.
template <class IsInk>
void write_row(uint8_t* row, int width, IsInk is_ink) {
  int x = 0;
  for (; x + 8 <= width; x += 8) {
    unsigned byte = 0;
    for (int i = 0; i < 8; ++i) byte |= static_cast<unsigned>(is_ink(x + i)) << (7 - i);
    row[x / 8] = static_cast<uint8_t>(byte);
  }
  if (x == width) return;
  unsigned byte = 0;
  for (int i = 0; x + i < width; ++i) byte |= static_cast<unsigned>(is_ink(x + i)) << (7 - i);
  row[x / 8] = static_cast<uint8_t>(byte);
}

}  // namespace tevk
