/*
 * Multiplies byte levels by byte weights and gives float outputs, twelve columns and sixteen
 * outputs at a time. The `StripLayer` constructor rearranges the weights into tiles once;
 * `outputs_of` then passes them to `sum_products`, which picks the vector code at run time. Sums
 * stay whole 32-bit numbers until the steps scale them back to floats. `positive_inputs` turns one
 * layer's outputs into the next one's levels, padded to whole tiles because four levels are read
 * at once.
 */
#include "engine/soft/strip_layer.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>
#ifdef __x86_64__
#include <immintrin.h>
#else
#include "host/base/lanes.h"
#endif

#include "engine/run/run_state.h"

namespace tevk {
namespace {

using Tile = StripLayer::Tile;

/// So many columns are looked at together: their sums fill twelve of the widest registers, or twice six.
constexpr int kColumns = 12;
using ColumnLevels = std::array<const uint8_t*, kColumns>;
using Sums = std::array<std::array<int32_t, Tile::kOutputs>, kColumns>;

constexpr int count_of(int parts, int size) { return (parts + size - 1) / size; }

// These add to each sum the products of four levels with its weights.

#ifdef __x86_64__
using UsualVector = __m128i;
// The levels must be the first operand, which is taken as unsigned, and the weights the second,
// taken as signed. Pairs are added in 16 bits with saturation: at most 2 * 127 * 128 = 32512, so
// levels up to 127 stay exact, while greater ones could be cut off.
inline void add_products(__m128i& sums, int levels, const __m128i* weights) {
  const __m128i pairs = _mm_maddubs_epi16(_mm_set1_epi32(levels), _mm_loadu_si128(weights));
  sums = _mm_add_epi32(sums, _mm_madd_epi16(pairs, _mm_set1_epi16(1)));
}
[[gnu::target("avx2")]] inline void add_products(__m256i& sums, int levels, const __m256i* weights) {
  const __m256i pairs = _mm256_maddubs_epi16(_mm256_set1_epi32(levels), _mm256_loadu_si256(weights));
  sums = _mm256_add_epi32(sums, _mm256_madd_epi16(pairs, _mm256_set1_epi16(1)));
}
// Adds the four products straight into 32 bits, with no 16-bit sum between.
[[gnu::target("avx512vnni")]] inline void add_products(__m512i& sums, int levels, const __m512i* weights) {
  sums = _mm512_dpbusd_epi32(sums, _mm512_set1_epi32(levels), _mm512_loadu_si512(weights));
}
#else
using UsualVector = WideLanes;
inline void add_products(WideLanes& sums, int levels, const WideLanes* weights) {
  const auto inputs = std::bit_cast<Lanes>(WideLanes{} + levels), bytes = std::bit_cast<Lanes>(*weights);
  const Lanes products = (inputs & 255) * (bytes << 8 >> 8) + (inputs >> 8) * (bytes >> 8);
  const auto pairs = std::bit_cast<WideLanes>(products);
  sums += (pairs << 16 >> 16) + (pairs >> 16);
}
#endif

// Inlining is forced because the template has no target of its own and must take its caller's to
// use the wider instructions.
template <class Vector>
[[gnu::always_inline]] inline void sum_in_vectors(std::span<const Tile> tiles, const ColumnLevels& levels, Sums& sums) {
  // Vectors of 16, 32 or 64 bytes give 4, 2 or 1 parts to a tile and 3, 6 or 12 columns at once,
  // so there are twelve running sums in each case.
  constexpr int kParts = sizeof(Tile) / sizeof(Vector), kAtOnce = kColumns / kParts;
  for (int first = 0; first < kColumns; first += kAtOnce) {
    Vector parts[kAtOnce][kParts] = {};
    for (std::size_t i = 0; i < tiles.size(); ++i) {
      const auto* const weights = reinterpret_cast<const Vector*>(&tiles[i]);
      for (int column = 0; column < kAtOnce; ++column) {
        int four;
        // A column's levels must go on for four bytes per tile, and they needn't be aligned for an
        // int.
        std::memcpy(&four, levels[first + column] + i * sizeof four, sizeof four);
        for (int part = 0; part < kParts; ++part) add_products(parts[column][part], four, weights + part);
      }
    }
    std::memcpy(&sums[first], parts, sizeof parts);
  }
}

#ifdef __x86_64__
[[gnu::target("avx512vnni")]] void sum_with_avx512(std::span<const Tile> tiles, const ColumnLevels& levels,
                                                   Sums& sums) {
  sum_in_vectors<__m512i>(tiles, levels, sums);
}
[[gnu::target("avx2")]] void sum_with_avx2(std::span<const Tile> tiles, const ColumnLevels& levels, Sums& sums) {
  sum_in_vectors<__m256i>(tiles, levels, sums);
}
#endif

// The widest kind is asked for first, as a processor with it may have the narrower one too.
void sum_products(std::span<const Tile> tiles, const ColumnLevels& levels, Sums& sums) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx512vnni")) return sum_with_avx512(tiles, levels, sums);
  if (__builtin_cpu_supports("avx2")) return sum_with_avx2(tiles, levels, sums);
#endif
  sum_in_vectors<UsualVector>(tiles, levels, sums);
}

}  // namespace

