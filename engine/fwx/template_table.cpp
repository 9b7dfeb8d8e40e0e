#include "engine/fwx/template_table.h"

#include <bit>

namespace tevk {
namespace {

/// The bits of a + b + c: their lower ones in `a`, the higher ones in `carry`.
template <class Numbers>
void add_bits(Numbers& a, const Numbers& b, const Numbers& c, Numbers& carry) {
  const Numbers half = a ^ b;
  carry = (a & b) | (half & c);
  a = half ^ c;
}

/// Adds how many bits are set to the bytes of `sum`, times 2 to the power of `weight`.
template <class Numbers>
void add_count(const Numbers& bits, int weight, Numbers& sum) {
  const Numbers pairs = bits - (bits >> 1 & 0x5555);
  const Numbers nibbles = (pairs & 0x3333) + (pairs >> 2 & 0x3333);
  sum += ((nibbles + (nibbles >> 4)) & 0x0F0F) << weight;
}

}  // namespace

void FWX_TEMPLATE_TABLE::add(const FWX_TEMPLATE& bits, int limit) {
  const int lane = count_++ % kAtOnce;
  Group& group = lane == 0 ? groups_.emplace_back() : groups_.back();
  for (int block = 0; block < kTemplateBlocks; ++block) group.blocks[block][lane] = bits.block(block);
  group.limits[lane] = static_cast<uint16_t>(limit);
}

// The distances are those of `fwx_template_distance`: of the differing pixels, one that touches another to the left or
// above counts twice, and one that touches both three times.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
void FWX_TEMPLATE_TABLE::find_near(const FWX_TEMPLATE& cell, int slack, std::vector<Near>& found) const {
  constexpr int kMarksAtOnce = 4;  // in a word
  const auto limit_slack = static_cast<uint16_t>(slack);
  std::array<uint16_t, kTemplateBlocks> cell_blocks;
  for (int block = 0; block < kTemplateBlocks; ++block) cell_blocks[block] = cell.block(block);
  for (std::size_t k = 0; k < groups_.size(); ++k) {
    std::array<Numbers, kTemplateBlocks> ones, twos;
    for (int block = 0; block < kTemplateBlocks; ++block) {
      const Numbers differing = groups_[k].blocks[block] ^ cell_blocks[block];
      const Numbers left = (differing & 0x7777) << 1 & differing;
      const Numbers above = differing << 4 & differing;
      ones[block] = differing ^ left ^ above;
      twos[block] = left | above;
    }
    // Bits are counted last: numbers are added bit by bit before, until few are left.
    std::array<Numbers, 4> more_twos;
    std::array<Numbers, 6> fours;
    std::array<Numbers, 2> eights;
    for (int i = 0; i < 3; ++i) {
      add_bits(ones[3 * i], ones[3 * i + 1], ones[3 * i + 2], more_twos[i]);
      add_bits(twos[3 * i], twos[3 * i + 1], twos[3 * i + 2], fours[i]);
    }
    add_bits(ones[0], ones[3], ones[6], more_twos[3]);
    add_bits(twos[0], twos[3], twos[6], fours[3]);
    add_bits(more_twos[0], more_twos[1], more_twos[2], fours[4]);
    add_bits(twos[0], more_twos[0], more_twos[3], fours[5]);
    for (int i = 0; i < 2; ++i) add_bits(fours[3 * i], fours[3 * i + 1], fours[3 * i + 2], eights[i]);

    Numbers distances{};
    add_count(ones[0], 0, distances);
    add_count(twos[0], 1, distances);
    for (int i = 0; i < 2; ++i) {
      add_count(fours[3 * i], 2, distances);
      add_count(eights[i], 3, distances);
    }
    distances = (distances & 0xFF) + (distances >> 8);
    const auto near =
        std::bit_cast<std::array<uint64_t, kAtOnce / kMarksAtOnce>>(distances < groups_[k].limits + limit_slack);
    for (std::size_t word = 0; word < near.size(); ++word) {
      for (uint64_t marks = near[word] & 0x0001'0001'0001'0001; marks != 0; marks &= marks - 1) {
        const int lane = static_cast<int>(kMarksAtOnce * word) + std::countr_zero(marks) / 16;
        const int index = static_cast<int>(kAtOnce * k) + lane;
        if (index < count_) found.push_back({index, distances[lane]});
      }
    }
  }
}

}  // namespace tevk
