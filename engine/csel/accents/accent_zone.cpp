/*
 * Splits an accent from the letter under it by counting, for each row, the black pixels and the
 * runs they form. A chain of tests on these counts looks for the row where the accent ends. Then
 * the columns above that row are counted, specks at the sides are cut off, and the mark is checked
 * for two parts. Each step reads what the one before left in the AccentZone, so rows come first,
 * then the height, then columns, then the mark. A height test that finds nothing answers 0 and
 * hands over to the next.
 */
#include "engine/csel/accents/accent_zone.h"

#include <algorithm>
#include <bit>
#include <span>

namespace tevk {
namespace {

constexpr int kLeastPart = 5;  // pixels; less is a speck

using RowCounts = std::span<const uint16_t>;

// A mask of the columns from `first` on, where the top bit is column 0. The ends are handled apart
// because a shift by 32 or by a negative number is undefined.
uint32_t columns_from(int first) { return first <= 0 ? ~0u : first >= 32 ? 0 : ~0u >> first; }

/// How many rows to search for the end of the accent.
int scan_depth(int width, int height) {
  // A glyph 20 wide and 30 high gets 11 rows. One 8 wide and 20 high would get 5, which is below 7
  // and so is doubled to 10.
  int depth = width < height ? width / 2 + 1 : height / 3 + 1;
  if (depth < 7) depth = width < height ? 2 * depth : height;
  return std::min(depth, height);
}

int thin_row(int width) { return width < 31 ? 3 : 4; }

// Fills only the first `height` entries of the row arrays, which start uninitialised, so readers
// have to cut them to the glyph's height.
void profile_rows(const CSEL_GLYPH& glyph, AccentZone& zone) {
  const int words = (glyph.width + 31) / 32;
  for (int y = 0; y < glyph.height; ++y) {
    int ink = 0;
    int runs = 0;
    uint32_t before = 0;
    for (int i = 0; i < words; ++i) {
      const uint32_t word = glyph.word(y, i) & ~columns_from(glyph.width - 32 * i);
      ink += std::popcount(word);
      // A run starts at a black pixel whose left neighbour is white. The last pixel of the word
      // before is carried in, so a run across a word border counts once.
      runs += std::popcount(word & ~(word >> 1 | before << 31));
      before = word;
    }
    zone.row_ink[y] = static_cast<uint16_t>(ink);
    zone.row_runs[y] = static_cast<uint16_t>(runs);
  }
}

// Each of the following gives the first row below the accent, or 0.

int row_of_gap(RowCounts ink, int depth) {
  const int end = std::min<int>(depth + 3, static_cast<int>(ink.size()));
  // Blank rows near the top are passed over, as they may lie above the accent. With a depth of 11,
  // rows 3 to 13 are searched.
  for (int y = depth / 4 + 1; y < end; ++y)
    if (ink[y] == 0) return y;
  return 0;
}

/// Where the glyph gets thin between accent and letter.
int row_of_narrowing(RowCounts ink, int width) {
  const int depth = static_cast<int>(ink.size());
  const int thin = thin_row(width);
  const int full = width - width / 8;
  int half_row = 0;
  int y = 0;
  while (y < depth && ink[y] <= thin) ++y;
  // Looks for thin rows below the first thick one. A width of 24 makes 3 pixels thin: if rows 6
  // and 7 have 3, row 8 has 5 and row 9 has 12, then `after` is 8, row 9 exceeds 24 / 3, and the
  // answer is 7.
  for (++y; y < depth; ++y) {
    if (ink[y] <= thin) {
      int after = y + 1;
      for (; after < depth && ink[after] <= thin; ++after)
        if (ink[after] < 2) return after;
      if (after >= depth) return 0;
      for (int wide = after + 1; wide <= std::min(after + 3, depth - 1); ++wide)
        if (ink[wide] > width / 3) return after - 1;
      y = after + 3;
    } else if (ink[y] > full) {
      // A nearly full row means the letter has been reached. The last row under half full serves
      // as the border only if it is directly above or in the lower half of the search.
      return half_row == y - 1 || half_row > depth / 2 ? half_row : 0;
    } else if (ink[y] < full / 2) {
      half_row = y;
    }
  }
  return 0;
}

/// Below a stroke that parts in two, as a circumflex does.
int row_below_parting(RowCounts runs) {
  const int depth = static_cast<int>(runs.size());
  if (depth <= 3 || runs[2] != 2) return 0;
  int y = 3;
  while (y < depth && runs[y] == 2) ++y;
  // Runs per row of 1, 1, 2, 2, 4, 4, 2 give row 6, the first after the rows of four.
  if (y == depth || runs[y] != 4) return 0;
  while (y < depth && runs[y] == 4) ++y;
  return y < depth ? y : 0;
}

/// Where the letter begins to spread.
int row_of_widening(RowCounts ink, int depth, int width) {
  const int end = std::min<int>(depth + thin_row(width), static_cast<int>(ink.size()));
  int y = 3;
  while (y < end && ink[y] <= thin_row(width)) ++y;
  while (y < end && ink[y] >= width / 2) ++y;
  while (y < end && ink[y] <= width / 2) ++y;
  return y < end ? y - 1 : 0;
}

int row_below_two_parts(RowCounts runs) {
  if (runs.size() <= 3 || runs[2] != 4) return 0;
  const auto below = std::find_if(runs.begin() + 3, runs.end(), [](int count) { return count <= 2; });
  return below == runs.end() ? 0 : static_cast<int>(below - runs.begin());
}

/// The thinnest row about as far down as the top is wide.
int thinnest_row(RowCounts ink) {
  // Takes the whole glyph, not only the scan depth, as this is the last resort.
  const int height = static_cast<int>(ink.size());
  if (height < 2) return 0;
  const int middle = std::min<int>(height, ink[1]);
  int thinnest = 0;
  // The ink of row 1 stands for the width of the top: 10 pixels there mean rows 7 to 13. Of
  // equally thin rows the lowest wins.
  for (int y = std::max(middle - 3, 3); y <= std::min(middle + 3, height - 1); ++y)
    if (thinnest == 0 || ink[y] <= ink[thinnest]) thinnest = y;
  return thinnest;
}

// The order of the tests matters: a blank row settles it, and the others are tried only while no
// height is known. For other accents than dots or a ring, the end of a two-part top may still
// lower the height found.
int accent_height(const AccentZone& zone, bool dots_or_ring) {
  const int width = zone.glyph_width;
  const int depth = scan_depth(width, zone.glyph_height);
  const RowCounts ink = RowCounts(zone.row_ink).first(zone.glyph_height);
  const RowCounts runs = RowCounts(zone.row_runs).first(zone.glyph_height);
  if (const int gap = row_of_gap(ink, depth)) return gap;

  int height = row_of_narrowing(ink.first(depth), width);
  if (height == 0) height = row_below_parting(runs.first(depth));
  if (height == 0) height = row_of_widening(ink, depth, width);
  if (height != 0 && dots_or_ring) return height;
  if (const int below = row_below_two_parts(runs)) return height == 0 ? below : std::min(height, below);
  return height != 0 ? height : thinnest_row(ink);
}

// Counts only rows above `zone.height`, which must be set by then.
void profile_columns(const CSEL_GLYPH& glyph, AccentZone& zone) {
  std::fill_n(zone.column_ink.begin(), glyph.width, uint16_t{0});
  for (int y = 0; y < zone.height; ++y)
    for (int x = 0; x < glyph.width; x += 32)
      for (uint32_t word = glyph.word(y, x / 32) & ~columns_from(glyph.width - x); word != 0;) {
        const int column = std::countl_zero(word);
        ++zone.column_ink[x + column];
        word &= ~(1u << (31 - column));
      }
}

// With `left` 4 and `right` 16 the middle is column 10, and since the mark is wider than 9,
// columns 9 and 11 may be the thin one too.
bool has_thin_middle(const AccentZone& zone, int left, int right) {
  const int middle = (left + right) / 2;
  auto thin = [&](int x) { return x < zone.glyph_width && zone.column_ink[x] < 2; };
  return thin(middle) || (right - left > 9 && (thin(middle - 1) || thin(middle + 1)));
}

/// Leaves out specks beside the mark and sees whether it has two parts.
void find_mark(AccentZone& zone) {
  const auto& ink = zone.column_ink;
  int left = 0;
  int right = zone.glyph_width;
  while (left < right && ink[left] == 0) ++left;
  while (right > left && ink[right - 1] == 0) --right;

  bool has_gap = false;
  int first_end = 0;  // of the first part that is no speck
  int part = 0;
  for (int x = left; x < right && !zone.split; ++x) {
    // `part` adds up the ink of adjoining columns until a blank one. Parts of 3, 20 and 4 pixels
    // leave only the second: the first moves `left`, the second sets `first_end`, the third never
    // reaches kLeastPart. Had the third 8, the mark would be split and span both.
    part += ink[x];
    if (ink[x] != 0) {
      zone.split = first_end != 0 && part >= kLeastPart;
    } else if (part != 0) {
      has_gap = true;
      if (first_end == 0) (part < kLeastPart ? left : first_end) = x;
      part = 0;
    }
  }
  if (first_end != 0 && !zone.split) right = first_end;
  if (!has_gap && left < right) zone.split = has_thin_middle(zone, left, right);
  while (left < right && ink[left] == 0) ++left;
  zone.left = left;
  zone.width = right - left;
}

}  // namespace

// With `alone` the search for a border is skipped and all rows belong to the mark.
AccentZone find_accent_zone(const CSEL_GLYPH& glyph, bool alone, bool dots_or_ring) {
  AccentZone zone;
  zone.glyph_width = glyph.width;
  zone.glyph_height = glyph.height;
  profile_rows(glyph, zone);
  zone.height = alone ? glyph.height : accent_height(zone, dots_or_ring);
  profile_columns(glyph, zone);
  find_mark(zone);
  return zone;
}

int count_row_ink(const CSEL_GLYPH& glyph, int row, int from, int to) {
  int ink = 0;
  // Starts at the word that holds `from`, and the masks trim both ends. From 30 to 70, three words
  // give at most 2 + 32 + 6 pixels.
  for (int x = from & ~31; x < to; x += 32)
    ink += std::popcount(glyph.word(row, x / 32) & columns_from(from - x) & ~columns_from(to - x));
  return ink;
}

}  // namespace tevk
