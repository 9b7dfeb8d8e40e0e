#include "host/image/ink/ragged_print.h"

#include <algorithm>
#include <bit>

#include "host/base/lanes.h"
#include "host/image/bit_rows.h"
#include "host/image/gauss.h"

namespace tevk {
namespace {

constexpr int kRowStep = 2;
constexpr int kContrast = 40;  // levels
/// Ragged print has more teeth for each hundred pixels at the sides of strokes; other print hardly half as many.
constexpr int kLeastTeeth = 5;

constexpr double kSpread = 0.6;  // pixels
/// Strokes of dots are paler than full ones, by this factor.
constexpr int kPaleness = 18, kFull = 10;

/// 1 for each pixel that is clearly darker than another.
ByteLanes is_darker(ByteLanes pixels, ByteLanes others) { return (most_of(pixels, others) - pixels > kContrast) & 1; }

/// Teeth are pixels darker than all four around them.
bool is_ragged(const CImage& grey) {
  constexpr int kMostSteps = 255;  // that a byte can count
  const int end = grey.x_size() - kByteLaneCount;
  int64_t teeth = 0, sides = 0;
  for (int y = 1; y + 1 < grey.y_size(); y += kRowStep) {
    const uint8_t *above = grey.row(y - 1), *row = grey.row(y), *below = grey.row(y + 1);
    for (int x = 1; x < end;) {
      ByteLanes teeth_here{}, sides_here{};
      for (int step = 0; step < kMostSteps && x < end; ++step, x += kByteLaneCount) {
        const ByteLanes own = load_lanes(row + x), before = load_lanes(row + x - 1), behind = load_lanes(row + x + 1);
        const ByteLanes beside = least_of(before, behind);
        teeth_here += is_darker(own, least_of(beside, least_of(load_lanes(above + x), load_lanes(below + x))));
        sides_here += is_darker(own, most_of(before, behind));
      }
      teeth += sum_of(teeth_here);
      sides += sum_of(sides_here);
    }
  }
  return 100 * teeth > kLeastTeeth * sides;
}

/// The same in an image of 1 bit: there other print has hardly one.
constexpr int kLeastTeethOfInk = 2;

/// What lies to the left, or right, of each of 32 pixels.
uint32_t ink_before(const CImage& ink, int y, int i) {
  return row_word(ink.row(y), i) >> 1 | (i > 0 ? row_word(ink.row(y), i - 1) << 31 : 0);
}
uint32_t ink_behind(const CImage& ink, int y, int i) {
  return row_word(ink.row(y), i) << 1 | (4 * i + 4 < ink.bytes_per_line() ? row_word(ink.row(y), i + 1) >> 31 : 0);
}

/// 32 pixels of ink and what lies around each of them.
struct InkAround {
  uint32_t own, before, behind, above, below;
  uint32_t corners;  // ink at a corner above and at one below, as in a row of teeth

  InkAround(const CImage& ink, int y, int i)
      : own(row_word(ink.row(y), i)),
        before(ink_before(ink, y, i)),
        behind(ink_behind(ink, y, i)),
        above(row_word(ink.row(y - 1), i)),
        below(row_word(ink.row(y + 1), i)),
        corners((ink_before(ink, y - 1, i) | ink_behind(ink, y - 1, i)) &
                (ink_before(ink, y + 1, i) | ink_behind(ink, y + 1, i))) {}

  /// Specks around letters are none.
  uint32_t teeth() const { return own & ~(before | behind | above | below) & corners; }
  uint32_t sides() const { return own & ~(before & behind); }
  /// Pixels that have ink on two sides.
  uint32_t gaps() const { return (before & behind) | (above & below) | ((before | behind) & (above | below)); }
};

/// Goes through the words of 32 pixels that have rows above and below.
template <class Visit>
void for_words(const CImage& ink, int row_step, Visit visit) {
  for (int y = 1; y + 1 < ink.y_size(); y += row_step) {
    for (int i = 0; 4 * i < ink.bytes_per_line(); ++i) visit(y, i);
  }
}

void mend_ragged_ink(CImage& ink) {
  int64_t teeth = 0, sides = 0;
  for_words(ink, kRowStep, [&](int y, int i) {
    if (row_word(ink.row(y), i) == 0) return;
    const InkAround around(ink, y, i);
    teeth += std::popcount(around.teeth());
    sides += std::popcount(around.sides());
  });
  if (100 * teeth <= kLeastTeethOfInk * sides) return;
  const CImage ragged = ink;
  for_words(ragged, 1, [&](int y, int i) {
    const InkAround around(ragged, y, i);
    set_row_word(ink.row(y), i, around.own | around.gaps());
  });
}

}  // namespace

void mend_ragged_print(CImage& scan) {
  if (scan.bits_per_pixel() == 1) return mend_ragged_ink(scan);
  if (!is_ragged(scan)) return;
  scan = Gauss(scan, 3, kSpread);
  for (uint8_t& pixel : scan.data())
    pixel = static_cast<uint8_t>(255 - std::min((255 - pixel) * kPaleness / kFull, 255));
}

}  // namespace tevk
