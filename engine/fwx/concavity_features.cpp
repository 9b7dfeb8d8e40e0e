#include "engine/fwx/concavity_features.h"

#include <algorithm>
#include <cmath>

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
  explicit Hull(const FWX_BITMAP& bitmap) : bitmap_(bitmap), left_(bitmap.height), right_(bitmap.height) {
    for (int y = 0; y < bitmap.height; ++y) {
      const uint8_t* row = bitmap.row(y);
      const auto is_ink = [](uint8_t pixel) { return pixel != 0; };
      const int first = static_cast<int>(std::find_if(row, row + bitmap.width, is_ink) - row);
      left_[y] = std::min(first, last_column());
      right_[y] = last_column();
      while (right_[y] > 0 && row[right_[y]] == 0) --right_[y];
    }
    find_starts();
    stretch();
  }

  /// Looks inward from all along the hull, down the right side and up the left one, and notes twice how far the ink is.
  void measure_bays(std::vector<int>& right_bays, std::vector<int>& left_bays) {
    const int last_row = bitmap_.height - 1;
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

  int last_column() const { return bitmap_.width - 1; }

  /// The rows nearest to the top right and to the bottom left corner.
  void find_starts() {
    const int height = bitmap_.height;
    const auto top_right = [&](int y) {
      const int64_t across = last_column() - left_[y];
      return 16 * int64_t{y} * y + 9 * across * across;
    };
    const auto bottom_left = [&](int y) {
      const int64_t up = height - 1 - y, across = right_[y];
      return 4 * up * up + across * across;
    };
    for (int y = 1; y < height / 3; ++y) {
      if (top_right(y) < top_right(right_start_)) right_start_ = y;
    }
    left_start_ = height - 1;
    for (int y = height - 2; y >= 0; --y) {
      if (bottom_left(y) < bottom_left(left_start_)) left_start_ = y;
    }
  }

  /// The rows from the first to the last that reach the bitmap's side.
  RowSpan rows_at_side(int column) const {
    RowSpan rows;
    bool found = false;
    for (int y = 0; y < bitmap_.height; ++y) {
      if (bitmap_.row(y)[column] == 0) continue;
      if (!found) rows.top = y;
      rows.bottom = y;
      found = true;
    }
    return rows;
  }

  void stretch() {
    const int last_row = bitmap_.height - 1;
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
    const double along_x = to.x - from.x, along_y = to.y - from.y;
    const double length = std::hypot(along_x, along_y);
    if (length == 0) return;
    const int looks = std::max(1, nearest(length));
    for (int i = 0; i < looks; ++i) {
      bays_->push_back(doubled_depth(from.x + along_x * i / looks, from.y + along_y * i / looks, -along_y / length,
                                     along_x / length));
    }
  }

  /// Twice the way to the ink; half of it where the look leaves the hull without meeting any.
  int doubled_depth(double x, double y, double step_x, double step_y) const {
    const int column = std::clamp(nearest(x), 0, last_column());
    const int row = std::clamp(nearest(y), 0, bitmap_.height - 1);
    if (bitmap_.row(row)[column] != 0) return 0;
    for (int steps = 1;; ++steps) {
      const int at_x = nearest(x + step_x * steps);
      const int at_y = nearest(y + step_y * steps);
      if (at_y < 0 || at_y >= bitmap_.height || at_x < left_[at_y] || at_x > right_[at_y]) return steps;
      if (bitmap_.row(at_y)[at_x] != 0) return 2 * steps;
    }
  }

  const FWX_BITMAP& bitmap_;
  Profile left_, right_;
  int right_start_ = 0;
  int left_start_ = 0;
  std::vector<int>* bays_ = nullptr;
};

/// Sums the bays in equal parts of the way.
void spread(const std::vector<int>& bays, std::span<int, kBins> bins) {
  for (std::size_t i = 0; i < bays.size(); ++i) bins[kBins * i / bays.size()] += bays[i];
}

}  // namespace

void fwx_concavity_features(const FWX_BITMAP& bitmap, std::span<uint8_t, kConcavityFeatures> features) {
  std::vector<int> right_bays, left_bays;
  for (std::vector<int>* bays : {&right_bays, &left_bays}) bays->reserve(2 * (bitmap.width + bitmap.height));
  Hull(bitmap).measure_bays(right_bays, left_bays);
  std::array<int, kConcavityFeatures> bins{};
  spread(right_bays, std::span(bins).first<kBins>());
  spread(left_bays, std::span(bins).last<kBins>());

  const double half_diagonal =
      0.5 * std::sqrt(double(bitmap.width) * bitmap.width + double(bitmap.height) * bitmap.height + 0.00001);
  const auto looks = static_cast<double>(std::max<std::size_t>(right_bays.size() + left_bays.size(), 1));
  const double scale = kConcavityFeatures / (half_diagonal * looks);
  std::ranges::transform(bins, features.begin(), [scale](int doubled) {
    const double depth = 0.5 * doubled * scale;
    return depth < 1 ? static_cast<uint8_t>(255 * depth + 0.5) : uint8_t{255};
  });
}

}  // namespace tevk
