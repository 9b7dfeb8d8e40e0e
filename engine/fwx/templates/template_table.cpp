/*
 * Finds the templates near a cell by comparing up to 160 of them side by side.
 * FWX_TEMPLATE_TABLE::add gives each template a lane in the last group, with its limit, its size
 * bits and, on processors with AVX2 and BMI2, the states of its quads. find_near asks for the same
 * processor features, so the vector search only runs where the quads were filled in; otherwise the
 * templates are compared one by one. Both ways report in the order of adding and treat 255 as too
 * far.
 */
#include "engine/fwx/templates/template_table.h"

#include <algorithm>
#ifdef __x86_64__
#include <immintrin.h>
#endif

namespace tevk {
namespace {

#ifdef __x86_64__
// A distance is the sum of what small sets of pixels, quads, add to it: four pixels have so few states that a vector
// instruction looks up what they add for many templates. In each block the quads are the four corners, whose pixels
// count by themselves, and three sets that only hold neighbours which no corner has together.

constexpr int kQuadsOfBlock = 7;
constexpr int kCorners = 4;
constexpr int kStates = 16;

/// Their bits in the block.
constexpr std::array<uint16_t, kQuadsOfBlock> kQuads{0xCC00, 0x3300, 0x00CC, 0x0033,
                                                     0x0660,   // the middle
                                                     0x6006,   // between the upper corners, and the lower
                                                     0x0990};  // between the left corners, and the right
constexpr int kLowerAndUpper = 5, kLeftAndRight = 6;

using StateTable = std::array<uint8_t, kStates>;

/// What a quad adds to the distance, by the pixels that differ, the lowest bit first.
constexpr StateTable quad_distances(int quad) {
  StateTable distances{};
  for (int state = 0; state < kStates; ++state) {
    const auto both = [state](int a, int b) { return state >> a & state >> b & 1; };
    int distance = 0;
    if (quad != kLeftAndRight) distance += both(0, 1) + both(2, 3);
    if (quad != kLowerAndUpper) distance += both(0, 2) + both(1, 3);
    if (quad < kCorners) distance += std::popcount(static_cast<unsigned>(state));
    distances[state] = static_cast<uint8_t>(distance);
  }
  return distances;
}

/// The same by the template's pixels, for each state of the cell's.
constexpr auto kDistances = [] {
  std::array<std::array<StateTable, kStates>, kQuadsOfBlock> tables{};
  for (int quad = 0; quad < kQuadsOfBlock; ++quad) {
    const StateTable distances = quad_distances(quad);
    for (int cell = 0; cell < kStates; ++cell) {
      // The exclusive or leaves the pixels that differ: a cell's 0001 against a template's 0101
      // looks up 0100.
      for (int state = 0; state < kStates; ++state) tables[quad][cell][state] = distances[state ^ cell];
    }
  }
  return tables;
}();
#endif

}  // namespace

void FWX_TEMPLATE_TABLE::add(const FWX_TEMPLATE& bits, int limit, SizeClasses sizes) {
  const std::size_t lane = templates_.size() % kAtOnce;
  if (lane == 0) groups_.emplace_back();
  templates_.push_back(bits);
  Group& group = groups_.back();
  // Limits are bytes, so one above 255 would lose its high bits.
  group.limits[lane] = static_cast<uint8_t>(limit);
  for (int size = 0; size < kSizeClasses; ++size) {
    // Lane 70 is bit 6 of word 2. The vector search relies on this layout: its comparison masks
    // have one bit for each of 32 lanes in the same order.
    group.of_size[size][lane / 32] |= static_cast<uint32_t>(sizes >> size & 1) << lane % 32;
  }
#ifdef __x86_64__
  if (has_wide_vectors()) add_quads(group, lane, bits);
#endif
}

void FWX_TEMPLATE_TABLE::find_near(const FWX_CELL_TEMPLATE& cell, int slack, std::vector<Near>& found) const {
#ifdef __x86_64__
  if (has_wide_vectors()) return find_near_with_avx2(cell, slack, found);
#endif
  find_near_plainly(cell, slack, found);
}

void FWX_TEMPLATE_TABLE::find_near_plainly(const FWX_CELL_TEMPLATE& cell, int slack, std::vector<Near>& found) const {
  for (std::size_t i = 0; i < templates_.size(); ++i) {
    const Group& group = groups_[i / kAtOnce];
    const std::size_t lane = i % kAtOnce;
    if ((group.of_size[cell.size_class()][lane / 32] >> lane % 32 & 1) == 0) continue;
    const int distance = fwx_template_distance(cell.bits, templates_[i]);
    // Capped like the saturating bytes of the vector search: a limit of 250 with a slack of 12
    // counts as 255, not 262.
    if (distance < std::min(group.limits[lane] + slack, kFar)) {
      found.push_back({static_cast<uint16_t>(i), static_cast<uint8_t>(distance), group.limits[lane]});
    }
  }
}

#ifdef __x86_64__
bool FWX_TEMPLATE_TABLE::has_wide_vectors() { return __builtin_cpu_supports("avx2") && __builtin_cpu_supports("bmi2"); }

[[gnu::target("bmi2")]] void FWX_TEMPLATE_TABLE::add_quads(Group& group, std::size_t lane, const FWX_TEMPLATE& bits) {
  for (int block = 0; block < kTemplateBlocks; ++block) {
    for (int quad = 0; quad < kQuadsOfBlock; ++quad) {
      group.quads[block][quad][lane] = static_cast<uint8_t>(_pext_u32(bits.block(block), kQuads[quad]));
    }
  }
}

[[gnu::target("avx2,bmi2")]] void FWX_TEMPLATE_TABLE::find_near_with_avx2(const FWX_CELL_TEMPLATE& cell, int slack,
                                                                          std::vector<Near>& found) const {
  constexpr int kVectors = kAtOnce / sizeof(__m256i);
  alignas(16) std::array<std::array<StateTable, kQuadsOfBlock>, kTemplateBlocks> tables;
  for (int block = 0; block < kTemplateBlocks; ++block) {
    const uint16_t pixels = cell.bits.block(block);
#pragma GCC unroll 7
    for (int quad = 0; quad < kQuadsOfBlock; ++quad) {
      tables[block][quad] = kDistances[quad][_pext_u32(pixels, kQuads[quad])];
    }
  }
  const __m256i wider = _mm256_set1_epi8(static_cast<char>(slack));
  for (std::size_t k = 0; k < groups_.size(); ++k) {
    const Group& group = groups_[k];
    __m256i distances[kVectors] = {};
    for (int block = 0; block < kTemplateBlocks; ++block) {
#pragma GCC unroll 7
      for (int quad = 0; quad < kQuadsOfBlock; ++quad) {
        // The shuffle looks up within each half of a vector separately, so both halves need the
        // 16-byte table. States stay below 16, as a set high bit would make the lookup give 0.
        const __m256i table = _mm256_broadcastsi128_si256(*reinterpret_cast<const __m128i*>(&tables[block][quad]));
        const auto* states = reinterpret_cast<const __m256i*>(&group.quads[block][quad]);
#pragma GCC unroll 5
        for (int v = 0; v < kVectors; ++v) {
          // The sum sticks at 255 instead of wrapping round, which would make a very different
          // template look near.
          distances[v] = _mm256_adds_epu8(distances[v], _mm256_shuffle_epi8(table, states[v]));
        }
      }
    }
    alignas(32) Bytes numbers;
    std::array<uint32_t, kVectors> near;
#pragma GCC unroll 5
    for (int v = 0; v < kVectors; ++v) {
      const __m256i limits = _mm256_adds_epu8(reinterpret_cast<const __m256i*>(&group.limits)[v], wider);
      // AVX2 has no unsigned comparison of bytes. The greater of the two equals the distance just
      // when the distance has reached the limit, so equality isn't near.
      const __m256i far = _mm256_cmpeq_epi8(_mm256_max_epu8(distances[v], limits), distances[v]);
      near[v] = group.of_size[cell.size_class()][v] & ~static_cast<uint32_t>(_mm256_movemask_epi8(far));
      _mm256_store_si256(reinterpret_cast<__m256i*>(&numbers) + v, distances[v]);
    }
#pragma GCC unroll 5
    for (int v = 0; v < kVectors; ++v) {
      // Takes the marks from the lowest up, clearing one each time, which keeps the templates in
      // order. In group 2, bit 3 of vector 1 is lane 35 and template 355.
      for (uint32_t marks = near[v]; marks != 0; marks &= marks - 1) {
        const std::size_t lane = sizeof(__m256i) * v + std::countr_zero(marks);
        found.push_back({static_cast<uint16_t>(kAtOnce * k + lane), numbers[lane], group.limits[lane]});
      }
    }
  }
}
#endif

}  // namespace tevk
