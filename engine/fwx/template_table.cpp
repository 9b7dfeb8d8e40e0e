#include "engine/fwx/template_table.h"

#include <bit>

namespace tevk {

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
    Numbers bytes{};  // two sums to a number
    for (int block = 0; block < kTemplateBlocks; ++block) {
      const Numbers differing = groups_[k].blocks[block] ^ cell_blocks[block];
      const Numbers left = (differing & 0x7777) << 1 & differing;
      const Numbers above = differing << 4 & differing;
      Numbers ones = differing ^ left ^ above;
      Numbers twos = left | above;
      ones -= ones >> 1 & 0x5555;
      twos -= twos >> 1 & 0x5555;
      const Numbers nibbles = (ones & 0x3333) + (ones >> 2 & 0x3333) + 2 * ((twos & 0x3333) + (twos >> 2 & 0x3333));
      bytes += (nibbles & 0x0F0F) + (nibbles >> 4 & 0x0F0F);
    }
    const Numbers distances = (bytes & 0xFF) + (bytes >> 8);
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
