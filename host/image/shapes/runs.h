#pragma once
// Runs of ink in 1-bit images.
#include <span>
#include <vector>

#include "host/image/image.h"

namespace tevk {

struct PixelRun {
  int start = 0;
  int end = 0;  // one past the last pixel

  int length() const { return end - start; }
  bool operator==(const PixelRun&) const = default;
};

/// The first pixel of a row in [from, to) that is ink, or paper; `to` when there is none.
int find_pixel(const uint8_t* row, int from, int to, bool ink);

/// Lists the runs of a row between two columns from left to right, as many as there is room for, and counts them.
int GetRuns(const uint8_t* row, int left, int right, std::span<PixelRun> runs);
/// The same with what lies outside the image taken for white.
int GetRuns(const PIXELS& image, int y, int left, int right, std::span<PixelRun> runs);

/// The runs of the columns of a rectangle, which is cut at the image's sides.
class VertRuns {
 public:
  VertRuns(const CImage& image, const tagRECT& area);

  /// Runs of a column of the image from top to bottom; none outside the rectangle.
  std::span<const PixelRun> column(int x) const;

 private:
  int left_ = 0;
  std::vector<PixelRun> runs_;
  std::vector<std::size_t> first_;  // of each column, and the end of the last
};

bool IsImgEmpty(const CImage& ink);
int64_t count_ink(const CImage& ink);

}  // namespace tevk
