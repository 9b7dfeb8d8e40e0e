#include "engine/fwx/contour_features.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace tevk {
namespace {

constexpr int kTooManyContours = 25;

/// Joins pixels that touch only at a corner, so that a contour runs round both.
void fill_diagonals(FwxInkRows& ink) {
  const int words = ink.words_per_row();
  for (int y = 0; y + 1 < ink.height(); ++y) {
    const uint64_t* row = ink.row(y);
    uint64_t* below = ink.row(y + 1);
    uint64_t corner = below[0] & ~row[0], corner_before = 0;
    for (int i = 0; i < words; ++i) {
      const uint64_t next_corner = i + 1 < words ? below[i + 1] & ~row[i + 1] : 0;
      const uint64_t beside = corner << 1 | corner_before >> 63 | corner >> 1 | next_corner << 63;
      below[i] |= row[i] & beside;
      corner_before = corner;
      corner = next_corner;
    }
  }
}

// Contours are walked along turning left on ink and right on white, and never out of the bitmap. From one pixel of ink
// to the next, that depends on nothing but the eight pixels around.

enum Heading : uint8_t { kRight, kDown, kLeft, kUp };
constexpr int kStepX[] = {1, 0, -1, 0};
constexpr int kStepY[] = {0, 1, 0, -1};

/// A pixel, its row in the upper half: both sides are added and compared at once.
using Point = int32_t;
constexpr Point point(int x, int y) { return y * 0x10000 + x; }
constexpr int x_of(Point at) { return at & 0xFFFF; }
constexpr int y_of(Point at) { return at >> 16; }

/// The way to the next ink.
struct InkStep {
  Point move : 24;
  uint32_t heading : 8;
};

/// Which sides of the bitmap a pixel touches.
enum BitmapSide : uint8_t { kNoSide, kFirstSide, kLastSide, kSidePlaces };

constexpr int kSurroundings = 512;  // of a pixel: three rows of three pixels, the upper left one lowest
constexpr int kMiddle = 1 << 4;

constexpr InkStep ink_step(int surroundings, int heading, int column_side, int row_side) {
  const auto is_inside = [](int at, int side) {
    return at >= (side == kFirstSide ? 1 : 0) && at <= (side == kLastSide ? 1 : 2);
  };
  int x = 1, y = 1;
  bool is_ink = true;
  do {
    heading = (heading + (is_ink ? 3 : 1)) % 4;
    while (!is_inside(x + kStepX[heading], column_side) || !is_inside(y + kStepY[heading], row_side)) {
      heading = (heading + 1) % 4;
    }
    x += kStepX[heading];
    y += kStepY[heading];
    is_ink = (surroundings >> (3 * y + x) & 1) != 0;
  } while (!is_ink);
  return {point(x - 1, y - 1), static_cast<uint32_t>(heading)};
}

using StepTable = std::array<InkStep, kSidePlaces * kSidePlaces * kSurroundings * 4>;
constexpr int step_index(int column_side, int row_side) {
  return (row_side * kSidePlaces + column_side) * kSurroundings * 4;
}
constexpr StepTable kSteps = [] {
  StepTable steps{};
  for (int row_side = 0; row_side < kSidePlaces; ++row_side) {
    for (int column_side = 0; column_side < kSidePlaces; ++column_side) {
      for (int i = 0; i < kSurroundings * 4; ++i) {
        if ((i / 4 & kMiddle) != 0) {
          steps[step_index(column_side, row_side) + i] = ink_step(i / 4, i % 4, column_side, row_side);
        }
      }
    }
  }
  return steps;
}();

/// Counts the directions of a contour, zone by zone.
class DirectionCount {
 public:
  static constexpr int kBins = kContourFeatures - 1;
  using Bins = std::array<int, kBins>;

  DirectionCount(int width, int height)
      : columns_{0, width / 3, 2 * width / 3, width}, rows_{0, height / 3, 2 * height / 3, height} {}

  void begin(Point start) {
    bins_ = {};
    column_ = zone(x_of(start), columns_);
    row_ = zone(y_of(start), rows_);
    enter_zone();
  }
  /// Both are at most two pixels apart.
  void count(Point from, Point to) {
    const int move = to - from + point(2, 2);
    ++bins_[zone_bins_ + kDirections[(move >> 13 | move) & 63]];
  }
  void count_if_near(Point from, Point to) {
    if (std::abs(x_of(from) - x_of(to)) < 3 && std::abs(y_of(from) - y_of(to)) < 3) count(from, to);
  }
  void follow(Point from, Point to) {
    constexpr uint32_t kSigns = 0x8000'8000;  // of x and of y
    if ((((from - first_) | (last_ - from)) & kSigns) == 0) return;
    follow(x_of(from), x_of(to), columns_, column_);
    follow(y_of(from), y_of(to), rows_, row_);
    enter_zone();
  }
  void add_to(Bins& sums) const {
    for (int i = 0; i < kBins; ++i) sums[i] += bins_[i];
  }

 private:
  using Bounds = std::array<int, 4>;

  /// By row and column, eight each, of which the middle stands for no movement.
  static constexpr std::array<uint8_t, 64> kDirections{3, 3, 2, 1, 1, 0, 0, 0, 3, 3, 2, 1, 1, 0, 0, 0, 4, 4, kBins,
                                                       0, 0, 0, 0, 0, 5, 5, 6, 7, 7, 0, 0, 0, 5, 5, 6, 7, 7};

