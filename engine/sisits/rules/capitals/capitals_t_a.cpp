/*
 * Decides whether a glyph is a 'T' or an 'A', the latter also with a ring on top, from the slopes
 * of its sides and the runs of ink in its rows and columns. Both rules are chains of tests that
 * leave with kRejected at the first failure. sisits_rule39 measures the right and left sides
 * alike, and the tests of stem and foot then compare the two records. sisits_rule40 goes from the
 * legs to the white between them, whose top row bounds the search for the crossbar. Slant and
 * variant are handed on through the shape.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// T

/// One side below the bar.
struct SideOfT {
  int bar = 0;       // the piece that is the bar's underside
  int row = 0;       // where the stem begins
  int distance = 0;  // of the stem from the side
  int foot = 0;      // the vertex near the bottom
  int flare = 0;     // how far the foot comes out, in percent of the width
  int farthest = 0;  // of the stem
};

bool find_side(const GlyphView& view, const SIDE_PROFILE& side, SideOfT& found) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = side.poly;
  found.bar = prof_first_ge(line.angle, 0, line.pieces - 1, steepness_of_bar(W));
  if (found.bar < 0) return false;
  // Piece k runs from vertex k to vertex k + 1, so the end of the bar piece is where the stem
  // begins. On this profile x is a row and y the distance from the side.
  found.row = line.x[found.bar + 1];
  found.distance = line.y[found.bar + 1];
  const int inset = pct(found.distance, W);
  if (inset < 24 || inset > 65 || pct(found.row, H) > 50) return false;
  // The side is known by its address, so a copy of the profile would be judged by the limits for
  // the left. A short piece after the bar on the right is counted to the bar; row and distance
  // keep the first corner, while the scans below start one piece later.
  if (&side == &R && line.turn[found.bar + 1] > -70 && line.dx[found.bar + 1] < frac(H, 19)) ++found.bar;

  found.foot = first_from(line, frac(H, 83));
  if (&side == &R) {
    for (int k = found.bar + 1; k < found.foot; ++k)
      if ((line.angle[k] < -20 || line.angle[k] >= 36) && std::abs(line.dy[k]) > 2) return false;
  }
  if (found.foot == line.pieces) {
    --found.foot;
  } else {
    // An edge that is 9 columns in at the foot and comes out to 3 below it gives, at W 21, 6 of 20
    // columns: a flare of 30, which passes on either side.
    found.flare = pct(line.y[found.foot] - prof_min(line.y, found.foot, line.pieces), W - 1);
  }
  found.farthest = prof_max(line.y, found.bar, found.foot);
  return found.flare <= (&side == &R ? 37 : 36);
}

/// The left edge of the stem; sets the slant.
struct StemOfT {
  int angle = 0;
  bool is_straight = false;
};

std::optional<StemOfT> find_stem(ShapeContext& shape, const GlyphView& view, const SideOfT& left,
                                 const SideOfT& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (left.flare > 25 && std::abs(right.flare - left.flare) > 16) return {};
  if (pct(H, W) >= 201 && pct(left.row, H) > 30) return {};
  const int edge = prof_argmax(line.dx, left.bar, line.pieces - 1);
  const StemOfT stem{line.angle[edge], std::abs(line.angle[edge]) < 5};
  if (stem.angle < -25 || stem.angle > 10) return {};
  // A longer piece above the bar sets the slant in place of the stem. With bar 0 that range is
  // empty, and left.bar is tested first so that its result isn't used as an index. An edge at -8
  // gives a slant of 8.
  const int above = prof_argmax(line.dx, 0, left.bar - 1);
  shape.rule_slant = left.bar > 0 && line.dx[above] > line.dx[edge] ? -line.angle[above] : -stem.angle;

  if (std::abs(left.distance - right.distance) > frac(W, stem.is_straight ? 19 : 22)) return {};
  if (pct(line.dx[edge], H) < 60) {
    const int end = last_up_to(line, frac(H, 83));
    for (int k = left.bar + 1; k <= end; ++k)
      if (line.angle[k] < -35 || (line.angle[k] >= 21 && line.dy[k] > 2)) return {};
  }
  if (std::abs(right.row - left.row) > frac(H, 13)) return {};
  if (!stem.is_straight && G.share(3) == 0) {
    const GlyphPoint end = glyph_edge_scan(G, {left.row, left.distance - 1}, EdgeScan::up);
    if (left.row - end.row >= 2 && end.col >= left.distance - 1) return {};
  }
  return stem;
}

/// Answers the width of the bar; 0 when it isn't flat.
int width_of_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly_b;
  if (line.vertices >= 3 && line.x[1] < W >> 1 && line.turn[1] < -10) return 0;
  const int first = last_up_to(line, (W + 2) >> 2);
  const int last = first_from(line, frac(W, 96));
  if (pct(prof_max(line.y, first, last), H) > 10) return 0;
  const int dent = highest(T.poly_a);
  if (T.poly_a.y[dent] > 0 && pct(T.poly.y[dent], H) > 10) return 0;
  return line.x[last] - line.x[first];
}

bool has_narrow_foot(const GlyphView& view, const SideOfT& left, const SideOfT& right, bool is_straight, int bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch foot = within(B.poly, 2);
  if ((B.poly.x[foot.first] + B.poly.x[foot.last]) >> 1 > frac(W, 73)) return false;
  const bool has_bar_serifs = G.share(3) != 0 && G.mean(3) < 40;
  // A bar of 18 and a foot of 8 in a width of 20 differ by 50 percent, just enough for a leaning
  // stem without serifs. A straight stem needs 10 here, but must then pass the two comparisons of
  // left and right below.
  const int difference = pct(std::abs(bar - foot.length), W);
  if (!has_bar_serifs && (pct(foot.length, W - 1) > 75 || difference < 10)) return false;
  if (!is_straight) return has_bar_serifs || difference >= 50;
  if (depth_of_bays(L) > frac(W, 19) && depth_of_bays(R) < 2) return false;
  return pct(std::abs(left.farthest - right.farthest), W) <= 15;
}

// A

constexpr int kRingA = 173;

/// The slopes of both legs.
struct Legs {
  int left = 0;
  int right = 0;
};

std::optional<int> find_leg(const SIDE_PROFILE& side, int height) {
  const PolylineStretch edge = profile_jump_scan(side.poly_c, kOwnSlope, 15, true);
  if (pct(edge.length, height) < 35) return {};
  return angle(side.poly_c, edge.first, edge.last);
}

bool has_steps_on_right(const GlyphView& view) {
  const POLYLINE& line = view.R.poly;
  for (int k = 0; k < line.pieces; ++k)
    if (line.angle[k] < -65 && line.x[k] > frac(view.H, 26) && line.x[k] < frac(view.H, 77) &&
        std::abs(line.dy[k]) > view.W >> 2)
      return true;
  return false;
}

bool find_legs(const GlyphView& view, Legs& legs) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(L.poly.x[lowest(L.poly)], H) < 45) return false;
  const std::optional<int> left = find_leg(L, H);
  const std::optional<int> right = find_leg(R, H);
  if (!left || !right) return false;
  legs = {*left, *right};
  // Each angle is measured from its own side, so a slant of the whole letter cancels in the sum
  // and what remains is how far the legs spread. Legs of -25 and 5 add up to -20 and pass; -20 and
  // 10 give -10 and are refused.
  if (legs.left < -47 || legs.left > 0 || legs.right < -45 || legs.right > 15 || legs.right + legs.left > -15 ||
      legs.left - legs.right > 20)
    return false;
  return !convex(L.poly) || mean_slope_dev(L.poly, L.poly.angle[polyline_longest_piece(L.poly)]) <= 20;
}

bool spreads_downward(const GlyphView& view, const Legs& legs) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int high = (H + 2) >> 2;
  const int low = frac(H, 96);
  if (low == H) return false;
  // The distances shrink downwards when the legs spread: 8 to 2 on the left and 7 to 3 on the
  // right make 10. A slant takes from one side what it adds to the other.
  const int spread = (R.values[high] - R.values[low]) + (L.values[high] - L.values[low]);
  if (spread < frac(H >> 1, 26)) return false;
  const int left = mean_slope_dev(L.poly_c, legs.left);
  const int right = mean_slope_dev(R.poly_c, legs.right);
  if (right > left + 12 || left > 30 || right > 21) return false;
  return pct(area(T.poly_a), W * H) <= 1 && pct(area(R.poly_a), W * H) <= 5 && pct(area(L.poly_a), W * H) <= 15;
}

bool has_runs_of_a(const GlyphView& view, const CROSSING_PROFILE& runs) {
  const SISITS_GLYPH& Gt = view.Gt;
  return runs.bin_share[2] >= 11 && runs.bin_mean[2] >= 46 && runs.bin_share[3] < 5 && runs.bin_share[4] < 5 &&
         Gt.share(1) >= 26 && Gt.mean(1) >= 31 && Gt.mean(1) <= 69;
}

/// The row below a ring on top; 0 when there is none.
int end_of_ring(const CROSSING_PROFILE& runs, int height) {
  int first = 0;
  while (first < height && runs.values[first] != 2) ++first;
  // With no row of two runs, first reaches the height and leaves here. At a height of 50, two runs
  // in rows 4 to 9 are 12 percent and answer 10; one row more makes 14 percent, too tall for a
  // ring, and answers 0.
  if (pct(first, height) >= 16) return 0;
  int end = first + 1;
  while (end < height && runs.values[end] == 2) ++end;
  return pct(end - first, height) < 14 ? end : 0;
}

/// Answers the row above the white between the legs; none when it isn't that of an 'A'.
std::optional<int> find_crotch(const GlyphView& view, const CROSSING_PROFILE& runs, int top) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (mean_abs_slope(B.poly_b) > 20) return {};
  const PolylinePeaks gaps = bays(B);
  const POLYLINE& depths = B.poly_a;
  const int gap = gaps.at[0];
  if (gaps.count != 1 || pct(depths.y[gap], H - top) < 13 || depths.y[gap] < B.poly.y[gap] - 2) return {};
  const int first = prof_last_le(depths.y, 0, gap, 2);
  const int start = depths.y[gap + 1] == depths.y[gap] ? gap + 1 : gap;
  const int last = prof_first_le(depths.y, start, depths.pieces, 2);
  const int middle = (depths.x[first] + depths.x[last]) >> 1;
  if (middle < frac(W, 45) || middle > frac(W, 77)) return {};
  const int row = H - B.poly.y[gap] - 1;
  // At H 30 the bound is 818 >> 7 = 6. White no deeper than that is refused when more than 70
  // percent of the rows above it have two runs.
  if (depths.y[gap] <= (26 * H + 38) >> 7 && bin_distribution(runs.values, 0, row).bin_share[2] > 70) return {};
  return row;
}

}  // namespace

int sisits_rule39(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (W < 3) return kRejected;
  const CROSSING_PROFILE lower = runs_of_rows(G, H >> 1, H - (H >> 1));
  if (lower.bin_share[2] > 30 || lower.bin_share[3] != 0) return kRejected;
  SideOfT right;
  SideOfT left;
  if (!find_side(view, R, right) || !find_side(view, L, left)) return kRejected;
  const std::optional<StemOfT> stem = find_stem(shape, view, left, right);
  if (!stem) return kRejected;
  const int bar = width_of_bar(view);
  if (bar == 0 || !has_narrow_foot(view, left, right, stem->is_straight, bar)) return kRejected;
  if (profile_plateau_test(G, {H >> 1, frac(H, 96), frac(H, 96), H - 1, 1})) shape.rule_variant = 1;
  return 'T';
}

int sisits_rule40(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  Legs legs;
  if (has_steps_on_right(view) || !find_legs(view, legs) || !spreads_downward(view, legs)) return kRejected;
  const CROSSING_PROFILE runs = H < 16 ? glyph_row_crossings_to(G) : G.row_crossings;
  if (!has_runs_of_a(view, runs)) return kRejected;
  const int top = end_of_ring(runs, H);
  const std::optional<int> crotch = find_crotch(view, runs, top);
  if (!crotch) return kRejected;

  const int below = *crotch + 1;
  // Gt holds the columns as rows, so bin 2 stands for columns between the legs that meet ink
  // twice, as at roof and crossbar. Without them the letter still passes when the crotch is in the
  // lower half and both coarse sides are one straight piece.
  const CROSSING_PROFILE inside = row_crossings_in_window(Gt, {L.values[below], top, W - R.values[below] - 1, below});
  const bool has_bar = inside.bin_share[2] >= 10;
  if (!has_bar && (*crotch < H / 2 || L.poly_c.vertices > 2 || R.poly_c.vertices > 2)) return kRejected;
  if (*crotch + 3 < H && profile_plateau_test(G, {*crotch + 2, *crotch + 3, *crotch + 3, H - 1, 2}))
    shape.rule_variant = 1;
  return top != 0 ? kRingA : 'A';
}

}  // namespace tevk
