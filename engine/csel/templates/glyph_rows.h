#pragma once
// Runs of pixels in packed rows, the leftmost pixel in the highest bit of the first byte.
#include <algorithm>
#include <bit>
#include <cstdint>

#include "host/image/bit_rows.h"

namespace tevk {

inline int bits_count(const uint8_t* bytes, int byte_count) { return count_ink(bytes, 0, 8 * byte_count); }

/// Copies `count` pixels and leaves those around them alone.
inline void bits_copy(uint8_t* to, int to_bit, const uint8_t* from, int from_bit, int count) {
  merge_rows(to, to_bit, from, from_bit, count,
             [](uint8_t& byte, uint8_t bits, uint8_t mask) { byte = (byte & ~mask) | (bits & mask); });
}

inline void bits_clear_run(uint8_t* row, int bit, int count) {
  for_bytes_of_row(row, bit, bit + count, [](uint8_t& byte, uint8_t mask, int) { byte &= ~mask; });
}

/// Copies to the start of a row and clears what follows in it.
inline void bits_copy_row_padded(uint8_t* row, const uint8_t* from, int from_bit, int count, int row_bytes) {
  bits_copy(row, 0, from, from_bit, count);
  bits_clear_run(row, count, 8 * row_bytes - count);
}

/// The first pixel from `bit` on that is set, or `limit` when there is none before it. `flip` 0xFF looks for a clear
/// one.
inline int bits_next_set(const uint8_t* row, int bit, int limit, uint8_t flip = 0) {
  while (bit < limit) {
    auto rest = static_cast<uint8_t>((row[bit / 8] ^ flip) << (bit % 8));
    if (rest) return std::min(bit + std::countl_zero(rest), limit);
    bit += 8 - bit % 8;
  }
  return limit;
}
inline int bits_next_clear(const uint8_t* row, int bit, int limit) { return bits_next_set(row, bit, limit, 0xFF); }

}  // namespace tevk
