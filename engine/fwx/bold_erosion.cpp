/*
 * Thins the bitmap of a heavy letter, so that only ink with enough ink around it stays.
 * fwx_erode_bold lets through bitmaps of common size and high density, erodes them with a disc
 * that grows with both, and trims the nearly blank rim. An empty bitmap comes back when a test
 * fails or too little is left, so callers have to check for it.
 */
#include "engine/fwx/bold_erosion.h"

#include <algorithm>

namespace tevk {
namespace {

constexpr int kLeastSide = 12;
constexpr int kMostSide = 100;
constexpr double kBold = 0.6;  // share of ink
constexpr double kLeastLeft = 0.333;
constexpr int kSpecks = 2;  // rows and columns at the rim with no more ink are cut off

struct Offset {
  int x;
  int y;
};

bool has_common_size(const FWX_BITMAP& bitmap) {
  const auto [shorter, longer] = std::minmax(bitmap.width, bitmap.height);
  // A bitmap of 12 by 48 passes, one of 12 by 49 doesn't.
  return shorter >= kLeastSide && longer <= kMostSide && longer <= 4 * shorter;
}

int ink_in_rows(const FWX_BITMAP& bitmap, int first, int end) {
  // Counts zeros in one sweep from the first row to the last, which needs rows that follow each
  // other in memory and at least one of them.
  return bitmap.width * (end - first) -
         static_cast<int>(std::count(bitmap.row(first), bitmap.row(end - 1) + bitmap.width, 0));
}

/// Of the middle rows: serifs don't count.
double ink_density(const FWX_BITMAP& bitmap) {
  // The least side of 12 makes this 1 or more and leaves middle rows to divide by. A height of 30
  // leaves out 4 rows at each end.
  const int margin = bitmap.height / 7;
  const int ink = ink_in_rows(bitmap, margin, bitmap.height - margin);
  return static_cast<double>(ink) / (bitmap.width * (bitmap.height - 2 * margin));
}

/// The disc that must fit into the ink around a pixel that stays.
std::vector<Offset> eroding_disc(const FWX_BITMAP& bitmap, double density) {
  const auto diameter = [density](int side) {
    // Sides below 24 give 2, a side of 48 gives 5. A density of 0.75 adds 1, one of 0.85 adds 2.
    return (side / 6 < 4 ? 2 : side / 6 / 2 + 1) + (density > 0.7) + (density > 0.8);
  };
  const int width = diameter(bitmap.width), height = diameter(bitmap.height);
  const double radius = std::max(width, height) / 2.0;
  std::vector<Offset> disc;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const double across = x + 0.5 - width / 2.0, down = y + 0.5 - height / 2.0;
      // Offsets lie around the pixel, for even sizes one further to the left and top: 2 gives -1
      // and 0, 3 gives -1 to 1.
      if (across * across + down * down <= radius * radius) disc.push_back({x - width / 2, y - height / 2});
    }
  }
  return disc;
}

FWX_BITMAP eroded(const FWX_BITMAP& bitmap, const std::vector<Offset>& disc) {
  FWX_BITMAP thinner(bitmap.width, bitmap.height);
  for (int y = 0; y < bitmap.height; ++y) {
    for (int x = 0; x < bitmap.width; ++x) {
      thinner.row(y)[x] = std::ranges::all_of(disc, [&](Offset offset) {
        const int at_x = x + offset.x, at_y = y + offset.y;
        // Beyond the bitmap counts as paper, so ink at the rim goes where the disc reaches out.
        return at_x >= 0 && at_y >= 0 && at_x < bitmap.width && at_y < bitmap.height && bitmap.row(at_y)[at_x] != 0;
      });
    }
  }
  return thinner;
}

struct Range {
  int first;
  int end;
};
// Comes out with `first` equal to `end` when no entry has more than kSpecks.
Range without_specks(const std::vector<int>& ink) {
  Range range{0, static_cast<int>(ink.size())};
  while (range.first < range.end && ink[range.first] <= kSpecks) ++range.first;
  while (range.first < range.end && ink[range.end - 1] <= kSpecks) --range.end;
  return range;
}

FWX_BITMAP cut_specks(const FWX_BITMAP& bitmap) {
  std::vector<int> row_ink(bitmap.height), column_ink(bitmap.width);
  for (int y = 0; y < bitmap.height; ++y) {
    for (int x = 0; x < bitmap.width; ++x) {
      // The sums are pixel counts because `eroded` writes only 0 and 1.
      row_ink[y] += bitmap.row(y)[x];
      column_ink[x] += bitmap.row(y)[x];
    }
  }
  const Range rows = without_specks(row_ink), columns = without_specks(column_ink);
  if (rows.first == rows.end || columns.first == columns.end) return {};
  FWX_BITMAP cut(columns.end - columns.first, rows.end - rows.first);
  for (int y = rows.first; y < rows.end; ++y) {
    std::copy(bitmap.row(y) + columns.first, bitmap.row(y) + columns.end, cut.row(y - rows.first));
  }
  return cut;
}

}  // namespace

FWX_BITMAP fwx_erode_bold(const FWX_BITMAP& bitmap) {
  if (!has_common_size(bitmap)) return {};
  const double density = ink_density(bitmap);
  if (density <= kBold) return {};
  const FWX_BITMAP thinner = eroded(bitmap, eroding_disc(bitmap, density));
  // Of 300 pixels at least 100 must remain, or the strokes were too thin for the disc.
  if (ink_in_rows(thinner, 0, thinner.height) < kLeastLeft * ink_in_rows(bitmap, 0, bitmap.height)) return {};
  return cut_specks(thinner);
}

}  // namespace tevk
