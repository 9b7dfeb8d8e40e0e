/*
 * Works out pixels between pixels from four neighbours each way, with cubic weights in 64ths.
 * blend_path follows a straight line through an image and blends a square of 4 by 4 for each
 * place. For upright scaling the directions are separate: ColumnBlender blends across a row,
 * blend_rows blends four rows into one. Each has a form for SSSE3 and a plain one, which round
 * alike and limit results to bytes.
 */
#include "host/image/pixel_blending.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>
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

// Negative weights let sums leave the range of a byte. With weights -8, 40, 40, -8 they run from
// -4080 to 20400, which is -64 to 319 before the limits.
uint8_t rounded(int sum) { return static_cast<uint8_t>(std::clamp((sum + 32) >> 6, 0, 255)); }

#endif

/// The first pixel of four rows of four.
struct Square {
  const uint8_t* first;
  std::ptrdiff_t bytes_per_line;
};

using Weights = std::array<int8_t, 4>;

#ifdef __SSSE3__

// Blends down the four columns first, then across the results. Colour loads 16 bytes a row though
// the square has 12, so the 4 after it must be readable too.
template <int kBytes>
void blend_square(const Square& square, const Weights& across, const Weights& down, uint8_t* to) {
  const auto row = [&square](int i) {
    const uint8_t* const start = square.first + i * square.bytes_per_line;
    return kBytes == 1 ? _mm_loadu_si32(start) : load(start);
  };
  const __m128i a = row(0), b = row(1), c = row(2), d = row(3), weights = _mm_loadu_si32(down.data());
  // Sixteen white pixels can skip the sums since the weights add up to 64 both ways: (255 * 64 +
  // 32) >> 6 is 255 again.
  if constexpr (kBytes == 1) {
    // Most of a page that was black and white.
    if (_mm_cvtsi128_si32(_mm_and_si128(_mm_and_si128(a, b), _mm_and_si128(c, d))) == -1) {
      *to = 255;
      return;
    }
  }
  // Repeats the weights of the first two rows as pairs, to match the bytes of `a` and `b` once
  // these are interleaved; `lower` does so for the other two.
  const __m128i upper = _mm_shuffle_epi8(weights, _mm_set1_epi16(0x0100));
  const __m128i lower = _mm_shuffle_epi8(weights, _mm_set1_epi16(0x0302));
  const auto blended = [&](__m128i above, __m128i below) {
    return rounded(_mm_add_epi16(_mm_maddubs_epi16(above, upper), _mm_maddubs_epi16(below, lower)));
  };
  const __m128i left = blended(_mm_unpacklo_epi8(a, b), _mm_unpacklo_epi8(c, d));
  __m128i pixels;
  if constexpr (kBytes == 1) {
    pixels = _mm_packus_epi16(left, left);
  } else {
    // Brings the four values of each channel together, so that one set of weights across fits each
    // group of four bytes. The places of -1 become 0.
    const __m128i by_channel = _mm_setr_epi8(0, 3, 6, 9, 1, 4, 7, 10, 2, 5, 8, 11, -1, -1, -1, -1);
    const __m128i right = blended(_mm_unpackhi_epi8(a, b), _mm_unpackhi_epi8(c, d));
    pixels = _mm_shuffle_epi8(_mm_packus_epi16(left, right), by_channel);
  }
  const __m128i sums = _mm_maddubs_epi16(pixels, _mm_shuffle_epi32(_mm_loadu_si32(across.data()), 0));
  const __m128i values = rounded(_mm_hadd_epi16(sums, sums));
  const int bytes = _mm_cvtsi128_si32(_mm_packus_epi16(values, values));
  // Copies no more than the pixel, as the bytes behind it may belong to the next one or lie
  // outside the target.
  std::memcpy(to, &bytes, kBytes);
}

#else

template <int kBytes>
void blend_square(const Square& square, const Weights& across, const Weights& down, uint8_t* to) {
  for (int channel = 0; channel < kBytes; ++channel) {
    int sum = 0;
    for (int column = 0; column < 4; ++column) {
      const uint8_t* const top = square.first + column * kBytes + channel;
      int blended = 0;
      for (int row = 0; row < 4; ++row) blended += top[row * square.bytes_per_line] * down[row];
      // Rounds and limits each column before going across, as the other form does by packing to
      // bytes.
      sum += rounded(blended) * across[column];
    }
    to[channel] = rounded(sum);
  }
}

#endif

}  // namespace

