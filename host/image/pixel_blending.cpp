#include "host/image/pixel_blending.h"

#include <algorithm>
#include <cstring>
#ifdef __SSSE3__
#include <tmmintrin.h>
#endif

namespace tevk {
namespace {

constexpr int kAtOnce = 8;

#ifdef __SSSE3__
// Products of bytes are added up two by two: weights fit into signed ones, and sums into 16 bits.

__m128i load(const void* bytes) { return _mm_loadu_si128(static_cast<const __m128i*>(bytes)); }

/// Sums of weighted pixels, in 64ths, as whole numbers.
__m128i rounded(__m128i sums) { return _mm_srai_epi16(_mm_add_epi16(sums, _mm_set1_epi16(32)), 6); }

#else

uint8_t rounded(int sum) { return static_cast<uint8_t>(std::clamp((sum + 32) >> 6, 0, 255)); }

#endif

}  // namespace

ColumnBlender::ColumnBlender(const std::vector<Blend>& columns) : width_(static_cast<int>(columns.size())) {
  for (int i = 0; i < width_; i += kAtOnce) {
    Eight& eight = eights_.emplace_back();
    eight.first = columns[i].first;
    for (int k = 0; k < kAtOnce; ++k) {
      const Blend& column = columns[std::min(i + k, width_ - 1)];
      for (int tap = 0; tap < 4; ++tap) {
        eight.places[4 * k + tap] = static_cast<uint8_t>(column.first - eight.first + tap);
        eight.weights[4 * k + tap] = column.weights[tap];
      }
    }
  }
}

#ifdef __SSSE3__

void blend_rows(const std::array<const uint8_t*, 4>& rows, const std::array<int8_t, 4>& weights, uint8_t* to,
                int width) {
  const auto pair = [&weights](int i) {
    return _mm_set1_epi16(static_cast<int16_t>((weights[i] & 255) | weights[i + 1] * 256));
  };
  const __m128i upper = pair(0), lower = pair(2);
  const auto blended = [&](__m128i above, __m128i below) {
    return rounded(_mm_add_epi16(_mm_maddubs_epi16(above, upper), _mm_maddubs_epi16(below, lower)));
  };
  for (int x = 0; x < width; x += kBlendedAtOnce) {
    const __m128i a = load(rows[0] + x), b = load(rows[1] + x), c = load(rows[2] + x), d = load(rows[3] + x);
    const __m128i left = blended(_mm_unpacklo_epi8(a, b), _mm_unpacklo_epi8(c, d));
    const __m128i right = blended(_mm_unpackhi_epi8(a, b), _mm_unpackhi_epi8(c, d));
    _mm_storeu_si128(reinterpret_cast<__m128i*>(to + x), _mm_packus_epi16(left, right));
  }
}

void ColumnBlender::blend(const uint8_t* row, uint8_t* to) const {
  int left = width_;
  for (const Eight& eight : eights_) {
    const __m128i pixels = load(row + eight.first);
    const auto sums = [&](int half) {
      return _mm_maddubs_epi16(_mm_shuffle_epi8(pixels, load(&eight.places[16 * half])),
                               load(&eight.weights[16 * half]));
    };
    const __m128i blended = rounded(_mm_hadd_epi16(sums(0), sums(1)));
    const int64_t bytes = _mm_cvtsi128_si64(_mm_packus_epi16(blended, blended));
    if (left < kAtOnce) {
      std::memcpy(to, &bytes, left);
      return;
    }
    std::memcpy(to, &bytes, kAtOnce);
    to += kAtOnce, left -= kAtOnce;
  }
}

#else

void blend_rows(const std::array<const uint8_t*, 4>& rows, const std::array<int8_t, 4>& weights, uint8_t* to,
                int width) {
  for (int x = 0; x < width; ++x) {
    int sum = 0;
    for (int k = 0; k < 4; ++k) sum += rows[k][x] * weights[k];
    to[x] = rounded(sum);
  }
}

void ColumnBlender::blend(const uint8_t* row, uint8_t* to) const {
  for (int x = 0; x < width_; ++x) {
    const Eight& eight = eights_[x / kAtOnce];
    int sum = 0;
    for (int i = x % kAtOnce * 4, end = i + 4; i < end; ++i)
      sum += row[eight.first + eight.places[i]] * eight.weights[i];
    to[x] = rounded(sum);
  }
}

#endif

}  // namespace tevk
