#include "engine/fwx/ink_scaling.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace tevk {
namespace {

constexpr int kCoarseRows = 50;  // lower bitmaps have thinner strokes

/// Which part of a pixel must be covered with ink to make it black, in thousandths, by the percentage of ink.
using InkThresholds = std::array<int, 100>;

constexpr InkThresholds kCoarseThresholds = [] {
  InkThresholds thresholds{};
  for (int ink = 0; ink < 100; ++ink) {
    int threshold = 50 + 9 * ink;
    if (ink > 70) threshold += (1000 - 10 * ink) / 2;
    if (ink < 40) {
      threshold /= 2;
    } else if (ink < 60) {
      threshold -= 50;
    }
    thresholds[ink] = threshold;
  }
  return thresholds;
}();

constexpr InkThresholds kFineThresholds = [] {
  InkThresholds thresholds{};
  for (int ink = 0; ink < 100; ++ink) {
    thresholds[ink] = ink <= 25   ? ink + 5
                      : ink <= 50 ? 19 * ink - 450
                      : ink <= 70 ? 5 * ink + 250
                      : ink <= 90 ? 10 * ink - 100
                                  : 19 * ink - 910;
  }
  return thresholds;
}();

static_assert(kCoarseThresholds[39] == 200 && kCoarseThresholds[40] == 360 && kCoarseThresholds[71] == 834);
static_assert(kFineThresholds[26] == 44 && kFineThresholds[70] == 600 && kFineThresholds[99] == 971);

/// The covered area that makes a scaled pixel black; a whole one has as many units as the cell has pixels.
int ink_needed(const FwxInkRows& ink) {
  const int64_t size = int64_t{ink.width()} * ink.height();
  const int64_t percent = std::min<int64_t>((100 * ink.ink_in_rows(0, ink.height()) + size / 2) / size, 99);
  const int threshold = (ink.height() < kCoarseRows ? kCoarseThresholds : kFineThresholds)[percent];
  return std::max(static_cast<int>((size * threshold + 500) / 1000), 1);
}

// Sums of units may overflow, their differences don't.
using Part = uint32_t __attribute__((vector_size(16)));
constexpr int kParts = 3;
constexpr int kColumnsAtOnce = 4 * kParts;

/// A number for each of the columns that are scaled at once.
using Columns = std::array<Part, kParts>;

/// Apart from other steps, so that it is a single instruction.
Part least(Part a, Part b) { return a < b ? a : b; }

/// How much ink of a row lies to the left of each border.
Columns ink_left_of(const Columns& borders, const FwxInkRows& ink, int y, int units) {
  Columns sums{};
  // What lies to the left of a run's end, less what lies to the left of its start
  ink.for_edges(y, [&](int x) {
    const Part edge = Part{} + static_cast<uint32_t>(x * units);
    for (int i = 0; i < kParts; ++i) sums[i] = least(borders[i], edge) - sums[i];
  });
  return sums;
}

/// Scales one column after the other, some at once.
class ColumnScaler {
 public:
  ColumnScaler(const FwxInkRows& ink, FwxInkRows& scaled)
      : ink_(ink), scaled_(scaled), needed_(ink_needed(ink)), ink_before_(scaled.height()) {}

  // A pixel is as many units large as the answer has columns and rows, a scaled one as many as the cell has.
#ifdef __x86_64__
  [[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
  void
  scale_from(int first) {
    const int width = scaled_.width(), height = scaled_.height();
    const Part last_border = Part{} + width;
    Columns borders;
    for (int i = 0; i < kParts; ++i) {
      const Part border = Part{1, 2, 3, 4} + first + 4 * i;
      borders[i] = (border < last_border ? border : last_border) * ink_.width();
    }
    Columns above{}, to_last_border{};
    int row = 0;
    for (int y = 0; y < ink_.height(); ++y) {
      const Columns ink = ink_left_of(borders, ink_, y, width);
      for (int border = (row + 1) * ink_.height(); border <= (y + 1) * height; border += ink_.height()) {
        Columns covered;
        for (int i = 0; i < kParts; ++i) {
          const Part to_border = above[i] * height + ink[i] * (border - y * height);
          covered[i] = to_border - to_last_border[i];
          to_last_border[i] = to_border;
        }
        scaled_.add(first, row, black_pixels(covered, ink_before_[row]));
        ++row;
      }
      for (int i = 0; i < kParts; ++i) above[i] += ink[i];
    }
  }

 private:
  /// From the ink to the left of each column's end; `before` is that of the column before.
  uint64_t black_pixels(const Columns& covered, uint32_t& before) const {
    std::array<uint32_t, kColumnsAtOnce + 1> ends{before};
    std::memcpy(&ends[1], &covered, sizeof covered);
    Part marks{};
    for (int i = 0; i < kParts; ++i) {
      Part starts;
      std::memcpy(&starts, &ends[4 * i], sizeof starts);
      marks |= (covered[i] - starts >= needed_) & Part{1, 2, 4, 8} << 4 * i;
    }
    before = ends.back();
    return marks[0] | marks[1] | marks[2] | marks[3];
  }

  const FwxInkRows& ink_;
  FwxInkRows& scaled_;
  const uint32_t needed_;
  std::vector<uint32_t> ink_before_;  // in each row, of the columns that are done
};

}  // namespace

FwxInkRows fwx_ink_scale(const FwxInkRows& ink, int width, int height) {
  FwxInkRows scaled(width, height);
  if (ink.empty()) return scaled;
  ColumnScaler scaler(ink, scaled);
  for (int column = 0; column < width; column += kColumnsAtOnce) scaler.scale_from(column);
  return scaled;
}

}  // namespace tevk
