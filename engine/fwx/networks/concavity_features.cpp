#include "engine/fwx/networks/concavity_features.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace tevk {
namespace {

constexpr int kBins = kConcavityFeatures / 2;

/// A column for each row.
using Profile = std::vector<int>;

/// Of values above -1; several times as fast as std::lround.
int nearest(double value) { return static_cast<int>(value + 1.5) - 1; }

struct RowSpan {
  int top = 0;
  int bottom = 0;
};

/// Pulls the profile tight from one row to another, outward being greater for `side` 1 and less for -1.
void tighten(Profile& profile, int from, int to, int side) {
  const int step = to >= from ? 1 : -1;
  while (from != to) {
    int next = from + step;
    for (int at = next;; at += step) {
      // The steepest way outward; of equal ones the farthest
      const int slope = side * (profile[at] - profile[from]) * std::abs(next - from);
      if (slope >= side * (profile[next] - profile[from]) * std::abs(at - from)) next = at;
      if (at == to) break;
    }
    const int rows = std::abs(next - from);
    const int start = profile[from];
    const int change = profile[next] - start;
    for (int i = 1; i < rows; ++i) {
      profile[from + i * step] = (2 * (start * rows + change * i) + rows) / (2 * rows);
    }
    from = next;
  }
}

class Hull {
 public:
  explicit Hull(const FwxInkRows& ink)
      : ink_(ink), left_(ink.height()), right_(ink.height()), first_ink_(ink.height()), last_ink_(ink.height()) {
    for (int y = 0; y < ink.height(); ++y) {
      first_ink_[y] = ink.ink_after(-1, y);
      last_ink_[y] = ink.ink_before(ink.width(), y);
      left_[y] = std::min(first_ink_[y], last_column());
      right_[y] = std::max(last_ink_[y], 0);
    }
    find_starts();
    stretch();
  }

  /// Looks inward from all along the hull, down the right side and up the left one, and notes twice how far the ink is.
  void measure_bays(std::vector<int>& right_bays, std::vector<int>& left_bays) {
    const int last_row = ink_.height() - 1;
    bays_ = &right_bays;
    for (int y = right_start_; y < last_row; ++y) look_from({right_[y], y}, {right_[y + 1], y + 1});
    look_from({right_[last_row], last_row}, {left_[last_row], last_row});
    for (int y = last_row; y > left_start_; --y) look_from({left_[y], y}, {left_[y - 1], y - 1});
    bays_ = &left_bays;
    for (int y = left_start_; y > 0; --y) look_from({left_[y], y}, {left_[y - 1], y - 1});
    look_from({left_[0], 0}, {right_[0], 0});
    for (int y = 0; y < right_start_; ++y) look_from({right_[y], y}, {right_[y + 1], y + 1});
  }

 private:
  struct Place {
    int x;
    int y;
  };

  int last_column() const { return ink_.width() - 1; }

  /// The rows nearest to the top right and to the bottom left corner.
  void find_starts() {
    const int height = ink_.height();
    int64_t least = std::numeric_limits<int64_t>::max();
    for (int64_t y = 0; y < std::max(height / 3, 1) && 16 * y * y < least; ++y) {
      const int64_t across = last_column() - left_[y];
      const int64_t distance = 16 * y * y + 9 * across * across;
      if (distance < least) right_start_ = static_cast<int>(y);
      least = std::min(distance, least);
    }
    least = std::numeric_limits<int64_t>::max();
    for (int64_t up = 0; up < height && 4 * up * up < least; ++up) {
      const int64_t across = right_[height - 1 - up];
      const int64_t distance = 4 * up * up + across * across;
      if (distance < least) left_start_ = static_cast<int>(height - 1 - up);
      least = std::min(distance, least);
    }
  }

  /// The rows from the first to the last that reach the bitmap's side.
  RowSpan rows_at_side(int column) const {
    RowSpan rows{0, ink_.height() - 1};
    while (rows.top < rows.bottom && !ink_.is_ink(column, rows.top)) ++rows.top;
    if (!ink_.is_ink(column, rows.top)) return {};
    while (!ink_.is_ink(column, rows.bottom)) --rows.bottom;
    return rows;
  }

