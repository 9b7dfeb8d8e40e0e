#pragma once
// A stretch of a text line as the scan shows it, in one size for all print.
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "host/image/image.h"

namespace tevk {

/// Where a stretch lies, in pixels of the scan.
struct StripPlace {
  double left = 0;
  double right = 0;
  double mean = 0;  // top of x
  double base = 0;
};

class LineStrip {
 public:
  static constexpr int kRows = 20;
  static constexpr int kWindow = 30;  // columns that are looked at together
  static constexpr int kWindowSize = kWindow * kRows;
  /// Levels of bare paper, of usual ink, and the darkest that there are.
  static constexpr int kPaper = 24, kInk = 103, kDarkest = 127;

  LineStrip(const CImage& grey, const StripPlace& place);

  /// Columns between left and right.
  int size() const { return size_; }
  /// What lies around a column, column by column.
  std::span<const uint8_t> around(int column) const {
    return std::span(ink_).subspan(static_cast<std::size_t>(column) * kRows, kWindowSize);
  }
  /// What lies around all columns: each begins `kRows` behind the one before.
  std::span<const uint8_t> ink() const { return ink_; }
  /// The middle of a column, in pixels of the scan.
  double place(double column) const { return left_ + (column + 0.5) * column_; }
  double column_at(double place) const { return (place - left_) / column_ - 0.5; }

 private:
  double left_;
  double row_;     // its height in pixels of the scan
  double column_;  // its width
  int size_;
  std::vector<uint8_t> ink_;
};

}  // namespace tevk
