#include "engine/fwx/contour_features.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {
namespace {

constexpr int kTooManyContours = 25;
constexpr int kLeastSide = 3;  // smaller bitmaps are enlarged
constexpr uint8_t kTraced = 254;

using Contour = std::span<const I2COORD>;

/// Joins pixels that touch only at a corner, so that a contour runs round both.
void fill_diagonals(FWX_BITMAP& bitmap) {
  const int last = bitmap.width - 1;
  for (int y = 0; y + 1 < bitmap.height; ++y) {
    const uint8_t* row = bitmap.row(y);
    uint8_t* below = bitmap.row(y + 1);
    for (int x = 0; x <= last; ++x) {
      if (row[x] == 0 || below[x] != 0) continue;
      const bool left_corner = x > 0 && row[x - 1] == 0 && below[x - 1] != 0;
      const bool right_corner = x < last && row[x + 1] == 0 && below[x + 1] != 0;
      if (left_corner || right_corner) below[x] = row[x];
    }
  }
}

/// Walks along the border of ink, turning left on ink and right on white, and marks the ink that it meets. Which comes
/// next can't be foreseen: nothing branches on it.
class ContourTracer {
 public:
  explicit ContourTracer(FWX_BITMAP& bitmap)
      : bitmap_(bitmap),
        most_points_(std::max(bitmap.width, 4) * std::max(bitmap.height, 4)),
        points_(most_points_ + 2) {}

  /// The answer holds until the next call.
  Contour trace(int left, int top) {
    I2COORD* const before = points_.data();  // the first point
    *before = {-1, -1};
    I2COORD* last = before;
    int x = left, y = top;
    int turn = 0;  // 0 to the right, 1 down, 2 to the left, 3 up
    for (int step = 0; step < 4 * most_points_ && last - before < most_points_; ++step) {
      uint8_t& pixel = bitmap_.row(y)[x];
      const bool is_ink = pixel != 0;
      last[1] = {x, y};
      last += is_ink & (last[0] != last[1]);
      pixel = is_ink ? kTraced : 0;
      turn = (turn + (is_ink ? 3 : 1)) % 4;
      for (int tries = 0; !is_inside(x + kStepX[turn], y + kStepY[turn]); turn = (turn + 1) % 4) {
        if (++tries == 4) return {before + 1, last + 1};
      }
      x += kStepX[turn];
      y += kStepY[turn];
      if (x == left && y == top && (last - before == 1 ? turn == 0 : turn != 2)) break;
    }
    return {before + 1, last + 1};
  }

 private:
  static constexpr int kStepX[] = {1, 0, -1, 0};
  static constexpr int kStepY[] = {0, 1, 0, -1};

  bool is_inside(int x, int y) const {
    return static_cast<unsigned>(x) < static_cast<unsigned>(bitmap_.width) &&
           static_cast<unsigned>(y) < static_cast<unsigned>(bitmap_.height);
  }

  FWX_BITMAP& bitmap_;
  int most_points_;
  std::vector<I2COORD> points_;
};

/// Counts the directions of contours, zone by zone.
class DirectionCount {
 public:
  DirectionCount(int width, int height) : columns_{0, width / 3, 2 * width / 3}, rows_{0, height / 3, 2 * height / 3} {}

  void add(Contour contour) {
    const int size = static_cast<int>(contour.size());
    if (size < 2) return;
    const int step = size < 3 ? 1 : 2;
    column_ = zone(contour[0].x, columns_);
    row_ = zone(contour[0].y, rows_);
    int at = 0;
    for (; at < size - step; ++at) {
      count(contour[at], contour[at + step]);
      follow(contour[at], contour[at + step]);
    }
    // Close the contour
    count_if_near(contour[at], contour[0]);
    if (step == 1) return;
    follow(contour[at], contour[0]);
    count_if_near(contour[at + 1], contour[1]);
  }

  std::span<const int> bins() const { return bins_; }

 private:
  using Bounds = std::array<int, 3>;

  static int zone(int at, const Bounds& bounds) { return at >= bounds[2] ? 2 : at >= bounds[1] ? 1 : 0; }

  void count(I2COORD from, I2COORD to) {
    // From the right by way of up; the middle stands for no movement
    static constexpr int kDirections[3][3] = {{3, 2, 1}, {4, -1, 0}, {5, 6, 7}};
    const int direction = kDirections[std::clamp(to.y - from.y, -1, 1) + 1][std::clamp(to.x - from.x, -1, 1) + 1];
    if (direction >= 0) ++bins_[(3 * row_ + column_) * 8 + direction];
  }
  void count_if_near(I2COORD from, I2COORD to) {
    if (std::abs(from.x - to.x) < 3 && std::abs(from.y - to.y) < 3) count(from, to);
  }

  static void follow(int from, int to, const Bounds& bounds, int& zone) {
    if (to < from && zone > 0 && from < bounds[zone]) {
      --zone;
    } else if (to > from && zone < 2 && from >= bounds[zone + 1]) {
      ++zone;
    }
  }
  void follow(I2COORD from, I2COORD to) {
    follow(from.x, to.x, columns_, column_);
    follow(from.y, to.y, rows_, row_);
  }

  Bounds columns_, rows_;
  int column_ = 0;
  int row_ = 0;
  std::array<int, kContourFeatures - 1> bins_{};
};

FWX_BITMAP enlarged(const FWX_BITMAP& bitmap) {
  const int side = std::min(bitmap.width, bitmap.height);
  if (side >= kLeastSide) return bitmap;
  const int factor = side == 1 ? 3 : 2;
  return fwx_bitmap_scale(bitmap, bitmap.width * factor, bitmap.height * factor);
}

}  // namespace

bool fwx_contour_features(const FWX_BITMAP& bitmap, std::span<uint8_t, kContourFeatures> features) {
  FWX_BITMAP ink = enlarged(bitmap);
  for (uint8_t& pixel : ink.pixels) pixel = pixel != 0;
  fill_diagonals(ink);

  ContourTracer tracer(ink);
  DirectionCount directions(ink.width, ink.height);
  const int too_short = std::max((ink.width + ink.height) / 7, 5);
  int contours = 0;
  int points = 0;
  for (int y = 0; y < ink.height; ++y) {
    const uint8_t* row = ink.row(y);
    for (int x = 0; x < ink.width; ++x) {
      if (row[x] == 0 || row[x] == kTraced || (x > 0 && row[x - 1] != 0)) continue;
      const Contour contour = tracer.trace(x, y);
      if (static_cast<int>(contour.size()) <= too_short) continue;
      if (++contours == kTooManyContours) return false;
      points += static_cast<int>(contour.size());
      directions.add(contour);
    }
  }
  if (contours == 0) return false;

  const auto limited = [](int count) { return std::min(count, 255); };
  const int largest = std::max(limited(std::ranges::max(directions.bins())), 1);
  std::ranges::transform(directions.bins(), features.begin(),
                         [&](int count) { return static_cast<uint8_t>(limited(count) * 255 / largest); });
  const double length = points / (2.0 * ink.height);
  features.back() = length < 5 ? static_cast<uint8_t>(51 * length + 0.5) : 255;
  return true;
}

}  // namespace tevk
