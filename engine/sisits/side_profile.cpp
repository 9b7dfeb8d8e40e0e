/*
 * Measures how far the ink of each row lies from the left and right side of a glyph, and how much
 * ink the row holds, and has these series cut into straight pieces. A side is smoothed before it
 * is cut, and its polyline must exist before bays and envelope are taken from it. The results stay
 * in the glyph and go stale when its pixels change.
 */
#include "engine/sisits/side_profile.h"

#include <algorithm>
#include <bit>

#include "engine/sisits/shape_measures.h"

namespace tevk {
namespace {

/// Takes odd rows back to their neighbours, first those that lie nearer to the side, then those farther off.
void smooth(SIDE_PROFILE& side) {
  // An odd row moves by one pixel: distances 5, 4, 6 bend by 3 and become 5, 5, 6. Sharper bends
  // stay, as do the first and the last row.
  for (const int sign : {1, -1}) {
    int before = side.values[0];
    for (int row = 1; row + 1 < side.count; ++row) {
      const int here = side.values[row];
      const int behind = side.values[row + 1];
      const int bend = sign * (before + behind - 2 * here);
      const bool is_odd = sign * (before - here) > 0 && sign * (behind - here) > 0;
      if (is_odd && (bend == 2 || bend == 3)) side.values.set(row, (before + behind + (sign < 0)) >> 1);
      // The distance from before the correction is carried on, so one corrected row doesn't set
      // off the next.
      before = here;
    }
  }
}

/// With other distances at the same places.
POLYLINE with_distances(const POLYLINE& line, const Numbers<kMaxPieces + 1>& y) {
  POLYLINE changed;
  changed.vertices = line.vertices;
  changed.pieces = line.pieces;
  changed.x = line.x;
  changed.dx = line.dx;
  changed.y = y;
  for (int k = 0; k < line.pieces; ++k) {
    changed.dy.set(k, y[k + 1] - y[k]);
    changed.angle.set(k, vector_angle(line.x[k], y[k], line.x[k + 1], y[k + 1]));
  }
  for (int k = 0; k < line.vertices; ++k) changed.turn.set(k, changed.angle[k] - changed.angle[k - 1]);
  return changed;
}

}  // namespace

void split_bays_from_envelope(SIDE_PROFILE& side) {
  const POLYLINE& line = side.poly;
  Numbers<kMaxPieces + 1> depths = line.y;
  // What lies outside any ink behind it is no bay. A vertex at the side ends this, as nothing is below it.
  const auto take_off = [&](int& lowest, int k) {
    lowest = std::min(lowest, depths[k]);
    depths.set(k, depths[k] - lowest);
  };
  // The second pass works on what the first has left. Distances 5, 2, 6, 3 become 0, 0, 4, 1 and
  // then 0, 0, 3, 0, so the envelope is 5, 2, 3, 3.
  for (int k = 0, lowest = line.y[0]; k < line.vertices; ++k) take_off(lowest, k);
  for (int k = line.pieces, lowest = depths[k]; k >= 0; --k) take_off(lowest, k);
  Numbers<kMaxPieces + 1> envelope;
  for (int k = 0; k < line.vertices; ++k) envelope.set(k, line.y[k] - depths[k]);
  side.poly_a = with_distances(line, depths);
  side.poly_b = with_distances(line, envelope);
}

void side_profile_build(SISITS_GLYPH& glyph, GlyphSide side) {
  SIDE_PROFILE& profile = side == GlyphSide::left ? glyph.left_profile : glyph.right_profile;
  profile.count = glyph.height;
  profile.range = glyph.width;
  for (int row = 0; row < glyph.height; ++row) {
    const uint64_t pixels = glyph.row_pixels(row);
    // Column 0 is the highest bit. In a glyph 20 wide the last column is bit 44, and 20 + 44 - 64
    // gives 0, for which kMaxGlyphRows must equal the bits of a row.
    const int distance =
        side == GlyphSide::left ? std::countl_zero(pixels) : glyph.width + std::countr_zero(pixels) - kMaxGlyphRows;
    profile.values.set(row, pixels == 0 ? glyph.width : distance);
  }
  smooth(profile);
  side_profile_segment(profile);
  split_bays_from_envelope(profile);
  profile.poly_c = coarse_polyline(profile);
}

void side_profiles_build(SISITS_GLYPH& glyph) {
  side_profile_build(glyph, GlyphSide::left);
  side_profile_build(glyph, GlyphSide::right);
}

void glyph_row_ink_build(SISITS_GLYPH& glyph) {
  PROFILE& ink = glyph.row_ink;
  ink.count = glyph.height;
  ink.range = glyph.width;
  for (int row = 0; row < glyph.height; ++row) ink.values.set(row, std::popcount(glyph.row_pixels(row)));
  side_profile_segment(ink);
}

void glyph_features_build(SISITS_GLYPH& glyph) {
  side_profiles_build(glyph);
  glyph_row_crossings(glyph);
  glyph_row_ink_build(glyph);
}

}  // namespace tevk
