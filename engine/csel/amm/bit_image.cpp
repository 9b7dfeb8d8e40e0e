#include "engine/csel/amm/bit_image.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstring>
#include <functional>

#include "host/image/bit_rows.h"

namespace tevk {
namespace {

constexpr uint32_t kPaper = ~0U;

/// What the runs of a byte cost where there were differences in the row above as well.
constexpr std::array<uint16_t, 256> kRunWeights = [] {
  constexpr std::array<uint16_t, 9> kByLength = {0, 0, 4, 9, 16, 32, 64, 128, 255};
  std::array<uint16_t, 256> weights{};
  for (unsigned byte = 0; byte < 256; ++byte) {
    for (unsigned rest = byte; rest != 0;) {
      rest >>= std::countr_zero(rest);
      const int length = std::countr_one(rest);
      weights[byte] += kByLength[length];
      rest >>= length;
    }
  }
  return weights;
}();

int run_weight(uint32_t word) {
  if (word == 0) return 0;
  return kRunWeights[word & 0xFF] + kRunWeights[word >> 8 & 0xFF] + kRunWeights[word >> 16 & 0xFF] +
         kRunWeights[word >> 24];
}

/// A column of an image in the rows of the one that it lies on, with paper beyond its ends.
class Column {
 public:
  Column(const BIT_IMAGE& image, int i, int first_row)
      : begin(-first_row), end(std::abs(i) <= image.reach() ? image.height() - first_row : begin) {
    if (begin < end) words_ = image.column(i);
  }
  uint32_t operator[](int y) const { return begin <= y && y < end ? word(y) : kPaper; }
  // Without a look at the ends
  uint32_t word(int y) const { return words_[y - begin]; }
  uint64_t two_words(int y) const {
    uint64_t words;
    std::memcpy(&words, words_ + (y - begin), sizeof words);
    return words;
  }

  const int begin;
  const int end;