  void stretch() {
    const int last_row = ink_.height() - 1;
    const RowSpan at_right = rows_at_side(last_column());
    std::fill(right_.begin() + at_right.top, right_.begin() + at_right.bottom + 1, last_column());
    tighten(right_, 0, at_right.top, 1);
    tighten(right_, at_right.bottom, last_row, 1);
    const RowSpan at_left = rows_at_side(0);
    std::fill(left_.begin() + at_left.top, left_.begin() + at_left.bottom + 1, 0);
    tighten(left_, last_row, at_left.bottom, -1);
    tighten(left_, at_left.top, 0, -1);
  }

  /// One look a pixel of the way between neighbouring places of the hull, to the right of the way.
  void look_from(Place from, Place to) {
    if (from.x == to.x && from.y != to.y) {
      bays_->push_back(doubled_width(from, to.y > from.y));
    } else {
      look_askew(from, to);
    }
  }
  /// Kept apart: most ways lead straight up or down.
  [[gnu::noinline]] void look_askew(Place from, Place to) {
    const double along_x = to.x - from.x, along_y = to.y - from.y;
    const double length = std::sqrt(along_x * along_x + along_y * along_y);
    if (length == 0) return;
    const int looks = std::max(1, nearest(length));
    const double step_x = -along_y / length, step_y = along_x / length;
    bays_->push_back(doubled_depth(from.x, from.y, step_x, step_y));
    for (int i = 1; i < looks; ++i) {
      bays_->push_back(doubled_depth(from.x + along_x * i / looks, from.y + along_y * i / looks, step_x, step_y));
    }
  }

  /// The same along a row, whose ink lies all within the hull.
  int doubled_width(Place from, bool leftward) const {
    const auto [x, y] = from;
    const int to_ink = leftward ? x - last_ink_[y] : first_ink_[y] - x;
    const int to_hull = std::max(leftward ? x - left_[y] : right_[y] - x, 0);
    return to_ink <= to_hull ? 2 * to_ink : to_hull + 1;
  }

  /// Twice the way to the ink; half of it where the look leaves the hull without meeting any.
  int doubled_depth(double x, double y, double step_x, double step_y) const {
    if (ink_.is_ink(nearest(x), nearest(y))) return 0;
    for (int steps = 1;; ++steps) {
      const int at_x = nearest(x + step_x * steps);
      const int at_y = nearest(y + step_y * steps);
      if (at_y < 0 || at_y >= ink_.height() || at_x < left_[at_y] || at_x > right_[at_y]) return steps;
      if (ink_.is_ink(at_x, at_y)) return 2 * steps;
    }
  }

  const FwxInkRows& ink_;
  Profile left_, right_;
  Profile first_ink_, last_ink_;  // of each row; the width and -1 where it is white
  int right_start_ = 0;
  int left_start_ = 0;
  std::vector<int>* bays_ = nullptr;
};

/// Sums the bays in equal parts of the way.
void spread(const std::vector<int>& bays, std::span<int, kBins> bins) {
  std::size_t bin = 0, part = 0;  // of the way through the bin
  for (const int bay : bays) {
    bins[bin] += bay;
    for (part += kBins; part >= bays.size(); part -= bays.size()) ++bin;
  }
}

}  // namespace

void fwx_concavity_features(const FwxInkRows& ink, std::span<uint8_t, kConcavityFeatures> features) {
  std::vector<int> right_bays, left_bays;
  for (std::vector<int>* bays : {&right_bays, &left_bays}) bays->reserve(2 * (ink.width() + ink.height()));
  Hull(ink).measure_bays(right_bays, left_bays);
  std::array<int, kConcavityFeatures> bins{};
  spread(right_bays, std::span(bins).first<kBins>());
  spread(left_bays, std::span(bins).last<kBins>());

  const double half_diagonal =
      0.5 * std::sqrt(double(ink.width()) * ink.width() + double(ink.height()) * ink.height() + 0.00001);
  const auto looks = static_cast<double>(std::max<std::size_t>(right_bays.size() + left_bays.size(), 1));
  const double scale = kConcavityFeatures / (half_diagonal * looks);
  std::ranges::transform(bins, features.begin(), [scale](int doubled) {
    const double depth = 0.5 * doubled * scale;
    return depth < 1 ? static_cast<uint8_t>(255 * depth + 0.5) : uint8_t{255};
  });
}

}  // namespace tevk
