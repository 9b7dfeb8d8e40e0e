/*
 * Cuts small spurs off one side of a glyph. Each vertex of the side's polyline is tried as the
 * start of a spur of at most three rows, which must end in a clear step and have white behind it
 * before its pixels are cleared. The search reads the stored profile and the cutting changes only
 * the pixels, so the two no longer agree after a cut.
 */
#include <algorithm>
#include <optional>

#include "engine/sisits/glyph_transforms.h"

namespace tevk {
namespace {

/// Rows that stick out of a side, and how near to it they come.
struct Spur {
  int first_row;
  int rows;
  int nearest;
  int farthest;
  int around;  // the distance of the ink above or below
};

/// Pixels of a row at distances from a side.
uint64_t pixels_between(const SISITS_GLYPH& glyph, bool right_side, int nearest, int farthest) {
  uint64_t mask = 0;
  for (int distance = std::max(nearest, 0); distance <= std::min(farthest, glyph.width - 1); ++distance)
    mask |= uint64_t{1} << 63 >> (right_side ? glyph.width - 1 - distance : distance);
  return mask;
}

/// The row at or just above a vertex where the ink steps out.
std::optional<int> first_row_of(const SIDE_PROFILE& side, int vertex) {
  const int at = side.poly.x[vertex];
  if (vertex == 0) return at;
  // The polyline may miss the step by a row or two, so up to two rows above the vertex are tried
  // as well.
  for (int row = at; row >= std::max(at - 2, 1); --row)
    if (side.values[row - 1] - side.values[row] > 1) return row;
  return {};
}

std::optional<Spur> find_spur(const SISITS_GLYPH& glyph, const SIDE_PROFILE& side, int vertex) {
  const POLYLINE& line = side.poly;
  const int y = line.y[vertex];
  // The vertex may lie farther from the side than its neighbours by 1 at most.
  if ((vertex > 0 && y - line.y[vertex - 1] > 1) || (vertex < line.pieces && y - line.y[vertex + 1] > 1)) return {};
  const auto start = first_row_of(side, vertex);
  if (!start) return {};

  const int row0 = *start;
  const int tip = side.values[row0];
  Spur spur{row0, 1, tip, tip, row0 > 0 ? side.values[row0 - 1] : glyph.height};
  constexpr int kLongest = 3;
  const int most = std::min({spur.around - tip - 1, kLongest, glyph.height - row0});
  if (most < 1) return {};
  const int least_distance = tip < most ? 0 : tip - most + 1;
  int most_distance = tip + most - 1;
  // Keeps the spur clear of the ink around it. With that ink at 8 and the tip at 4, `most` is 3
  // and the limit falls from 6 to 4.
  if (row0 > 0 && spur.around - most_distance < most) most_distance = spur.around - most - 1;

  for (int row = row0 + 1; row < glyph.height; ++row) {
    const int distance = side.values[row];
    if (distance > spur.farthest && distance > most_distance) {
      // The ink must step back by more than the spur has rows: after two rows reaching to 5, a row
      // at 7 is a slope and no end.
      if (distance <= spur.rows + spur.farthest) return {};
      spur.around = std::min(spur.around, distance);
      break;
    }
    spur.farthest = std::max(spur.farthest, distance);
    spur.nearest = std::min(spur.nearest, distance);
    if (spur.nearest < least_distance || spur.farthest - spur.nearest >= most || ++spur.rows > most) return {};
  }
  return spur;
}

/// Whether white separates it from the body in each of its rows.
bool is_thin(const SISITS_GLYPH& glyph, const Spur& spur, bool right_side) {
  // When the spur reaches so deep that no columns remain here, the mask is 0 and the spur doesn't
  // count as thin.
  const uint64_t behind =
      pixels_between(glyph, right_side, spur.farthest + 1, std::min(spur.nearest + 3, spur.around - 1));
  for (int row = spur.first_row; row < spur.first_row + spur.rows; ++row)
    if ((~glyph.row_pixels(row) & behind) == 0) return false;
  return true;
}

}  // namespace

bool glyph_cut_spurs(SISITS_GLYPH& glyph, bool right_side) {
  const SIDE_PROFILE& side = right_side ? glyph.right_profile : glyph.left_profile;
  if (side.poly.pieces < 2) return false;
  constexpr int kNarrow = 5;
  bool changed = false;
  for (int vertex = 0; vertex <= side.poly.pieces; ++vertex) {
    const auto spur = find_spur(glyph, side, vertex);
    if (!spur || !is_thin(glyph, *spur, right_side)) continue;
    // The four columns cleared below could be the whole top row of a glyph 4 wide.
    if (spur->first_row == 0 && glyph.width < kNarrow) continue;
    // Starts one pixel before the nearest distance, as smoothing may have moved a row's distance
    // one pixel inwards.
    const uint64_t tip = pixels_between(glyph, right_side, spur->nearest - 1, spur->nearest + 2);
    for (int row = spur->first_row; row < spur->first_row + spur->rows; ++row)
      glyph.set_row_pixels(row, glyph.row_pixels(row) & ~tip);
    changed = true;
  }
  return changed;
}

}  // namespace tevk
