#include "engine/fwx/networks/contour_features.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace tevk {
namespace {

constexpr int kTooManyContours = 25;

// The last bit of a row is white, as the first one is: words may be taken as one long row.

/// Joins pixels that touch only at a corner, so that a contour runs round both.
void fill_diagonals(FwxInkRows& ink) {
  const int words = ink.words_per_row();
  uint64_t* row = ink.row(0);
  for (uint64_t* const last = ink.row(ink.height() - 1); row < last; ++row) {
    const auto corners = [below = row + words, row](int i) { return below[i] & ~row[i]; };
    uint64_t beside = corners(0) << 1 | corners(0) >> 1;
    if (words > 1) beside |= corners(-1) >> 63 | corners(1) << 63;
    row[words] |= row[0] & beside;
  }
}

/// Ink with white to its left, column 0 in the lowest bit.
FwxInkRows left_sides(const FwxInkRows& ink) {
  FwxInkRows sides(ink.width(), ink.height());
  uint64_t* side = sides.row(0);
  for (const uint64_t* word = ink.row(0); word < ink.row(ink.height()); ++word) {
    *side++ = (word[0] >> 1 | word[1] << 63) & ~word[0];
  }
  return sides;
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

  DirectionCount(int width, int height)
      : columns_{0, width / 3, 2 * width / 3, width}, rows_{0, height / 3, 2 * height / 3, height} {}

  /// Adds those between each point and the next but one.
  void add(std::span<const Point> contour) {
    column_ = zone(x_of(contour[0]), columns_);
    row_ = zone(y_of(contour[0]), rows_);
    enter_zone();
    for (std::size_t i = 2; i < contour.size(); ++i) {
      const Point first = first_, end = last_;
      int* const bins = &bins_[zone_bins_];
      while (++bins[direction(contour[i - 2], contour[i])], is_between(contour[i - 2], first, end)) {
        if (++i == contour.size()) break;
      }
      if (i < contour.size()) follow(contour[i - 2], contour[i]);
    }
    const Point last = contour.back(), before = contour.size() > 1 ? contour[contour.size() - 2] : last;
    count_if_near(before, contour[0]);
    follow(before, contour[0]);
    count_if_near(last, contour[contour.size() > 1 ? 1 : 0]);
  }
  std::span<const int, kBins> bins() const { return std::span(bins_).first<kBins>(); }

 private:
  using Bounds = std::array<int, 4>;

  /// By row and column, eight each, of which the middle stands for no movement.
  static constexpr std::array<uint8_t, 64> kDirections{3, 3, 2, 1, 1, 0, 0, 0, 3, 3, 2, 1, 1, 0, 0, 0, 4, 4, kBins,
                                                       0, 0, 0, 0, 0, 5, 5, 6, 7, 7, 0, 0, 0, 5, 5, 6, 7, 7};

  /// Both are at most two pixels apart.
  static int direction(Point from, Point to) {
    const int move = to - from + point(2, 2);
    return kDirections[(move >> 13 | move) & 63];
  }
  static bool is_between(Point at, Point first, Point last) {
    constexpr uint32_t kSigns = 0x8000'8000;  // of x and of y
    return (((at - first) | (last - at)) & kSigns) == 0;
  }
  void count_if_near(Point from, Point to) {
    if (std::abs(x_of(from) - x_of(to)) < 3 && std::abs(y_of(from) - y_of(to)) < 3) {
      ++bins_[zone_bins_ + direction(from, to)];
    }
  }
  void follow(Point from, Point to) {
    follow(x_of(from), x_of(to), columns_, column_);
    follow(y_of(from), y_of(to), rows_, row_);
    enter_zone();
  }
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
        starts_(left_sides(ink)),
        column_steps_(ink.width()),
        row_steps_(ink.height()),
        most_points_(std::max(ink.width(), 4) * std::max(ink.height(), 4)),
        points_(std::make_unique_for_overwrite<Point[]>(most_points_)) {
    column_steps_.front() = step_index(kFirstSide, kNoSide);
    column_steps_.back() = step_index(kLastSide, kNoSide);
    row_steps_.front() = step_index(kNoSide, kFirstSide);
    row_steps_.back() = step_index(kNoSide, kLastSide);
  }

  /// Traces all contours from top to bottom: `take(points)` gets each, and answers whether to go on.
  template <class Take>
  bool trace_all(Take take) {
    for (int y = 0; y < ink_.height(); ++y) {
      for (int i = 0; i < ink_.words_per_row(); ++i) {
        while (const uint64_t starts = starts_.row(y)[i]) {
          const Point start = point(64 * i + std::countr_zero(starts), y);
          const std::size_t length = ink_.words_per_row() == 1 ? trace_narrow(start) : trace<false>(start);
          if (!take(std::span<const Point>(points_.get(), length))) return false;
        }
      }
    }
    return true;
  }

 private:
  /// Answers how many points the contour has.
  template <bool kNarrow>
  std::size_t trace(Point start);
  /// The same where a row is a single word, as in nearly all cells.
  std::size_t trace_narrow(Point start);

  const FwxInkRows& ink_;
  FwxInkRows starts_;  // left sides that no contour went along yet
  // Where the steps of a column and a row begin; both are added
  std::vector<uint16_t> column_steps_;
  std::vector<uint16_t> row_steps_;
  std::size_t most_points_;
  std::unique_ptr<Point[]> points_;  // of the contour that was traced last
};

template <bool kNarrow>
[[gnu::always_inline]] inline std::size_t ContourTracer::trace(Point start) {
  const auto three_pixels = [ink = &ink_, rows = ink_.row(0)](int x, int y) {
    return static_cast<unsigned>(kNarrow ? rows[y] >> x : ink->pixels(x - 1, y)) & 7;
  };
  uint64_t* const starts = starts_.row(0);
  const int words = kNarrow ? 1 : ink_.words_per_row();
  const uint16_t* const column_steps = column_steps_.data();
  const uint16_t* const row_steps = row_steps_.data();
  Point* const first = points_.get();
  Point* const end = first + most_points_;
  Point* to = first;
  *to++ = start;
  Point at = start;
  int stays = 0;
  unsigned heading = kRight;
  for (;;) {
    const int x = x_of(at), y = y_of(at);
    starts[y * words + (kNarrow ? 0 : x / 64)] &= ~(uint64_t{1} << x % 64);
    const unsigned surroundings = three_pixels(x, y - 1) | three_pixels(x, y) << 3 | three_pixels(x, y + 1) << 6;
    const InkStep step = kSteps[column_steps[x] + row_steps[y] + 4 * surroundings + heading];
    const Point next = at + step.move;
    heading = step.heading;
    if (next == start && (to == first + 1 ? heading == kRight : heading != kLeft)) break;
    if (next == at) {
      if (to == first + 1 && ++stays == 4) break;  // the only one, and there is no way back to the first heading
      continue;
    }
    if (to == end) break;
    *to++ = at = next;
  }
  return to - first;
}

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v3", "default")]]
#endif
std::size_t
ContourTracer::trace_narrow(Point start) {
  return trace<true>(start);
}

}  // namespace

bool fwx_contour_features(FwxInkRows ink, std::span<uint8_t, kContourFeatures> features) {
  fill_diagonals(ink);
  const std::size_t too_short = std::max((ink.width() + ink.height()) / 7, 5);
  int contours = 0;
  std::size_t points = 0;
  DirectionCount directions(ink.width(), ink.height());
  const bool is_character = ContourTracer(ink).trace_all([&](std::span<const Point> contour) {
    if (contour.size() <= too_short) return true;
    points += contour.size();
    directions.add(contour);
    return ++contours < kTooManyContours;
  });
  if (!is_character || contours == 0) return false;

  const auto bins = directions.bins();
  const auto limited = [](int count) { return std::min(count, 255); };
  // Whole numbers below 2^16: a quotient is never rounded up to the next one
  const auto largest = static_cast<float>(std::max(limited(std::ranges::max(bins)), 1));
  std::ranges::transform(bins, features.begin(), [&](int count) {
    return static_cast<uint8_t>(static_cast<int>(static_cast<float>(limited(count) * 255) / largest));
  });
  const double length = static_cast<double>(points) / (2 * ink.height());
  features.back() = length < 5 ? static_cast<uint8_t>(51 * length + 0.5) : 255;
  return true;
}

}  // namespace tevk
