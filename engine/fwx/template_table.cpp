#include "engine/fwx/template_table.h"

namespace tevk {
namespace {

constexpr int kBlockPixels = 16;
constexpr int kBlockSide = 4;
constexpr int kWordBits = 64;

// Numbers lie across vectors: the first one holds the lowest bit of each, the next one the second bit, and so on.

/// Adds two bits to a sum of the same weight.
template <class Bits>
inline void add_bits(Bits& sum, const Bits& a, const Bits& b, Bits& carry) {
  const Bits half = a ^ b;
  carry = (a & b) | (half & sum);
  sum ^= half;
}

template <class Bits>
void set_bit(Bits& bits, int lane) {
  bits[lane / kWordBits] |= uint64_t{1} << lane % kWordBits;
}

}  // namespace

void FWX_TEMPLATE_TABLE::add(const FWX_TEMPLATE& bits, int limit) {
  const int lane = count_++ % kAtOnce;
  Group& group = lane == 0 ? groups_.emplace_back() : groups_.back();
  for (int i = 0; i < kTemplatePixels; ++i) {
    if ((bits.words[i / 64] >> (63 - i % 64) & 1) != 0) set_bit(group.pixels[i], lane);
  }
  for (int i = 0; i < kDistanceBits; ++i) {
    if ((limit >> i & 1) != 0) set_bit(group.limits[i], lane);
  }
}

// The distances are those of `fwx_template_distance`: of the differing pixels, one that touches another to the left or
// above counts twice, and one that touches both three times.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
void FWX_TEMPLATE_TABLE::find_near(const FWX_TEMPLATE& cell, int slack, std::vector<Near>& found) const {
  std::array<uint64_t, kTemplatePixels> ink;  // all bits of a pixel's number
  for (int i = 0; i < kTemplatePixels; ++i)
    ink[i] = static_cast<uint64_t>(static_cast<int64_t>(cell.words[i / 64] << i % 64) >> 63);
  for (std::size_t k = 0; k < groups_.size(); ++k) {
    const Group& group = groups_[k];
    std::array<Bits, kDistanceBits> distance{};
    for (int block = 0; block < kTemplateBlocks; ++block) {
      std::array<Bits, kBlockSide> above{};
      std::array<Bits, 6> eights;
      Bits waiting{};  // fours of the row before
#pragma GCC unroll 4
      for (int y = 0; y < kBlockSide; ++y) {
        Bits left{};
        std::array<Bits, 2> twos, fours;
#pragma GCC unroll 4
        for (int pair = 0; pair < 2; ++pair) {
          std::array<Bits, 2> pixel_ones, pixel_twos;
#pragma GCC unroll 4
          for (int i = 0; i < 2; ++i) {
            const int x = 2 * pair + i;
            const int pixel = kBlockPixels * block + kBlockSide * y + x;
            const Bits differing = group.pixels[pixel] ^ ink[pixel];
            pixel_ones[i] = differing & ~(left ^ above[x]);
            pixel_twos[i] = differing & (left | above[x]);
            left = above[x] = differing;
          }
          add_bits(distance[0], pixel_ones[0], pixel_ones[1], twos[pair]);
          add_bits(distance[1], pixel_twos[0], pixel_twos[1], fours[pair]);
        }
        if (y % 2 == 0) {
          add_bits(distance[2], fours[0], fours[1], eights[3 * (y / 2)]);
          add_bits(distance[1], twos[0], twos[1], waiting);
        } else {
          add_bits(distance[2], fours[0], waiting, eights[3 * (y / 2) + 1]);
          add_bits(distance[1], twos[0], twos[1], waiting);
          add_bits(distance[2], fours[1], waiting, eights[3 * (y / 2) + 2]);
        }
      }
      std::array<Bits, 4> sixteens{};
      for (int i = 0; i < 3; ++i) add_bits(distance[3], eights[2 * i], eights[2 * i + 1], sixteens[i]);
      std::array<Bits, 2> carries;
      for (int i = 0; i < 2; ++i) add_bits(distance[4], sixteens[2 * i], sixteens[2 * i + 1], carries[i]);
      Bits carry;
      add_bits(distance[5], carries[0], carries[1], carry);
      for (int i = 6; i < kDistanceBits; ++i) {
        const Bits sum = distance[i] ^ carry;
        carry &= distance[i];
        distance[i] = sum;
      }
    }

    // Compares from the lowest bit on: what the higher ones say counts more
    Bits near{}, carry{};
    for (int i = 0; i < kDistanceBits; ++i) {
      Bits limit = group.limits[i];
      add_bits(limit, carry, Bits{} - static_cast<uint64_t>(slack >> i & 1), carry);
      near = (limit & ~distance[i]) | (near & ~(limit ^ distance[i]));
    }
    for (int word = 0; word < kAtOnce / kWordBits; ++word) {
      for (uint64_t marks = near[word]; marks != 0; marks &= marks - 1) {
        const int lane = std::countr_zero(marks);
        const int index = static_cast<int>(kAtOnce * k) + kWordBits * word + lane;
        if (index >= count_) return;
        int number = 0;
        for (int i = 0; i < kDistanceBits; ++i) number |= static_cast<int>(distance[i][word] >> lane & 1) << i;
        found.push_back({index, number});
      }
    }
  }
}

}  // namespace tevk