  static int zone(int at, const Bounds& bounds) { return (at >= bounds[1]) + (at >= bounds[2]); }
  static void follow(int from, int to, const Bounds& bounds, int& zone) {
    if (from < bounds[zone]) {
      zone -= to < from;
    } else if (from >= bounds[zone + 1]) {
      zone += to > from;
    }
  }
  void enter_zone() {
    zone_bins_ = (3 * row_ + column_) * 8;
    first_ = point(columns_[column_], rows_[row_]);
    last_ = point(columns_[column_ + 1] - 1, rows_[row_ + 1] - 1);
  }

  Bounds columns_, rows_;
  // The zone that the contour is in
  int column_ = 0;
  int row_ = 0;
  int zone_bins_ = 0;
  Point first_ = 0;
  Point last_ = 0;
  std::array<int, 2 * kBins> bins_{};  // the second half takes what doesn't move
};

class ContourTracer {
 public:
  explicit ContourTracer(const FwxInkRows& ink)
      : ink_(ink),
        starts_(ink),
        most_points_(std::max(ink.width(), 4) * std::max(ink.height(), 4)),
        directions_(ink.width(), ink.height()),
        column_steps_(ink.width()),
        row_steps_(ink.height()) {
    for (int y = 0; y < ink.height(); ++y) {
      for (int i = 0; i < ink.words_per_row(); ++i) {
        const uint64_t right = ink.row(y)[i] >> 1 | (i + 1 < ink.words_per_row() ? ink.row(y)[i + 1] << 63 : 0);
        starts_.row(y)[i] = right & ~ink.row(y)[i];
      }
    }
    column_steps_.front() = step_index(kFirstSide, kNoSide);
    column_steps_.back() = step_index(kLastSide, kNoSide);
    row_steps_.front() = step_index(kNoSide, kFirstSide);
    row_steps_.back() = step_index(kNoSide, kLastSide);
  }

  /// Traces all contours from top to bottom: `take(points, directions)` gets each, and answers whether to go on.
  template <class Take>
  bool trace_all(Take take) {
    for (int y = 0; y < ink_.height(); ++y) {
      for (int i = 0; i < ink_.words_per_row(); ++i) {
        while (const uint64_t starts = starts_.row(y)[i]) {
          const int points = trace(point(64 * i + std::countr_zero(starts), y));
          if (!take(points, directions_)) return false;
        }
      }
    }
    return true;
  }

 private:
  /// Answers how many points the contour has, and counts its directions.
  int trace(Point start);

  const FwxInkRows& ink_;
  FwxInkRows starts_;  // of contours that weren't traced yet: ink with white to its left, column 0 in the lowest bit
  int most_points_;
  DirectionCount directions_;
  // Where the steps of a column and a row begin; both are added
  std::vector<uint16_t> column_steps_;
  std::vector<uint16_t> row_steps_;
};

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
int ContourTracer::trace(Point start) {
  static_assert(std::endian::native == std::endian::little, "rows are read from any byte on");
  const std::size_t row_bytes = sizeof(uint64_t) * ink_.words_per_row();
  const auto* const ink = reinterpret_cast<const uint8_t*>(ink_.row(-1));
  auto* const starts = reinterpret_cast<uint8_t*>(starts_.row(0));
  directions_.begin(start);
  Point second = start, before = start, at = start;
  int points = 1;
  int stays = 0;
  unsigned heading = kRight;
  for (;;) {
    const unsigned x = x_of(at), y = y_of(at);
    const std::size_t byte = y * row_bytes + x / 8;
    starts[byte] &= ~(1U << x % 8);
    unsigned surroundings = 0;
    for (int i = 0; i < 3; ++i) {
      uint16_t row;
      std::memcpy(&row, ink + byte + i * row_bytes, sizeof row);
      surroundings |= (row >> x % 8 & 7U) << 3 * i;
    }
    const InkStep step = kSteps[column_steps_[x] + row_steps_[y] + 4 * surroundings + heading];
    const Point next = at + step.move;
    heading = step.heading;
    if (next == start && (points == 1 ? heading == kRight : heading != kLeft)) break;
    if (next == at) {
      if (points == 1 && ++stays == 4) break;  // the only one, and there is no way back to the first heading
      continue;
    }
    if (points >= most_points_) break;
    if (++points == 2) {
      second = next;
    } else {
      directions_.count(before, next);
      directions_.follow(before, next);
    }
    before = at;
    at = next;
  }
  // Close the contour
  directions_.count_if_near(before, start);
  directions_.follow(before, start);
  directions_.count_if_near(at, second);
  return points;
}

}  // namespace

bool fwx_contour_features(FwxInkRows ink, std::span<uint8_t, kContourFeatures> features) {
  fill_diagonals(ink);
  const int too_short = std::max((ink.width() + ink.height()) / 7, 5);
  int contours = 0;
  int points = 0;
  DirectionCount::Bins bins{};
  const bool is_character = ContourTracer(ink).trace_all([&](int length, const DirectionCount& directions) {
    if (length <= too_short) return true;
    points += length;
    directions.add_to(bins);
    return ++contours < kTooManyContours;
  });
  if (!is_character || contours == 0) return false;

  const auto limited = [](int count) { return std::min(count, 255); };
  // Whole numbers below 2^16: a quotient is never rounded up to the next one
  const auto largest = static_cast<float>(std::max(limited(std::ranges::max(bins)), 1));
  std::ranges::transform(bins, features.begin(), [&](int count) {
    return static_cast<uint8_t>(static_cast<int>(static_cast<float>(limited(count) * 255) / largest));
  });
  const double length = points / (2.0 * ink.height());
  features.back() = length < 5 ? static_cast<uint8_t>(51 * length + 0.5) : 255;
  return true;
}

}  // namespace tevk
