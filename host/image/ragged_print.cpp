#include "host/image/ragged_print.h"

#include <algorithm>

#include "host/base/lanes.h"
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

}  // namespace

void mend_ragged_print(CImage& grey) {
  if (!is_ragged(grey)) return;
  grey = Gauss(grey, 3, kSpread);
  for (uint8_t& pixel : grey.data())
    pixel = static_cast<uint8_t>(255 - std::min((255 - pixel) * kPaleness / kFull, 255));
}

}  // namespace tevk
