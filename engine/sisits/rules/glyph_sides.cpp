/*
 * Measures the outline of a glyph for the letter rules: bays and notches, thin borders, corners,
 * stems and whether the sides run parallel. Most functions only read a GlyphView or a SIDE_PROFILE
 * and answer with a small value. The search for a capital stem also writes the slant it finds into
 * the ShapeContext.
 */
#include "engine/sisits/rules/glyph_sides.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {

// Leaves bay untouched unless the side has exactly one.
bool find_only_bay(const SIDE_PROFILE& side, SideBay& bay) {
  const PolylinePeaks all = bays(side);
  if (all.count != 1) return false;
  const int vertex = all.at[0];
  const PolylineStretch around = valley(side.poly_a, vertex);
  bay = {vertex,       side.poly.x[vertex], side.poly.y[vertex],
         around.first, around.last,         polyline_mean_slope_ext(side.poly, around.first, around.last)};
  return true;
}

SideNotch deepest_notch(const SIDE_PROFILE& side, PercentOf whole) {
  const PolylinePeaks all = bays(side);
  SideNotch notch{.vertex = highest(side.poly_a)};
  for (int i = 0; i < all.count; ++i) notch.count += side.poly_a.y[all.at[i]] > 1;
  // Shares are taken of the size or of the last index: place 15 of 30 is 50 percent, or 15 / 29.
  const int beyond = whole == PercentOf::size ? 0 : 1;
  notch.place = pct(side.poly_a.x[notch.vertex], side.count - beyond);
  notch.depth = pct(side.poly_a.y[notch.vertex], side.range - beyond);
  return notch;
}

ThinEdges thin_edges_of(const GlyphView& view) {
  const auto is_thin = [](const SISITS_GLYPH& glyph, int outer, int inner) {
    // An outer line is thin with at most half its neighbour's ink: 3 against 6 is, 4 against 7
    // isn't.
    return 2 * glyph.ink(outer) <= glyph.ink(inner);
  };
  return {is_thin(view.G, 0, 1), is_thin(view.G, view.H - 1, view.H - 2), is_thin(view.Gt, 0, 1),
          is_thin(view.Gt, view.W - 1, view.W - 2)};
}

// The flags count as 0 or 1, so a thin border moves the crossing one pixel inwards.
Corners corners_of(const GlyphView& view, const ThinEdges& thin) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return {polyline_crossing_x_fwd(L.poly, thin.top, thin.left), polyline_crossing_x(L.poly, thin.bottom, thin.left),
          polyline_crossing_x_fwd(R.poly, thin.top, thin.right), polyline_crossing_x(R.poly, thin.bottom, thin.right)};
}

// The first row within one pixel of the edge, or the full count if there is none.
int slow_start(const SIDE_PROFILE& side) {
  const int first = prof_first_le(side.values, 0, side.count - 1, 1);
  return first < 0 ? side.count : first;
}

int steepness_of_bar(int width) { return width < 12 ? 30 : width < 15 ? 40 : width < 18 ? 50 : 60; }

std::optional<CapitalStem> find_capital_stem(ShapeContext& shape, const GlyphView& view,
                                             const CapitalStemLimits& limits) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& columns = Gt.ink_poly();
  CapitalStem stem;
  // A nearly full column in the left half proves the stem, and the limits are then not consulted.
  if (pct(prof_max(columns.y, 0, last_up_to(columns, W >> 1)), H) >= 80) {
    stem = {L.poly.angle[polyline_longest_piece(L.poly)], true};
  } else {
    const PolylineStretch edge = profile_jump_scan(L.poly, kOwnSlope, limits.tolerance, true);
    stem.slope = angle(L.poly, edge.first, edge.last);
    if (pct(edge.length, H) < 45 || !is_within(stem.slope, limits.least_slope, limits.most_slope)) return {};
  }
  // Set only on success; a failed search leaves the slant as it was.
  shape.rule_slant = -stem.slope;
  return stem;
}

// Answers the index of a piece, not its angle, and skips the outer quarters: rows 7 to 23 at H =
// 30.
int steepest_inside(const GlyphView& view) {
  const int quarter = view.H >> 2;
  return prof_argmax(view.L.poly.angle, first_from(view.L.poly, quarter), last_up_to(view.L.poly, view.H - quarter));
}

SIDE_PROFILE sum_of_sides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SIDE_PROFILE sum;
  sum.count = H;
  sum.range = W;
  int least = 2 * W;
  for (int row = 0; row < H; ++row) least = std::min(least, L.values[row] + R.values[row]);
  // Subtracting the least sum makes the widest row 0. Sides of 2 and 3, then 4 and 1, both add up
  // to 5, so a mere slant cancels out.
  for (int row = 0; row < H; ++row) sum.values.set(row, std::min(L.values[row] + R.values[row] - least, W));
  side_profile_segment(sum);
  return sum;
}

// Judges only the middle third, where a level sum means that the sides keep their distance.
bool has_parallel_sides(const GlyphView& view) {
  const POLYLINE line = sum_of_sides(view).poly;
  return std::abs(mean_slope(line, last_up_to(line, view.H / 3), first_from(line, 2 * view.H / 3))) <= 15;
}

}  // namespace tevk
