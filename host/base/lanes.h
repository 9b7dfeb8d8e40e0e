#pragma once
// Eight 16-bit numbers that are worked on at once, with the usual operators. A comparison answers -1 for the lanes
// where it holds and 0 for the others: a mask, which counts down when it is added up.
#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#ifdef __SSE2__
#include <emmintrin.h>
#endif

namespace tevk {

using Lanes = int16_t __attribute__((vector_size(16)));
constexpr int kLaneCount = 8;
using WideLanes = int32_t __attribute__((vector_size(16)));
constexpr int kWideLaneCount = 4;
using FloatLanes = float __attribute__((vector_size(16)));

/// Sixteen small ones: pixels.
using ByteLanes = uint8_t __attribute__((vector_size(16)));
constexpr int kByteLaneCount = 16;
/// The same as two words.
using Halves = uint64_t __attribute__((vector_size(16)));

inline ByteLanes load_lanes(const uint8_t* numbers) {
  ByteLanes lanes;
  std::memcpy(&lanes, numbers, sizeof lanes);
  return lanes;
}
inline ByteLanes least_of(ByteLanes a, ByteLanes b) { return a < b ? a : b; }
inline ByteLanes most_of(ByteLanes a, ByteLanes b) { return a > b ? a : b; }
inline uint8_t least_lane(ByteLanes lanes) {
  lanes = least_of(lanes, __builtin_shufflevector(lanes, lanes, 8, 9, 10, 11, 12, 13, 14, 15, 0, 1, 2, 3, 4, 5, 6, 7));
  lanes = least_of(lanes, __builtin_shufflevector(lanes, lanes, 4, 5, 6, 7, 0, 1, 2, 3, 12, 13, 14, 15, 8, 9, 10, 11));
  return std::min({lanes[0], lanes[1], lanes[2], lanes[3]});
}
/// A bit for each lane of a mask, the first of eight in the highest one.
inline std::array<uint8_t, 2> bits_of(ByteLanes mask) {
#ifdef __SSE2__
  mask = __builtin_shufflevector(mask, mask, 7, 6, 5, 4, 3, 2, 1, 0, 15, 14, 13, 12, 11, 10, 9, 8);
  return std::bit_cast<std::array<uint8_t, 2>>(static_cast<uint16_t>(_mm_movemask_epi8(std::bit_cast<__m128i>(mask))));
#else
  constexpr uint64_t kBits = 0x0102040810204080, kSum = 0x0101010101010101;
  const auto halves = std::bit_cast<std::array<uint64_t, 2>>(mask);
  return {static_cast<uint8_t>((halves[0] & kBits) * kSum >> 56),
          static_cast<uint8_t>((halves[1] & kBits) * kSum >> 56)};
#endif
}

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
inline FloatLanes load_lanes(const float* numbers) {
  FloatLanes lanes;
  std::memcpy(&lanes, numbers, sizeof lanes);
  return lanes;
}
inline void store_lanes(float* numbers, FloatLanes lanes) { std::memcpy(numbers, &lanes, sizeof lanes); }

/// The bytes of a word, the lowest one first.
inline Lanes lanes_of_bytes(uint64_t word) {
  const auto bytes = std::bit_cast<ByteLanes>(std::array{word, uint64_t{0}});
  return std::bit_cast<Lanes>(
      __builtin_shufflevector(bytes, ByteLanes{}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
}

/// The same number in all lanes, brought into 16 bits.
inline Lanes all_lanes(int value) {
  const auto n = static_cast<int16_t>(std::clamp(value, INT16_MIN, INT16_MAX));
  return Lanes{n, n, n, n, n, n, n, n};
}

/// The mask of the first lanes, up to a count.
inline Lanes first_lanes(int count) {
  static constexpr int16_t kMask[2 * kLaneCount] = {-1, -1, -1, -1, -1, -1, -1, -1};
  return load_lanes(kMask + kLaneCount - std::min(count, kLaneCount));
}

/// Numbers from one to another, both included.
class LaneRange {
 public:
  LaneRange(int least, int most) : below_(all_lanes(least - 1)), most_(all_lanes(std::max(least - 1, most))) {}
  /// What is above the most is above the least as well.
  Lanes has(Lanes numbers) const { return (numbers > below_) ^ (numbers > most_); }
  Lanes is_below(Lanes numbers) const { return numbers > most_; }

 private:
  Lanes below_;
  Lanes most_;
};

inline int sum_of(Lanes lanes) {
  int sum = 0;
  for (int i = 0; i < kLaneCount; ++i) sum += lanes[i];
  return sum;
}

/// Sums of two bytes each.
inline Lanes pair_sums(ByteLanes bytes) {
  const auto pairs = std::bit_cast<Lanes>(bytes);
  return (pairs & 255) + (pairs >> 8 & 255);
}
/// The sums of the first eight bytes and of the last eight.
inline Halves half_sums(ByteLanes bytes) {
#ifdef __SSE2__
  return std::bit_cast<Halves>(_mm_sad_epu8(std::bit_cast<__m128i>(bytes), __m128i{}));
#else
  const auto pairs = std::bit_cast<Halves>(pair_sums(bytes));
  return pairs * 0x0001000100010001 >> 48;
#endif
}
/// Of lanes that add up to less than 65536.
inline int small_sum_of(Lanes lanes) {
  const auto halves = std::bit_cast<std::array<uint64_t, 2>>(lanes);
  return static_cast<int>((halves[0] + halves[1]) * 0x0001000100010001 >> 48);
}
inline int sum_of(ByteLanes lanes) {
  const Halves halves = half_sums(lanes);
  return static_cast<int>(halves[0] + halves[1]);
}

/// The lanes of a mask one after the other.
class LaneSet {
 public:
  explicit LaneSet(Lanes mask) {
    using Bytes = uint8_t __attribute__((vector_size(8)));
    marks_ = std::bit_cast<uint64_t>(__builtin_convertvector(mask & 1, Bytes));
  }
  bool empty() const { return marks_ == 0; }
  int first() const { return std::countr_zero(marks_) / 8; }
  void drop_first() { marks_ &= marks_ - 1; }

 private:
  uint64_t marks_;  // a byte for each lane, 1 or 0
};

inline bool any_lane(Lanes mask) { return !LaneSet(mask).empty(); }

}  // namespace tevk
