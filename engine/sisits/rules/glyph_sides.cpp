#include "engine/sisits/rules/glyph_sides.h"

#include <algorithm>
#include <cstdlib>

namespace tevk {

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
  const int beyond = whole == PercentOf::size ? 0 : 1;
  notch.place = pct(side.poly_a.x[notch.vertex], side.count - beyond);
  notch.depth = pct(side.poly_a.y[notch.vertex], side.range - beyond);
  return notch;
}

SIDE_PROFILE sum_of_sides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SIDE_PROFILE sum;
  sum.count = H;
  sum.range = W;
  int least = 2 * W;
  for (int row = 0; row < H; ++row) least = std::min(least, L.values[row] + R.values[row]);
  for (int row = 0; row < H; ++row) sum.values.set(row, std::min(L.values[row] + R.values[row] - least, W));
  side_profile_segment(sum);
  return sum;
}

bool has_parallel_sides(const GlyphView& view) {
  const POLYLINE line = sum_of_sides(view).poly;
  return std::abs(mean_slope(line, last_up_to(line, view.H / 3), first_from(line, 2 * view.H / 3))) <= 15;
}

}  // namespace tevk