// `behind` is how far the place lies past the second of the four pixels, from 0 to 1. At 0 the
// weights are 0, 64, 0, 0; at 0.25 they are -9, 57, 19, -3.
std::array<int8_t, 4> cubic_weights(double behind) {
  constexpr double kSharpness = 1;
  constexpr int kOne = 64;
  const double t = behind, u = 1 - t;
  const auto near = [](double x) { return ((2 - kSharpness) * x + kSharpness - 3) * x * x + 1; };
  const auto far = [](double x, double y) { return -kSharpness * x * y * y; };
  const std::array<double, 4> shares = {far(t, u), near(t), near(u), far(u, t)};
  std::array<int8_t, 4> weights;
  for (int k = 0; k < 4; ++k) weights[k] = static_cast<int8_t>(std::lround(shares[k] * kOne));
  const int sum = std::accumulate(weights.begin(), weights.end(), 0);
  // Rounding may leave the sum a little off 64, which would make even areas lighter or darker. The
  // nearer middle pixel takes the difference.
  weights[t < 0.5 ? 1 : 2] += static_cast<int8_t>(kOne - sum);
  return weights;
}

template <int kBytes>
void blend_path(const uint8_t* pixels, std::ptrdiff_t bytes_per_line, PixelPath path, std::span<uint8_t> to) {
  constexpr int kPartBits = 6, kParts = 1 << kPartBits;
  static const auto weights = [] {
    std::array<Weights, kParts> all;
    // Each of the 64 steps between two pixels uses the weights of its middle.
    for (int i = 0; i < kParts; ++i) all[i] = cubic_weights((i + 0.5) / kParts);
    return all;
  }();
  const auto weights_at = [](int64_t place) -> const Weights& {
    return weights[place >> (PixelPath::kPlaceBits - kPartBits) & (kParts - 1)];
  };
  for (std::size_t i = 0; i < to.size(); i += kBytes, path.x += path.x_step, path.y += path.y_step) {
    // The square starts one pixel before the place, both ways. Nothing is checked here: the caller
    // keeps the path where whole squares can be read.
    const int64_t left = (path.x >> PixelPath::kPlaceBits) - 1, top = (path.y >> PixelPath::kPlaceBits) - 1;
    blend_square<kBytes>({pixels + top * bytes_per_line + left * kBytes, bytes_per_line}, weights_at(path.x),
                         weights_at(path.y), &to[i]);
  }
}

template void blend_path<1>(const uint8_t*, std::ptrdiff_t, PixelPath, std::span<uint8_t>);
template void blend_path<3>(const uint8_t*, std::ptrdiff_t, PixelPath, std::span<uint8_t>);

ColumnBlender::ColumnBlender(const std::vector<Blend>& columns) : width_(static_cast<int>(columns.size())) {
  for (int i = 0; i < width_; i += kAtOnce) {
    Eight& eight = eights_.emplace_back();
    eight.first = columns[i].first;
    for (int k = 0; k < kAtOnce; ++k) {
      // The last group is filled up by repeating the last column; blend() leaves the surplus out.
      const Blend& column = columns[std::min(i + k, width_ - 1)];
      for (int tap = 0; tap < 4; ++tap) {
        // Places count from the group's first column. The SSSE3 form picks them out of 16 loaded
        // bytes, so they must lie from 0 to 15: the columns of a group have to be close together
        // and not begin before its first.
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
    // Packs two signed weights into 16 bits. The mask keeps the sign of the lower one out of the
    // upper: -8 and 40 give 248 + 10240 = 10488.
    return _mm_set1_epi16(static_cast<int16_t>((weights[i] & 255) | weights[i + 1] * 256));
  };
  const __m128i upper = pair(0), lower = pair(2);
  const auto blended = [&](__m128i above, __m128i below) {
    return rounded(_mm_add_epi16(_mm_maddubs_epi16(above, upper), _mm_maddubs_epi16(below, lower)));
  };
  // Each step reads and writes 16 bytes, the last one too, so the rows and the target need room
  // beyond `width`.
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
    // Each half holds two partial sums for each of four columns; adding neighbours gives the eight
    // whole ones in order.
    const __m128i blended = rounded(_mm_hadd_epi16(sums(0), sums(1)));
    const int64_t bytes = _mm_cvtsi128_si64(_mm_packus_epi16(blended, blended));
    // A width of 20 writes 8, 8 and then only 4, so the target needs no room beyond the width. The
    // row does, as 16 bytes are loaded for each group.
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
    // Column 10 is the third of the second group, so its taps are 8 to 11.
    for (int i = x % kAtOnce * 4, end = i + 4; i < end; ++i)
      sum += row[eight.first + eight.places[i]] * eight.weights[i];
    to[x] = rounded(sum);
  }
}

#endif

}  // namespace tevk
