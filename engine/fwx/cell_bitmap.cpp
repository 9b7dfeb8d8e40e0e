/*
 * Crops a cell's bitmap, sets it upright while thinning its rows, and cuts off what stands on top.
 * Deslanting and cutting both start from a summary of the ink in each row, from which they judge
 * lean, bars and waist. Each operation leaves its input alone and returns a new bitmap, whose
 * width, height and pixel count have to agree because rows are found by offset.
 */
#include "engine/fwx/cell_bitmap.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {
namespace {

struct RowInk {
  int span() const { return last - first + 1; }

  int count = 0;
  int longest_run = 0;
  int first = 0;
  // One less than `first`, so that a blank row has a span of 0.
  int last = -1;
};

std::vector<RowInk> ink_of_rows(const FWX_BITMAP& bitmap) {
  std::vector<RowInk> rows(bitmap.height);
  for (int y = 0; y < bitmap.height; ++y) {
    RowInk& ink = rows[y];
    for (int x = 0, run = 0; x < bitmap.width; ++x) {
      run = bitmap.row(y)[x] != 0 ? run + 1 : 0;
      if (run == 0) continue;
      if (ink.count++ == 0) ink.first = x;
      ink.last = x;
      ink.longest_run = std::max(ink.longest_run, run);
    }
  }
  return rows;
}

/// How a shape leans: each `rows` rows it moves by a column, by `columns` in all.
struct Slant {
  /// Where a row begins once the shape stands upright.
  int start(int y) const { return columns == 0 ? 0 : leans_right ? columns - y / rows : y / rows; }

  int rows = 1;
  int columns = 0;
  bool leans_right = false;
};

Slant slant_of(const FWX_BITMAP& bitmap, const std::vector<RowInk>& rows) {
  constexpr int kApart = 10;
  int sum = 0, count = 0;
  for (int y = 0; y + kApart < bitmap.height; ++y) {
    const int moved = rows[y].first - rows[y + kApart].first;
    // A jump of two columns or more within ten rows comes from the shape, not from a lean.
    if (std::abs(moved) >= 2) continue;
    sum += moved;
    ++count;
  }
  if (sum == 0) return {};
  // |sum| is at most count, so this is at least 11 and the division below is sound. At height 40,
  // 30 pairs that each moved by one give 11 rows a column and 3 columns, which needs a width of 48
  // or more.
  const int rows_a_column = 11 * count / std::abs(sum);
  const int columns = bitmap.height / rows_a_column;
  return 16 * columns > bitmap.width ? Slant() : Slant{rows_a_column, columns, sum > 0};
}

/// The first row below what stands above a gap or waist; 0 for none.
int fwx_find_top_cut_row(const FWX_BITMAP& bitmap) {
  const std::vector<RowInk> rows = ink_of_rows(bitmap);
  const int end = bitmap.height / 2 + 1;
  int waist = 12 * bitmap.height / 100;
  for (int y = waist; y < end; ++y) {
    if (rows[y].count == 0) return y;
    // Of equally narrow rows the lowest wins.
    if (rows[y].span() <= rows[waist].span()) waist = y;
  }
  int change = 0;
  for (int y = std::max(waist - 3, 0); y < std::min(waist + 3, end - 1); ++y)
    change = std::max(change, std::abs(rows[y + 1].count - rows[y].count));
  // A waist counts only if the ink near it changes abruptly: a span of 10 needs a change of at
  // least 2 pixels between neighbouring rows.
  if (5 * change < rows[waist].span()) return 0;
  // The waist row goes with the part below if the row above it has gaps, else with the top.
  return waist > 0 && rows[waist - 1].span() > rows[waist - 1].count ? waist : waist + 1;
}

}  // namespace

FWX_BITMAP fwx_bitmap_crop(const FWX_BITMAP& bitmap) {
  int top = bitmap.height, bottom = 0, left = bitmap.width, right = 0;
  for (int y = 0; y < bitmap.height; ++y) {
    const uint8_t* row = bitmap.row(y);
    for (int x = 0; x < bitmap.width; ++x) {
      if (row[x] == 0) continue;
      top = std::min(top, y);
      bottom = y + 1;
      left = std::min(left, x);
      right = std::max(right, x + 1);
    }
  }
  // Without ink, top and bottom are still at their starting values; this covers a bitmap of no
  // size too.
  if (top >= bottom) return {};
  FWX_BITMAP cropped(right - left, bottom - top);
  for (int y = top; y < bottom; ++y) std::copy(bitmap.row(y) + left, bitmap.row(y) + right, cropped.row(y - top));
  return cropped;
}

FWX_BITMAP fwx_bitmap_deslant(const FWX_BITMAP& bitmap) {
  const std::vector<RowInk> rows = ink_of_rows(bitmap);
  const Slant slant = slant_of(bitmap, rows);
  const auto is_bar = [&](const RowInk& row) { return row.longest_run > bitmap.width / 2 - bitmap.width / 16; };
  int bars = static_cast<int>(std::ranges::count_if(rows, is_bar));
  // Bars in over a third of the rows don't count as bars. This also keeps `limit` from falling
  // below the height, where the sum below would grow without end.
  if (3 * bars > bitmap.height) bars = 0;
  const int limit = (bitmap.height - bars) * 100 / 60;

  FWX_BITMAP upright(bitmap.width - slant.columns, bitmap.height);
  int kept = 0;
  for (int y = 0, sum = 0; y < bitmap.height; ++y) {
    // Spreads the dropped rows evenly, about 60 in 100: without bars, 25 of 60 rows stay. Bars
    // stay even when their turn comes to be dropped, and `limit` makes the other rows pay for
    // them.
    const bool stays = sum < limit;
    sum += bitmap.height - (stays ? 0 : limit);
    if (stays || (bars > 0 && is_bar(rows[y])))
      std::copy_n(bitmap.row(y) + slant.start(y), upright.width, upright.row(kept++));
  }
  upright.height = kept;
  upright.pixels.resize(static_cast<std::size_t>(upright.width) * kept);
  return upright;
}

FWX_BITMAP fwx_bitmap_cut_top(const FWX_BITMAP& bitmap) {
  // The search reads row 0 at least, so an empty bitmap mustn't reach it.
  FWX_BITMAP top(bitmap.width, bitmap.empty() ? 0 : fwx_find_top_cut_row(bitmap));
  std::copy_n(bitmap.pixels.begin(), top.pixels.size(), top.pixels.begin());
  return fwx_bitmap_crop(top);
}

}  // namespace tevk