 private:
  const uint32_t* words_ = nullptr;
};

/// How many pixels `mismatch` finds in the rows that all columns have. Costs are at least as much, and take much longer
/// to tell.
template <class Mismatch, class... Columns>
int count_pixels(Mismatch mismatch, const Columns&... columns) {
  int y = std::max({columns.begin...});
  const int end = std::min({columns.end...});
  int count = 0;
  for (; y + 1 < end; y += 2) count += std::popcount(mismatch(columns.two_words(y)...));
  return y < end ? count + std::popcount(mismatch(columns.word(y)...)) : count;
}

/// Pays for the pixels in which two columns differ by `mismatch`, from the top down.
template <class Mismatch>
int pay_for_column(const Column& a, const Column& b, int from, int to, int budget, Mismatch mismatch) {
  uint32_t above = 0;
  const auto pay = [&](int first, int last, auto pixels_of) {
    for (int y = first; y < last; ++y) {
      const uint32_t pixels = pixels_of(y);
      if (pixels != 0) {
        budget -= std::popcount(pixels) + run_weight(pixels & above);
        if (budget < 0) return;
      }
      above = pixels;
    }
  };
  const int both = std::min(std::max({from, a.begin, b.begin}), to);
  const int both_end = std::max(std::min({to, a.end, b.end}), both);
  const auto beyond = [&](int y) { return mismatch(a[y], b[y]); };
  pay(from, both, beyond);
  if (budget >= 0) pay(both, both_end, [&](int y) { return mismatch(a.word(y), b.word(y)); });
  if (budget >= 0) pay(both_end, to, beyond);
  return budget;
}

/// The row of the other image that lies under the first row of this one.
int first_row_under(const BIT_IMAGE& image, const BIT_IMAGE& other, int shift) {
  return other.height() / 2 - image.height() / 2 + shift;
}

/// Room for a sample that lies `shift` rows higher, and where the mask's old rows stand in it.
BIT_IMAGE grown_mask(const BIT_IMAGE& mask, int shift, const BIT_IMAGE& sample) {
  const int height = std::max(mask.height(), 2 * (sample.height() / 2 + std::abs(shift)));
  return {std::max(mask.width(), sample.width()), height};
}

/// Fills a mask word by word: `merge(old word or null, sample's word or null)`.
template <class Merge>
void merge_sample(BIT_IMAGE& mask, int shift, const BIT_IMAGE& sample, Merge merge) {
  BIT_IMAGE merged = grown_mask(mask, shift, sample);
  const int old_row = first_row_under(merged, mask, 0);
  const int sample_row = first_row_under(merged, sample, shift);
  const auto word_of = [](const BIT_IMAGE& image, int i, int y) {
    return std::abs(i) <= image.reach() && y >= 0 && y < image.height() ? image.column(i) + y : nullptr;
  };
  for (int i = -merged.reach(); i <= merged.reach(); ++i) {
    for (int y = 0; y < merged.height(); ++y)
      merged.column(i)[y] = merge(word_of(mask, i, y + old_row), word_of(sample, i, y + sample_row));
  }
  mask = std::move(merged);
}

}  // namespace

BIT_IMAGE::BIT_IMAGE(int width, int height)
    : width_(width),
      height_(height),
      reach_((width + 31) / 64),
      words_(static_cast<std::size_t>(2 * reach_ + 1) * height) {}

BIT_IMAGE bitimg_from_pixels(const PIXELS& image, I2COORD anchor) {
  const int width = image.x_size(), height = image.y_size();
  const auto reach_around = [](int at, int size) { return 2 * std::max(at + 1, size - at - 1); };
  BIT_IMAGE bits(reach_around(anchor.x, width), reach_around(anchor.y, height));
  std::fill_n(bits.column(-bits.reach()), bits.word_count(), kPaper);
  const int left = 16 * (2 * bits.reach() + 1) - 1 - anchor.x;
  const int top = bits.height() / 2 - 1 - anchor.y;
  const int first = left / 32 - bits.reach();
  const int words = (width + 31) / 32;
  const uint32_t last_pixels = kPaper << (31 - (width - 1) % 32);
  for (int y = 0; y < height; ++y) {
    for (int i = 0; i < words; ++i) {
      const uint32_t ink = row_word(image.image_data(0, y), i) & (i + 1 == words ? last_pixels : kPaper);
      if (ink == 0) continue;
      bits.column(first + i)[top + y] &= ~(ink >> (left % 32));
      const uint32_t rest = left % 32 == 0 ? 0 : ink << (32 - left % 32);
      if (rest != 0) bits.column(first + i + 1)[top + y] &= ~rest;
    }
  }
  return bits;
}

int bitimg_count(const BIT_IMAGE& image) {
  int count = 0;
  const uint32_t* words = image.column(-image.reach());
  for (int i = 0; i < image.word_count(); ++i) count += std::popcount(words[i]);
  return count;
}

void bitimg_merge_ink(BIT_IMAGE& ink_mask, int shift, const BIT_IMAGE& sample) {
  const bool is_first = ink_mask.is_empty();
  merge_sample(ink_mask, shift, sample, [is_first](const uint32_t* mask, const uint32_t* paper) {
    if (!paper || (!mask && !is_first)) return 0U;
    return is_first ? ~*paper : *mask & ~*paper;
  });
}

void bitimg_merge_paper(BIT_IMAGE& paper_mask, int shift, const BIT_IMAGE& sample) {
  merge_sample(paper_mask, shift, sample, [](const uint32_t* mask, const uint32_t* paper) {
    if (!mask && !paper) return 0U;
    return (mask ? *mask : kPaper) & (paper ? *paper : kPaper);
  });
}

int bitimg_least_cost(const BIT_IMAGE& ink_mask, const BIT_IMAGE& paper_mask, int shift, const BIT_IMAGE& sample) {
  const int sample_row = first_row_under(ink_mask, sample, shift);
  const int paper_row = first_row_under(ink_mask, paper_mask, 0);
  const int reach = std::min({ink_mask.reach(), paper_mask.reach(), sample.reach()});
  int count = 0;
  for (int i = -reach; i <= reach; ++i) {
    count += count_pixels([](auto ink, auto paper, auto image) { return (ink & image) | (paper & ~image); },
                          Column(ink_mask, i, 0), Column(paper_mask, i, paper_row), Column(sample, i, sample_row));
  }
  return count;
}

int bitimg_missing_ink(const BIT_IMAGE& ink_mask, int shift, const BIT_IMAGE& sample, int budget) {
  const int sample_row = first_row_under(ink_mask, sample, shift);
  for (int i = -ink_mask.reach(); i <= ink_mask.reach() && budget >= 0; ++i) {
    budget = pay_for_column({ink_mask, i, 0}, {sample, i, sample_row}, 0, ink_mask.height(), budget,
                            [](auto ink, auto paper) { return ink & paper; });
  }
  return budget;
}

int bitimg_extra_ink(const BIT_IMAGE& paper_mask, int shift, const BIT_IMAGE& sample, int budget) {
  const int mask_row = -first_row_under(paper_mask, sample, shift);
  for (int i = -sample.reach(); i <= sample.reach() && budget >= 0; ++i) {
    budget = pay_for_column({paper_mask, i, mask_row}, {sample, i, 0}, 0, sample.height(), budget,
                            [](auto mask, auto paper) { return mask & ~paper; });
  }
  return budget;
}

int bitimg_difference(const BIT_IMAGE& first, int shift, const BIT_IMAGE& second, int budget) {
  const int second_row = first_row_under(first, second, shift);
  const int from = std::min(0, -second_row);
  const int to = std::max(first.height(), second.height() - second_row);
  const int reach = std::max(first.reach(), second.reach());
  for (int i = -reach; i <= reach && budget >= 0; ++i) {
    const Column on(first, i, 0), under(second, i, second_row);
    if (const int least = count_pixels(std::bit_xor(), on, under); least > budget) return budget - least;
    budget = pay_for_column(on, under, from, to, budget, std::bit_xor());
  }
  return budget;
}

}  // namespace tevk
