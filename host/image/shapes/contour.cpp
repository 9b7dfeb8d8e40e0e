#include "host/image/shapes/contour.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "host/image/image.h"
#include "host/image/shapes/contour_ledges.h"

namespace tevk {
namespace {

static_assert(std::endian::native == std::endian::little, "bytes of a row become words with the first pixels lowest");

constexpr int kWordPixels = 64;

/// A row of pixels inside the box: the leftmost in the lowest bit of word 0, and words of paper on both sides.
class BitRow {
 public:
  explicit BitRow(int width) : width_(width), words_((width + kWordPixels - 1) / kWordPixels + 2) {}

  int size() const { return static_cast<int>(words_.size()) - 2; }
  uint64_t operator[](int word) const { return words_[word + 1]; }

  void load(const uint8_t* row, int left) {
    const int shift = left % 8;
    uint64_t* words = words_.data() + 1;
    words[size() - 1] = 0;
    std::memcpy(words, row + left / 8, (shift + width_ + 7) / 8);
    for (int i = 0; i <= size(); ++i) words[i] = with_bytes_turned(words[i]);
    if (shift) {
      for (int i = 0; i < size(); ++i) words[i] = words[i] >> shift | words[i + 1] << (kWordPixels - shift);
    }
    words[size()] = 0;
    if (width_ % kWordPixels) words[size() - 1] &= (uint64_t{1} << width_ % kWordPixels) - 1;
  }
  void clear() { std::ranges::fill(words_, 0); }

  /// The end of the nearest run of ink, or of paper, left of x; 0 when there is none.
  int end_of_previous(bool ink, int x) const {
    const uint64_t turn = ink ? 0 : ~uint64_t{0};
    int word = x / kWordPixels;
    uint64_t bits = ((*this)[word] ^ turn) & ((uint64_t{1} << x % kWordPixels) - 1);
    while (bits == 0 && word > 0) bits = (*this)[--word] ^ turn;
    return bits ? word * kWordPixels + std::bit_width(bits) : 0;
  }

 private:
  static uint64_t with_bytes_turned(uint64_t w) {
    w = (w >> 4 & 0x0F0F0F0F0F0F0F0F) | (w & 0x0F0F0F0F0F0F0F0F) << 4;
    w = (w >> 2 & 0x3333333333333333) | (w & 0x3333333333333333) << 2;
    return (w >> 1 & 0x5555555555555555) | (w & 0x5555555555555555) << 1;
  }

  int width_;
  std::vector<uint64_t> words_;
};

/// Left or right ends of ledges in one word of pixels.
struct EndWord {
  uint64_t ends;
  uint64_t up;  // where the border goes on upwards
  int x;        // of the lowest bit
};

/// The ends of a row one after the other. Goes from word to word without a branch, which couldn't be foretold.
class EndStream {
 public:
  explicit EndStream(const EndWord* word) : word_(word), ends_(word->ends) {}

  bool at_end() const { return ends_ == 0; }
  int16_t x() const { return static_cast<int16_t>(word_->x + std::countr_zero(ends_)); }
  bool up() const { return word_->up >> std::countr_zero(ends_) & 1; }
  void next() {
    const uint64_t rest = ends_ & (ends_ - 1);
    const uint64_t word_is_done = rest == 0;
    ends_ = rest | (word_[1].ends & -word_is_done);
    word_ += word_is_done;
  }

 private:
  const EndWord* word_;
  uint64_t ends_;
};

/// Finds the ledges between two rows: the longest stretches with ink on one side and paper on the other.
class LedgeFinder {
 public:
  explicit LedgeFinder(int width)
      : unequal_words_(width / kWordPixels + 2),
        left_ends_(width / kWordPixels + 2),
        right_ends_(width / kWordPixels + 2),
        ledges_(width) {}

  std::span<const LedgeShape> find(const BitRow& above, const BitRow& below) {
    int unequal = 0;
    for (int word = 0; word < below.size(); ++word) {
      unequal_words_[unequal] = word;
      unequal += above[word] != below[word];
    }
    EndWord* left_end = left_ends_.data();
    EndWord* right_end = right_ends_.data();
    for (int i = 0; i < unequal; ++i) {
      const int word = unequal_words_[i];
      const int x = word * kWordPixels;
      const uint64_t a = above[word], b = below[word];
      *left_end = ends_in_word(a, b, a << 1 | above[word - 1] >> 63, b << 1 | below[word - 1] >> 63, x);
      left_end += left_end->ends != 0;
      *right_end = ends_in_word(a, b, a >> 1 | above[word + 1] << 63, b >> 1 | below[word + 1] << 63, x + 1);
      right_end += right_end->ends != 0;
    }
    left_end->ends = right_end->ends = 0;

    std::size_t count = 0;
    EndStream right(right_ends_.data());
    for (EndStream left(left_ends_.data()); !left.at_end(); left.next(), right.next()) {
      const int x = left.x();
      ledges_[count++] = {left.x(), right.x(), static_cast<bool>(below[x / kWordPixels] >> x % kWordPixels & 1),
                          left.up(), right.up()};
    }
    return std::span(ledges_).first(count);
  }

 private:
  /// `next_a` and `next_b` hold for each pixel its neighbour on the side of the ends that are looked for.
  static EndWord ends_in_word(uint64_t a, uint64_t b, uint64_t next_a, uint64_t next_b, int x) {
    // The border of ink goes on upwards along other ink, also from corner to corner; that of paper doesn't.
    return {(a ^ b) & ((a ^ next_a) | (b ^ next_b)), (b & next_a) | (a & ~next_b), x};
  }

  std::vector<int> unequal_words_;
  std::vector<EndWord> left_ends_, right_ends_;
  std::vector<LedgeShape> ledges_;
};

}  // namespace

CONTOUR_TREE trace_contours(const PIXELS& image, const I2BOX& wanted, bool (*is_cancelled)()) {
  const I2BOX box = clipped_to(image, wanted);
  if (box.width() <= 0 || box.height() <= 0) return {};
  LedgeNet net(box);
  LedgeFinder finder(box.width());
  BitRow above(box.width()), below(box.width());
  for (int y = box.top; y <= box.bottom; ++y) {
    if (is_cancelled && is_cancelled()) return {};
    if (y < box.bottom) {
      below.load(image.image_data(0, y), box.left);
    } else {
      below.clear();
    }
    for (const LedgeNet::Top& top : net.add_row(y, finder.find(above, below))) {
      // Left of new ink ends other ink; left of a new hole begins the ink around it.
      net.set_beside(top, below.end_of_previous(top.inside_below, top.x));
    }
    std::swap(above, below);
  }
  return net.finish();
}

}  // namespace tevk