// The sizes of `tiles_` and `sums_` are worked out from `steps_` and `weights_`, so those two must
// stay declared before them. 600 inputs and 100 outputs make 150 * 7 tiles. The row of biases goes
// into neither.
StripLayer::StripLayer(std::vector<float> steps, std::vector<int8_t> weights)
    : steps_(std::move(steps)),
      weights_(std::move(weights)),
      tiles_(count_of(inputs(), Tile::kInputs) * count_of(outputs(), Tile::kOutputs)),
      sums_(steps_.size()) {
  Tile* tile = tiles_.data();
  for (int first = 0; first < outputs(); first += Tile::kOutputs) {
    const int count = std::min(Tile::kOutputs, outputs() - first);
    for (int input = 0; input < inputs(); ++input) {
      const int8_t* const row = &weights_[static_cast<std::size_t>(input) * outputs() + first];
      const int place = input % Tile::kInputs;
      for (int i = 0; i < count; ++i) tile->weights[i][place] = row[i], sums_[first + i] += row[i];
      // With 6 inputs the tile moves on after inputs 3 and 5; the last two places of the second
      // tile stay 0, so padded levels add nothing.
      if (place + 1 == Tile::kInputs || input + 1 == inputs()) ++tile;
    }
  }
}

// An output's greatest weight, its bias included, becomes 127: if that is 2.54 the step is 0.02,
// and a weight of -1 becomes -50. The least step keeps an output with nothing but zeros from
// dividing by 0.
StripLayer StripLayer::rounded(int outputs, std::span<const float> weights) {
  constexpr float kLeastStep = 1e-9F, kMostWeight = 127;
  std::vector<float> steps(outputs, kLeastStep);
  for (std::size_t i = 0; i < weights.size(); ++i)
    steps[i % outputs] = std::max(steps[i % outputs], std::abs(weights[i]) / kMostWeight);
  std::vector<int8_t> whole;
  for (std::size_t i = 0; i < weights.size(); ++i)
    whole.push_back(static_cast<int8_t>(std::lround(weights[i] / steps[i % outputs])));
  return {std::move(steps), std::move(whole)};
}

std::vector<float> StripLayer::outputs_of(const LayerInputs& from) const {
  const int columns = static_cast<int>(from.steps.size()), tiles = count_of(inputs(), Tile::kInputs);
  const int8_t* const biases = &weights_[weights_.size() - steps_.size()];
  std::vector<float> result(columns * steps_.size());
  for (int first = 0; first < outputs(); first += Tile::kOutputs) {
    // Asked once for each sixteen outputs, outside the inner loops.
    end_if_cancelled();
    const std::span<const Tile> weights = std::span(tiles_).subspan(first / Tile::kOutputs * tiles, tiles);
    const int end = std::min(first + Tile::kOutputs, outputs());
    for (int column = 0; column < columns; column += kColumns) {
      const int last = std::min(column + kColumns, columns) - 1;
      ColumnLevels levels;
      // A last block that isn't full repeats its last column, so nothing is read beyond the
      // levels. Of 14 columns, the second block holds 12 and then 13 eleven times; the repeats'
      // sums are dropped.
      for (int i = 0; i < kColumns; ++i) levels[i] = &from.levels[std::min(column + i, last) * from.stride];
      Sums sums;
      sum_products(weights, levels, sums);
      for (int i = column; i <= last; ++i) {
        float* const to = &result[i * steps_.size()];
        for (int k = first; k < end; ++k) {
          // Taking off `zero` times the weights' sum is the same as lowering each level by `zero`
          // first. With level 103, zero 24, input step 1/79, weight 50, bias 10 and output step
          // 0.02: (79 * 50 / 79 + 10) * 0.02 = 1.2.
          const int sum = sums[i - column][k - first] - from.zero * sums_[k];
          to[k] = (static_cast<float>(sum) * from.steps[i] + biases[k]) * steps_[k];
        }
      }
    }
  }
  return result;
}

// Each column gets its own step, so a weak column keeps its precision beside a strong one.
// `columns` mustn't be 0.
LayerInputs positive_inputs(std::span<const float> values, int columns) {
  constexpr float kLeastStep = 1e-9F;
  const int count = static_cast<int>(values.size()) / columns;
  LayerInputs inputs;
  inputs.stride = count_of(count, Tile::kInputs) * Tile::kInputs;
  inputs.levels.resize(columns * inputs.stride);
  for (int column = 0; column < columns; ++column) {
    const std::span<const float> from = values.subspan(column * count, count);
    // Negative numbers have the sign bit set and lose to 0 as ints. A column without positive
    // values gets the least step and levels of 0.
    int most = 0;  // above 0 numbers are ordered as their bits
    for (const float value : from) most = std::max(most, std::bit_cast<int>(value));
    const float step = std::max(std::bit_cast<float>(most) / LayerInputs::kMostLevel, kLeastStep), levels = 1 / step;
    inputs.steps.push_back(step);
    std::ranges::transform(from, &inputs.levels[column * inputs.stride], [levels](float value) {
      return static_cast<uint8_t>(std::max(value, 0.0F) * levels + 0.5F);
    });
  }
  return inputs;
}

}  // namespace tevk
