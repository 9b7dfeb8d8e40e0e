#pragma once
// Eight 16-bit numbers that are worked on at once, with the usual operators. A comparison answers -1 for the lanes
// where it holds and 0 for the others: a mask, which counts down when it is added up.
#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>

namespace tevk {

using Lanes = int16_t __attribute__((vector_size(16)));
constexpr int kLaneCount = 8;
using WideLanes = int32_t __attribute__((vector_size(16)));
constexpr int kWideLaneCount = 4;

inline Lanes load_lanes(const int16_t* numbers) {
  Lanes lanes;
  std::memcpy(&lanes, numbers, sizeof lanes);
  return lanes;
}
inline WideLanes load_lanes(const int32_t* numbers) {
  WideLanes lanes;
  std::memcpy(&lanes, numbers, sizeof lanes);
  return lanes;
}
inline void store_lanes(int32_t* numbers, WideLanes lanes) { std::memcpy(numbers, &lanes, sizeof lanes); }

/// The bytes of a word, the lowest one first.
inline Lanes lanes_of_bytes(uint64_t word) {
  using Bytes = uint8_t __attribute__((vector_size(8)));
  return __builtin_convertvector(std::bit_cast<Bytes>(word), Lanes);
}

/// The same number in all lanes, brought into 16 bits.
inline Lanes all_lanes(int value) {
  const auto n = static_cast<int16_t>(std::clamp(value, INT16_MIN, INT16_MAX));
  return Lanes{n, n, n, n, n, n, n, n};
}

/// The mask of the first lanes, up to a count.
inline Lanes first_lanes(int count) {
  constexpr Lanes kPlaces = {0, 1, 2, 3, 4, 5, 6, 7};
  return kPlaces < all_lanes(count);
}

inline int sum_of(Lanes lanes) {
  int sum = 0;
  for (int i = 0; i < kLaneCount; ++i) sum += lanes[i];
  return sum;
}

inline bool any_lane(Lanes mask) {
  const auto halves = std::bit_cast<std::array<uint64_t, 2>>(mask);
  return (halves[0] | halves[1]) != 0;
}

/// A bit for each lane of a mask, the lowest one for the first.
inline unsigned lane_bits(Lanes mask) {
  constexpr Lanes kBits = {1, 2, 4, 8, 16, 32, 64, 128};
  return static_cast<unsigned>(sum_of(mask & kBits));
}

}  // namespace tevk
