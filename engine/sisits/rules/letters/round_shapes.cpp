/*
 * Decides from a glyph's runs, outline and corners whether it is a closed ring or an 'a' without a
 * roof. The two rules build a read-only GlyphView and pass it through a chain of yes-or-no tests,
 * where the first failure answers kRejected. L, R, T and B are the outline seen from the four
 * sides, with y as the distance from that side, and Gt is the glyph with rows and columns swapped.
 * Only on acceptance does a rule write to the shape.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

constexpr int kRoundA = 155;  // 'a' without a roof

// o, O, 0 and the ring of an accent

bool has_runs_of_ring(const SISITS_GLYPH& glyph, bool is_small) {
  if (glyph.share(4) != 0 || glyph.share(3) >= (is_small ? 1 : 10)) return false;
  return glyph.share(2) > (is_small ? 20 : 30) || direction_signature(glyph.row_crossings, 2) == 0121;
}

bool is_smooth(const SIDE_PROFILE& side) {
  // Two vertices make a single straight piece, which is convex yet no arc, so it is refused as
  // well.
  return convex(side.poly_c) && bays(side).count == 0 && side.poly.vertices != 2;
}

/// Opposite sides bend alike, and neither is a straight stroke.
bool has_even_bends(const GlyphView& view, int axis, bool is_small) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left = mean_slope_dev(L.poly, axis);
  const int right = mean_slope_dev(R.poly, -axis);
  if (std::abs(left - right) >= 12) return false;
  if (std::abs(mean_slope_dev(B.poly, axis) - mean_slope_dev(T.poly, -axis)) > (is_small ? 25 : 14)) return false;
  // After the loop straight still holds the value of R, the last side visited, and is weighed
  // against the bend of L. A piece of 16 rows out of 20 gives 80: too little for the limit of 81,
  // but over 71, so the glyph fails once left is 21 or more.
  int straight = 0;
  for (const SIDE_PROFILE* side : {&L, &R}) {
    const int longest = polyline_longest_piece(side->poly);
    straight = pct(side->poly.dx[longest], H);
    if (straight > 70 && std::abs(side->poly.angle[longest]) > 5) return false;
  }
  return !(straight >= 81 && left >= 16) && !(straight >= 71 && left >= 21);
}

bool differ(int a, int b, int most) {
  // Both tests must agree, so small corners with a wild ratio still count as alike. Values 600 and
  // 200 have a ratio of 300 and a gap of 400: they differ at a limit of 256, but not at 400, which
  // the gap must exceed.
  const int ratio = pct(a, b);
  return std::abs(a - b) > most && (ratio < 45 || ratio > 220);
}

bool has_even_corners(const GlyphView& view, bool is_small) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  ThinEdges thin = thin_edges_of(view);
  thin.left = pct(Gt.ink(0), Gt.ink(1)) < 60;
  thin.right = pct(Gt.ink(W - 1), Gt.ink(W - 2)) < 60;
  const Corners corners = corners_of(view, thin);
  return !differ(corners.left(), corners.right(), is_small ? 400 : 256) &&
         !differ(corners.top_left, corners.bottom_right, is_small ? 800 : 512);
}

// a without a roof

bool has_runs_of_round_a(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // A roof above the bowl would add columns that cross three strokes, hence the tight limit on Gt.
  return pct(H, W) >= 65 && G.share(2) >= 50 && G.share(3) + G.share(4) <= 45 && Gt.share(2) >= 35 &&
         Gt.share(3) + Gt.share(4) <= 15 && runs_of_rows(G, 0, H >> 1).bin_share[3] <= 30;
}

bool has_single_stroke_on_left(const GlyphView& view) {
  const POLYLINE& ink = view.Gt.ink_poly();
  const PolylinePeaks strokes = polyline_count_peaks2(ink);
  return strokes.count > 0 && ink.x[strokes.at[0]] <= view.W / 2 &&
         (strokes.count == 1 || ink.x[strokes.at[1]] > view.W / 2);
}

bool has_round_left(const GlyphView& view) {
  const POLYLINE& line = view.L.poly;
  const int start = line.x[1] < 3 && line.x[1] < frac(view.H, 15);
  return line.vertices - start >= 3 && convex(line, start, line.pieces) &&
         polyline_crossing_x(line, 0, 0) - polyline_crossing_x_fwd(line, 0, 0) <= 400;
}

/// A stem that may have a notch above its foot.
bool has_stem_on_right(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int bay = last_deepest_bay(R);
  const int depth = R.poly_a.y[bay];
  if (depth > 1 && (pct(depth, H) > 30 || pct(R.poly_a.x[bay], H) < 40)) return false;

  // Finds the first vertex from the top that does not bend outward. Below about 40 percent of the
  // height it may stay if the edge above it is fairly straight; higher up it is refused only when
  // it bends in sharply. If there is none, notch equals pieces and nothing is tested.
  int notch = 1;
  while (notch < line.pieces && line.turn[notch] >= 1) ++notch;
  if (notch < line.pieces) {
    if (line.x[notch] > frac(H, 51)) {
      if (mean_abs_slope(line, 0, notch) > 30) return false;
    } else if (line.turn[notch] < -30 && line.angle[notch - 1] < 15) {
      return false;
    }
  }
  const int quarter = (H + 2) * 32 >> 7;
  const int farthest = prof_max(line.y, last_up_to(line, frac(H, 19)), first_from(line, H - quarter));
  if (pct(farthest, W) > 40) return false;
  if (prof_first_ge(line.angle, 0, last_up_to(line, H >> 1) - 1, 71) >= 0) return false;
  if (mean_slope(line) > 10 && mean_slope(L.poly) > 0) return false;
  return !convex(R.poly_c) || mean_slope_dev(R.poly_c, R.poly_c.angle[polyline_longest_piece(R.poly_c)]) <= 23;
}

bool has_closed_bottom(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int bay = highest(B.poly_a);
  const int depth = B.poly_a.y[bay];
  if (depth > 1) {
    const int column = B.poly_a.x[bay];
    if (pct(depth, H) > 40 || pct(area(B.poly_a), H * W) > 10 || pct(column, W) < 32) return false;
    if (runs_of_rows(Gt, column, W - column).bin_share[3] > 10 && mean_slope(L.poly) > -17) return false;
  }
  const int notch = last_deepest_bay(R);
  const int row = R.poly.x[notch];
  // H - row - 1 rows lie below the notch. If the bottom bay is shallower than that, no row between
  // the middle and the notch may have three runs: with H 20, row 14 and depth 4, rows 10 to 13 are
  // checked.
  if (notch != 0 && row > H >> 1 && depth < H - row - 1 && runs_of_rows(G, H >> 1, row - (H >> 1), 4).bin_share[3] > 0)
    return false;
  const int nearest = lowest(B.poly);
  if (nearest != 0 && B.poly.x[nearest] > W >> 1 && nearest - 1 == polyline_longest_piece(B.poly) &&
      B.poly.angle[nearest - 1] < -10)
    return false;
  if (notch == 0) return true;
  const int above = valley(R.poly_a, notch).first;
  return R.poly.x[above] <= frac(H, 51) || R.poly.turn[above] < 1 ||
         R.poly.x[prof_argmin_back(R.poly.y, 0, notch)] <= frac(H, 13);
}

/// Whether the left corners are hardly rounder than the right ones.
bool is_as_round_on_right(const GlyphView& view) {
  const Corners corners = corners_of(view, thin_edges_of(view));
  return corners.left() - corners.right() < 500 || pct(corners.left(), corners.right()) < 200;
}

bool has_closed_top(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly;
  const int bay = highest(T.poly_a);
  const int depth = T.poly_a.y[bay];
  if (depth > 1 && (pct(depth, H) > 25 || pct(T.poly_a.x[bay], W) < 50 || pct(area(T.poly_a), H * W) > 5)) return false;

  const int last = line.x[prof_last_le(line.y, 0, line.pieces, H >> 1)];
  if (polyline_crossing_x_fwd(line, 0, 0) - polyline_crossing_x(line, W - last - 1, 0) < 400) {
    // The stem's top is the first vertex within 1 of the right edge, or else the nearest one. It
    // must lie in the upper half, and one piece must cover most of the rows below: H 20 and row 4
    // give (16 * 115 - 51) >> 7, so at least 13.
    int stem = prof_first_le(R.poly.y, 0, R.poly.pieces, 1);
    if (stem < 0) stem = lowest(R.poly);
    const int row = R.poly.x[stem];
    if (row > H >> 1 || R.poly.dx[polyline_longest_piece(R.poly)] < ((H - row) * 115 - 51) >> 7) return false;
  }
  const int nearest = lowest(line);
  return nearest <= 1 || line.turn[nearest - 1] >= -65;
}

}  // namespace

int sisits_rule04(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const bool is_small = H < 10;
  if (H < 6 || !is_smooth(L) || !is_smooth(R) || !is_smooth(T) || !is_smooth(B)) return kRejected;
  if (!has_runs_of_ring(G, is_small) || !has_runs_of_ring(Gt, is_small) || std::abs(G.mean(2) - 50) >= 13)
    return kRejected;
  const int axis = mid_line_angle(view);
  if (!has_even_bends(view, axis, is_small) || !has_even_corners(view, is_small)) return kRejected;
  if (slow_start(B) > W >> 1 || slow_start(R) > H >> 1) return kRejected;
  shape.rule_slant = -axis;
  return any_of("oO0\267\205");
}

int sisits_rule03(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_round_a(view) || !has_single_stroke_on_left(view) || !has_round_left(view)) return kRejected;
  if (!has_stem_on_right(view) || !has_closed_bottom(view)) return kRejected;
  // With no notch at the bottom, right or top, and right corners about as round as the left ones,
  // nothing shows a stem, so the shape passes for a ring.
  if (convex(B.poly) && convex(R.poly) && convex(T.poly) && is_as_round_on_right(view)) return kRejected;
  const int last = B.poly.pieces - 1;
  if (B.poly.y[last + 1] == 0 && B.poly.dx[last] > W >> 1 && B.poly.angle[last] < 1 && mean_slope(L.poly) < -3)
    return kRejected;
  if (!has_closed_top(view)) return kRejected;
  if (G.share(3) == 0) return kRoundA;
  const int notch = prof_argmin(R.poly.turn, 1, R.poly.pieces - 1);
  if (R.poly.turn[notch] < -55 && pct(R.poly.x[notch], H) > 55) shape.rule_variant = 4;
  return kRoundA;
}

}  // namespace tevk
