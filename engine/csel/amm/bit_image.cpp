/*
 * Lays packed images on each other at their middles and prices the pixels in which they differ,
 * against a prototype's masks or another sample. The measures go from cheap to dear:
 * `bitimg_least_misfit` compares row counts, `bitimg_misfit` counts differing pixels, and
 * `bitimg_misfit_bulk` takes that result and prices what is thick, within a budget. They rely on
 * what `measure_ink` or `take_measures` stored, which must be renewed after words change.
 * `bitimg_from_pixels` packs an image, and `bitimg_merge` takes samples into masks, ink by
 * intersection and stain by union.
 */
#include "engine/csel/amm/bit_image.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>

#include "host/base/lanes.h"
#include "host/image/bit_rows.h"

namespace tevk {
namespace {

/// What the runs of a byte cost where there were differences in the row above as well.
constexpr std::array<uint16_t, 256> kRunWeights = [] {
  // Indexed by the length of a run; a single pixel is free. The byte 01101110 has runs of 3 and 2
  // and weighs 9 + 4 = 13. Runs end at the byte's edge, so eight pixels split evenly over two
  // bytes weigh 16 + 16 and not 255.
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

/// Words of as many rows, one below the other.
using Rows [[gnu::vector_size(16)]] = uint32_t;
constexpr int kRowsAtOnce = sizeof(Rows) / sizeof(uint32_t);
// Loops step by this many rows and may read past a column's end. The margin has to take that up,
// or they would read the next column's pixels.
static_assert(kRowsAtOnce <= BIT_IMAGE::kMargin);

Rows rows_from(const uint32_t* first) {
  Rows rows;
  // Columns start at any word, so the address needn't have the alignment that a direct vector load
  // requires.
  std::memcpy(&rows, first, sizeof rows);
  return rows;
}

/// Whether there are pixels whose left neighbour in their byte is set as well.
bool has_pairs(Rows rows) {
  // The shift puts each pixel's left neighbour on it. The mask drops the top bit of every byte,
  // whose neighbour belongs to another byte, so that this agrees with `kRunWeights`: without pairs
  // all weights are 0.
  const auto pairs = std::bit_cast<Halves>(rows & rows >> 1 & 0x7F7F7F7F);
  return (pairs[0] | pairs[1]) != 0;
}

uint64_t two_words(const uint32_t* words) {
  uint64_t both;
  std::memcpy(&both, words, sizeof both);
  return both;
}

int run_weight(uint32_t word) {
  return kRunWeights[word & 0xFF] + kRunWeights[word >> 8 & 0xFF] + kRunWeights[word >> 16 & 0xFF] +
         kRunWeights[word >> 24];
}

/// The row of the other image that lies under the first row of this one.
int first_row_under(const BIT_IMAGE& image, const BIT_IMAGE& other, int shift) {
  // For heights of 20 and 12 and a shift of 2 this is 6 - 10 + 2 = -2: the first row lies two rows
  // above the other image, and row 2 lies on its row 0. The result may thus be negative, and
  // callers have to keep to rows that exist.
  return other.height() / 2 - image.height() / 2 + shift;
}

/// Counts for each of some images the pixels that it shares with a sample. They are as large, and the last one reaches
/// over the ink of the others.
template <std::size_t kCount>
std::array<int, kCount> shared_ink(const std::array<const BIT_IMAGE*, kCount>& images, int shift,
                                   const BIT_IMAGE& sample) {
  const BIT_IMAGE& widest = *images.back();
  const int sample_row = first_row_under(widest, sample, shift);
  // Only rows where both can have ink are visited; if there are none, the loop doesn't run and the
  // counts stay 0. The last step may go up to three rows past `bottom`, but there one side has no
  // ink, so nothing is added.
  const int top = std::max(widest.ink_top(), sample.ink_top() - sample_row);
  const int bottom = std::min(widest.ink_bottom(), sample.ink_bottom() - sample_row);
  const int reach = std::min(widest.reach(), sample.reach());
  std::array<int, kCount> shared{};
  for (int i = -reach; i <= reach; ++i) {
    for (int y = top; y < bottom; y += kRowsAtOnce) {
      const uint32_t* own = sample.column(i) + sample_row + y;
      for (std::size_t n = 0; n < kCount; ++n) {
        const uint32_t* others = images[n]->column(i) + y;
        for (int k = 0; k < kRowsAtOnce; k += 2) shared[n] += std::popcount(two_words(own + k) & two_words(others + k));
      }
    }
  }
  return shared;
}

/// The inked rows of an image's column, in the rows of the image that it lies on.
class Column {
 public:
  // The members are initialised in the order of their declaration: `bottom` needs `top`, and
  // `words_` needs both, so they mustn't be reordered. A column beyond the image's reach gets an
  // empty range and reads as paper.
  Column(const BIT_IMAGE& image, int i, int first_row)
      : top(image.ink_top() - first_row),
        bottom(std::abs(i) <= image.reach() ? image.ink_bottom() - first_row : top),
        words_(top < bottom ? image.column(i) + image.ink_top() : nullptr) {}
  uint32_t operator[](int y) const { return top <= y && y < bottom ? words_[y - top] : 0; }
  /// This row and those that follow; the one above can be read as well.
  const uint32_t* rows(int y) const {
    static constexpr std::array<uint32_t, 1 + kRowsAtOnce> kPaper{};
    // At y = bottom real words are still needed, because the row above is the last inked one.
    // Where y lies up to three rows before `top`, the pointer goes back into rows without ink or
    // the margin; with the row above that is at most four, just what the margin holds. Further
    // away, `kPaper` serves, whose first word stands for the row above.
    return y + kRowsAtOnce > top && y <= bottom && top < bottom ? words_ + (y - top) : &kPaper[1];
  }

  const int top;
  const int bottom;

 private:
  const uint32_t* words_;
};

/// The fewest pixels that can be more than one high and wide.
constexpr int kLeastBulk = 4;

/// Pays for differences that are more than a pixel high and wide.
template <class Mismatch>
int pay_for_thick(const Column& a, const Column& b, int top, int bottom, int budget, Mismatch mismatch) {
  // Once the budget is negative the rest is skipped, so a negative result tells only that it
  // didn't suffice, not by how much.
  for (int y = top; y < bottom && budget >= 0; y += kRowsAtOnce) {
    const uint32_t* of_a = a.rows(y);
    const uint32_t* of_b = b.rows(y);
    // A row keeps only the differences that are in the row above too, and the run weights then ask
    // for two side by side. A 2 by 2 square within a byte costs 4 once; one of 3 by 3 costs 9 in
    // its second and third rows, 18 in all. Lines one pixel thin cost nothing here.
    const Rows thick = mismatch(rows_from(of_a), rows_from(of_b)) & mismatch(rows_from(of_a - 1), rows_from(of_b - 1));
    if (!has_pairs(thick)) continue;
    for (int k = 0; k < kRowsAtOnce; ++k) budget -= run_weight(thick[k]);
  }
  return budget;
}

/// Pays for the thick ink that only the first image has, from the middle outwards: most of it is there.
int pay_for_missing(const BIT_IMAGE& ink, int ink_row, const BIT_IMAGE& other, int other_row, int budget) {
  const auto pay = [&](int i) {
    const Column column(ink, i, ink_row);
    // The rows of the first image's ink suffice, since `a & ~b` is 0 elsewhere. Where the other
    // image doesn't reach, its column reads as paper, so the ink there is paid for too.
    budget = pay_for_thick(column, {other, i, other_row}, column.top, column.bottom, budget,
                           [](Rows a, Rows b) { return a & ~b; });
  };
  pay(0);
  for (int i = 1; i <= ink.reach() && budget >= 0; ++i) {
    pay(-i);
    if (budget >= 0) pay(i);
  }
  return budget;
}

/// Makes an image of a mask and a sample that lies higher on it, as large as both, word by word: `merge(word or null,
/// sample's word or null)`.
template <class Merge>
BIT_IMAGE merged(const BIT_IMAGE& mask, int shift, const BIT_IMAGE& sample, Merge merge) {
  // The height grows to both sides alike, so that the middle stays in place. A mask and a sample
  // of 40 rows with a shift of 3 need 2 * (20 + 3) = 46; the sample then fills rows 0 to 39, or 6
  // to 45 with a shift of -3.
  const int height = std::max(mask.height(), 2 * (sample.height() / 2 + std::abs(shift)));
  BIT_IMAGE result(std::max(mask.width(), sample.width()), height);
  const int mask_row = first_row_under(result, mask, 0);
  const int sample_row = first_row_under(result, sample, shift);
  // Null says that the image doesn't reach here, which `in_either` must tell apart from a word of
  // paper.
  const auto word_of = [](const BIT_IMAGE& image, int i, int y) {
    return std::abs(i) <= image.reach() && y >= 0 && y < image.height() ? image.column(i) + y : nullptr;
  };
  for (int i = -result.reach(); i <= result.reach(); ++i) {
    for (int y = 0; y < height; ++y)
      result.column(i)[y] = merge(word_of(mask, i, y + mask_row), word_of(sample, i, y + sample_row));
  }
  result.measure_ink(0, height);
  return result;
}

/// Whether the mask reaches as far as a sample that lies higher on it.
bool covers(const BIT_IMAGE& mask, int shift, const BIT_IMAGE& sample) {
  // These are the bounds that `merged` grows to. Where the mask meets them it would keep its size,
  // so it can be changed in place without new memory.
  return mask.width() >= sample.width() && mask.height() >= 2 * (sample.height() / 2 + std::abs(shift));
}

void merge_covered(BIT_MASKS& masks, int shift, const BIT_IMAGE& sample) {
  const int sample_row = first_row_under(masks.ink, sample, shift);
  const int top = sample.ink_top() - sample_row, bottom = sample.ink_bottom() - sample_row;
  for (int i = -masks.ink.reach(); i <= masks.ink.reach(); ++i) {
    const Column inked(sample, i, sample_row);
    uint32_t* const ink = masks.ink.column(i);
    // Ink can only shrink, so its old rows are enough, and rows that the sample lacks are cleared
    // because `inked` gives 0 there. The stain can only grow, and just in the sample's rows. The
    // new measures below follow from that: a stain in rows 5 to 20 and a sample in 3 to 18 are
    // measured from 3 to 20.
    for (int y = masks.ink.ink_top(); y < masks.ink.ink_bottom(); ++y) ink[y] &= inked[y];
    uint32_t* const stain = masks.stain.column(i);
    for (int y = inked.top; y < inked.bottom; ++y) stain[y] |= inked[y];
  }
  masks.ink.measure_ink(masks.ink.ink_top(), masks.ink.ink_bottom());
  masks.stain.measure_ink(std::min(top, masks.stain.ink_top()), std::max(bottom, masks.stain.ink_bottom()));
}

// Where one image ends nothing can be common to both, so a word that isn't there counts as paper.
uint32_t in_both(const uint32_t* a, const uint32_t* b) { return a && b ? *a & *b : 0; }
/// What neither image reaches isn't known to be paper.
uint32_t in_either(const uint32_t* a, const uint32_t* b) { return a || b ? (a ? *a : 0) | (b ? *b : 0) : ~0U; }

}  // namespace

int InkProfile::difference(int shift, const InkProfile& other) const {
  // The counts have `kMostShift` spare rows at each end, so up to that shift the index stays
  // inside. For more, 0 is still a valid lower bound: it rules nothing out.
  if (std::abs(shift) > kMostShift) return 0;
  const uint8_t* own = counts_.data() + kMostShift + shift;
  const uint8_t* others = other.counts_.data() + kMostShift;
  int sum = 0;
  for (int i = 0; i < kRows; ++i) sum += std::abs(own[i] - others[i]);
  return sum;
}

int InkProfile::difference(int shift, const InkProfile& least, const InkProfile& most) const {
  if (std::abs(shift) > kMostShift) return 0;
  const uint8_t* own = counts_.data() + kMostShift + shift;
  int sum = 0;
  for (int i = 0; i < kRows; ++i) {
    const uint8_t from = least.counts_[i + kMostShift], to = most.counts_[i + kMostShift];
    // The count is moved to the nearest one allowed. Between 12 and 20, a row of 15 costs nothing,
    // one of 10 costs 2 and one of 25 costs 5.
    const uint8_t capped = own[i] < to ? own[i] : to;
    const uint8_t fitting = capped > from ? capped : from;
    sum += std::abs(own[i] - fitting);
  }
  return sum;
}

BIT_IMAGE::BIT_IMAGE(int width, int height)
    : width_(width), height_(height), reach_((width + 31) / 64), words_(begin_of(reach_ + 1)) {}

void BIT_IMAGE::measure_ink(int from, int to) {
  // Without ink, top and bottom both stay at `to`, an empty range that makes later loops do
  // nothing.
  int top = to, bottom = to, count = 0;
  InkProfile profile;
  const int middle = height_ / 2, words_beside = 2 * reach_;
  const uint32_t* const first = column(-reach_);
  const int to_next = height_ + kMargin;
  for (int y = from; y < to; ++y) {
    int pixels = std::popcount(first[y]);
    for (int i = 1; i <= words_beside; ++i) pixels += std::popcount(first[y + i * to_next]);
    if (pixels == 0) continue;
    if (count == 0) top = y;
    bottom = y + 1;
    count += pixels;
    profile.set(y - middle, pixels);
  }
  ink_top_ = top;
  ink_bottom_ = bottom;
  ink_count_ = count;
  profile_ = profile;
}

void BIT_IMAGE::take_measures(const BIT_IMAGE& other) {
  ink_count_ = other.ink_count_;
  ink_top_ = other.ink_top_;
  ink_bottom_ = other.ink_bottom_;
  profile_ = other.profile_;
}

BIT_IMAGE bitimg_from_pixels(const PIXELS& image, I2COORD anchor, const BIT_IMAGE* beside) {
  const int width = image.x_size(), height = image.y_size();
  // The larger side is doubled, so the anchor ends up just before the middle. With 10 pixels and
  // the anchor at 3 the size is 2 * max(4, 6) = 12, the image starts at 6 - 1 - 3 = 2 and the
  // anchor lies at 5. An anchor outside only makes the size larger.
  const auto reach_around = [](int at, int size) { return 2 * std::max(at + 1, size - at - 1); };
  BIT_IMAGE bits(reach_around(anchor.x, width), reach_around(anchor.y, height));
  const int left = 16 * (2 * bits.reach() + 1) - 1 - anchor.x;
  const int top = bits.height() / 2 - 1 - anchor.y;
  const int first = left / 32 - bits.reach();
  const int shift = left % 32;
  const int words = (width + 31) / 32;
  for (int i = 0; i < words; ++i) {
    // Bits after the last pixel are cut off, as they would count as ink. A width of 10 keeps the
    // upper 10 bits; one of 32 keeps them all.
    const uint32_t wanted = i + 1 < words ? ~0U : ~0U << (31 - (width - 1) % 32);
    uint32_t* to = bits.column(first + i) + top;
    for (int y = 0; y < height; ++y) to[y] |= (row_word(image.image_data(0, y), i) & wanted) >> shift;
    // With a shift of 0 nothing is left over, and shifting by 32 would be undefined. In the last
    // column the left-over bits hold no pixel of the image, and there is no next column to write
    // to.
    if (shift == 0 || first + i == bits.reach()) continue;
    to = bits.column(first + i + 1) + top;
    for (int y = 0; y < height; ++y) to[y] |= (row_word(image.image_data(0, y), i) & wanted) << (32 - shift);
  }
  beside ? bits.take_measures(*beside) : bits.measure_ink(top, top + height);
  return bits;
}

void bitimg_merge(BIT_MASKS& masks, int shift, const BIT_IMAGE& sample) {
  if (covers(masks.ink, shift, sample)) return merge_covered(masks, shift, sample);
  // This must be asked before the ink is replaced. `is_empty` means that there are no words yet,
  // not that no ink is left. The first sample has to be taken over as it is: intersected with
  // nothing, the ink would stay blank for good.
  const bool is_first = masks.ink.is_empty();
  masks.ink = merged(masks.ink, shift, sample, [is_first](const uint32_t* mask, const uint32_t* ink) {
    return is_first ? (ink ? *ink : 0) : in_both(mask, ink);
  });
  masks.stain = merged(masks.stain, shift, sample, in_either);
}

void bitimg_merge(BIT_MASKS& masks, const BIT_MASKS& others) {
  if (masks.ink.is_empty()) {
    masks = others;
    return;
  }
  masks.ink = merged(masks.ink, 0, others.ink, in_both);
  masks.stain = merged(masks.stain, 0, others.stain, in_either);
}

int bitimg_least_misfit(const BIT_MASKS& masks, int shift, const BIT_IMAGE& sample) {
  return sample.profile().difference(shift, masks.ink.profile(), masks.stain.profile());
}

MISFIT bitimg_misfit(const BIT_MASKS& masks, int shift, const BIT_IMAGE& sample) {
  // The order matters: `shared_ink` takes its rows from the last image, and the stain reaches over
  // the ink.
  const auto [inked, stained] = shared_ink(std::array{&masks.ink, &masks.stain}, shift, sample);
  return {masks.ink.ink_count() - inked, sample.ink_count() - stained};
}

int bitimg_misfit_bulk(const BIT_MASKS& masks, int shift, const BIT_IMAGE& sample, const MISFIT& misfit, int budget) {
  const int sample_row = first_row_under(masks.ink, sample, shift);
  int rest = budget;
  if (misfit.missing >= kLeastBulk) rest = pay_for_missing(masks.ink, 0, sample, sample_row, rest);
  // Missing ink has been paid for from the same budget, so this runs only if some is left. With a
  // budget of 20 and a price of 30, `rest` ends at -10 and 30 is returned, which is above the
  // budget as promised.
  if (misfit.extra >= kLeastBulk && rest >= 0) rest = pay_for_missing(sample, sample_row, masks.stain, 0, rest);
  return budget - rest;
}

int bitimg_least_misfit(const BIT_IMAGE& other, int shift, const BIT_IMAGE& sample) {
  return sample.profile().difference(shift, other.profile());
}

MISFIT bitimg_misfit(const BIT_IMAGE& other, int shift, const BIT_IMAGE& sample) {
  const auto [shared] = shared_ink(std::array{&other}, shift, sample);
  return {other.ink_count() - shared, sample.ink_count() - shared};
}

int bitimg_misfit_bulk(const BIT_IMAGE& other, int shift, const BIT_IMAGE& sample, const MISFIT& misfit, int budget) {
  // Here missing and extra pixels are priced together by `a ^ b`, so one beside the other can form
  // a thick spot. That is why their sum is tested and the rows of both images are gone through.
  if (misfit.pixels() < kLeastBulk) return 0;
  const int sample_row = first_row_under(other, sample, shift);
  const int top = std::min(other.ink_top(), sample.ink_top() - sample_row);
  const int bottom = std::max(other.ink_bottom(), sample.ink_bottom() - sample_row);
  const int reach = std::max(other.reach(), sample.reach());
  int rest = budget;
  for (int i = -reach; i <= reach && rest >= 0; ++i) {
    rest =
        pay_for_thick({other, i, 0}, {sample, i, sample_row}, top, bottom, rest, [](Rows a, Rows b) { return a ^ b; });
  }
  return budget - rest;
}

}  // namespace tevk
