/*
 * Recognises colon, semicolon, slash, backslash and parentheses. The dotted signs are split at a
 * gap between two parts, whose sizes and ink are then compared; slashes need two straight parallel
 * sides; parentheses need a bulge on one side and a smooth hollow on the other, both bent away
 * from a common axis. Every rule returns a character, an undecided set or kRejected, and the slash
 * rule also leaves its slant in the shape. Side profiles count from their own edge, so an angle on
 * the right side has the opposite sign of the same direction on the left.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/marks/dot_gap.h"

namespace tevk {
namespace {

// : ;

bool has_dot_above(const GlyphView& view, const DotGap& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int rows = gap.upper;
  const int width = gap.upper_width;
  if (gap.rows() > 1 && runs_of_rows(G, gap.upper, gap.rows(), 2).bin_share[1] != 0) return false;
  // A dot may be up to twice as long one way as the other, and small dots are excused by the
  // difference of 2: 1 by 3 passes, 1 by 4 doesn't.
  if (std::abs(rows - width) > 2 && (2 * rows < width || 2 * width < rows)) return false;
  if (rows - gap.lower > 3) return false;
  if (std::abs(gap.lower_width - width) > 1 && !is_within(pct(gap.lower_width, width), 68, 260)) return false;
  const int middle = rows >> 1;
  const int middle_width = W - R.values[middle] - L.values[middle];
  return width - middle_width <= 2 || pct(middle_width, width) >= 75;
}

// / and backslash

/// The direction of a straight side; 0 when it isn't one.
int direction_of(const SIDE_PROFILE& side, int width) {
  const POLYLINE& line = side.poly;
  if (!convex(side.poly_c)) return 0;
  const int slope = line.angle[polyline_longest_piece(line)];
  // The end of a slanted stroke may be cut off flat or rounded, which makes the side run back to
  // the edge for a short way. That part is left out if the vertex nearest to the edge lies in the
  // first quarter for a rising side, or in the last quarter for a falling one.
  int start = 0;
  int end = line.pieces;
  if (slope > 0) {
    const int nearest = prof_argmin_back(line.y, 0, line.pieces);
    if (nearest > 0 && pct(line.x[nearest], width - 1) < 25) start = nearest;
  } else if (slope < 0) {
    const int nearest = lowest(line);
    if (nearest < end && pct(line.x[nearest], width - 1) >= 76) end = nearest;
  }
  // A vertical side has the slope 0 and so can't be told from a bent one by the result; the caller
  // rejects both.
  return mean_slope_dev(line, start, end, slope) <= 9 ? slope : 0;
}

// ( and )

bool has_runs_of_parenthesis(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  return H >= 6 && pct(W, H) < 61 && Gt.share(1) + Gt.share(2) >= 95 && G.share(1) >= 95 &&
         pct(ink.y[highest(ink)], W) < 86;
}

/// What the bulging side has to keep to.
struct BulgeLimits {
  int least_slope;  // of its longest piece
  int most_slope;
  int first_middle;  // in 128ths of the height
  int last_middle;
};

bool has_bulge(const SIDE_PROFILE& side, int height, const BulgeLimits& limits) {
  const POLYLINE& line = side.poly;
  const int longest = polyline_longest_piece(line);
  const int length = pct(line.dx[longest], height);
  if (!convex(side.poly_c) || length > 72 ||
      (length > 40 && !is_within(line.angle[longest], limits.least_slope, limits.most_slope)) ||
      line.turn[lowest(line)] > 55)
    return false;
  const int first = prof_first_le(side.values, 0, height - 1, 1);
  const int last = std::max(prof_last_le(side.values, 1, height - 1, 1), 0);
  // The bulge is placed halfway between the first and the last row within 1 of the edge. Rows 8
  // and 13 in a height of 20 give 10, inside the 4 to 12 allowed for ')'. Without such a row the
  // defaults give half the height.
  const int middle = ((first < 0 ? height : first) + last) >> 1;
  return is_within(middle, frac(height, limits.first_middle), frac(height, limits.last_middle));
}

/// The hollow side: the vertices where it begins, is deepest and ends.
struct HollowSide {
  int first = 0;
  int middle = 0;
  int last = 0;
};

std::optional<HollowSide> find_hollow(const SIDE_PROFILE& side, int height) {
  const POLYLINE& line = side.poly;
  const PolylinePeaks all = bays(side);
  // Two bays make a wavy side, and a piece over 72 percent of the height a straight one. With no
  // bay the side can still be hollow as a whole, which the concave test below decides; its middle
  // is then taken from a fixed height instead of a deepest vertex.
  if (all.count >= 2 || pct(line.dx[polyline_longest_piece(line)], height) > 72) return {};
  if (all.count == 1) {
    const PolylineStretch around = valley(line, all.at[0]);
    return HollowSide{around.first, all.at[0], around.last};
  }
  if (side.poly_c.vertices < 3 || !concave(side.poly_c)) return {};
  return HollowSide{0, last_up_to(line, frac(height, 77)), line.pieces};
}

/// The hollow has no sharp corner.
bool is_smooth(const POLYLINE& line, const HollowSide& hollow, int sharpest) {
  const int steepest = prof_argmax(line.angle, hollow.first, hollow.middle);
  if (line.angle[steepest] > 75 || line.turn[steepest + 1] < sharpest) return false;
  return prof_argmin(line.angle, hollow.middle, hollow.last) == steepest + 1 ||
         (line.angle[steepest] >= -75 && line.turn[steepest] >= -50);
}

/// The ink of the upper half in percent of that of the lower one.
int balance_of_halves(const GlyphView& view) {
  const int half = view.H / 2;
  int upper = ink_of_rows(view.G, 0, half);
  int lower = ink_of_rows(view.G, half, view.H);
  // With an odd height the middle row has been counted in the lower half, so half of its ink is
  // moved up. For 9 above and 13 below, with 3 in the middle row, 1 moves: 10 against 12, or 83
  // percent.
  if (view.H % 2 != 0) {
    const int shared = view.G.ink(half) >> 1;
    upper += shared;
    lower -= shared;
  }
  return pct(upper, lower);
}

}  // namespace

int sisits_rule59(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks left = bays(L);
  if (G.share(2) + G.share(3) + G.share(4) >= 9 || left.count >= 3 ||
      (left.count == 2 && L.poly.turn[left.at[1]] < -115) || bays(R).count > 1)
    return kRejected;
  DotGap gap;
  // The gap has to be found first, because has_dot_above and the tests after it read the fields it
  // fills in.
  if (!find_dot_gap(view, gap) || !has_dot_above(view, gap)) return kRejected;
  const int upper_ink = ink_of_rows(G, 0, gap.upper);
  const int lower_ink = ink_of_rows(G, gap.lower_row, H);
  // The zero check protects the division. In 32nds, the lower part may hold from 5/8 to about 4.4
  // times the ink of the upper: 10 against 16 gives 20 and passes, 9 gives 18 and fails.
  if (upper_ink == 0 || !is_within(32 * lower_ink / upper_ink, 20, 140)) return kRejected;
  if (gap.upper > 2 && pct(upper_ink, gap.upper_width * gap.upper) < 60) return kRejected;

  // A share below 76 percent means that the lower part is the taller one, so it has a tail or is a
  // stem. Parts of 3 and 6 rows in a height of 20 give ';', as the tail is 30 percent. With 3 and
  // 14 rows and a gap of 3 it is 70 percent, and the width decides between rejection and the
  // undecided set.
  if (std::abs(gap.upper - gap.lower) > 2 && pct(gap.upper, gap.lower) < 76) {
    const int tail = pct(gap.lower, H);
    if (pct(gap.rows(), H) > 35 || tail < 50) return ';';
    return tail > 70 || pct(gap.lower_width, gap.lower) < 25 ? kRejected : any_of("ij;\247");
  }
  return gap.lower < 3 || pct(lower_ink, gap.lower_width * gap.lower) >= 60 ? ':' : kRejected;
}

int sisits_rule58(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_max(ink.y, 0, ink.pieces);
  if (Gt.share(1) + G.share(1) != 200 || widest > frac(H, 35)) return kRejected;
  const int left = direction_of(L, W);
  const int right = left == 0 ? 0 : direction_of(R, W);
  if (right == 0 || (ink.vertices > 2 && pct(prof_min(ink.y, 1, ink.pieces - 1), widest) < 33)) return kRejected;
  // The right side's angle has the opposite sign, so half the difference is the mean direction:
  // -30 and 28 give -29, a '/'; -16 and 12 give -14, which is undecided. The slant is stored
  // before the decision and stays set after a rejection.
  const int slope = (left - right) >> 1;
  shape.rule_slant = -slope;
  if (slope < -20) return '/';
  if (slope <= -10) return any_of("lI1/");
  return slope <= 10 ? kRejected : '\\';
}

int sisits_rule57(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_parenthesis(view) || R.poly.angle[R.poly.pieces - 1] < 7 || !has_bulge(R, H, {-30, 35, 27, 79}))
    return kRejected;
  // Both sides must deviate from the axis of the stroke, which a straight stroke wouldn't do, and
  // by similar amounts. The right side is compared with -axis because it is measured from the
  // other edge.
  const int axis = mid_line_angle(view);
  const int left = mean_slope_dev(L.poly, axis);
  const int right = mean_slope_dev(R.poly, -axis);
  if (!is_within(left, 6, 34) || !is_within(right, 9, 34) || !is_within(right - left, -6, 14) ||
      std::abs(axis - mean_slope(L.poly)) >= 8 || std::abs(mean_slope(R.poly) + axis) >= 9)
    return kRejected;
  const std::optional<HollowSide> hollow = find_hollow(L, H);
  if (!hollow || (L.poly.y[hollow->first] < 2 && L.poly.y[hollow->middle] <= H / 20) ||
      !is_smooth(L.poly, *hollow, -55) ||
      !is_within(pct((L.poly.x[hollow->last] + L.poly.x[hollow->first]) / 2, H), 40, 60))
    return kRejected;
  if (!convex(B.poly, prof_first_le(B.poly.y, 0, B.poly.pieces, H >> 1), B.poly.pieces)) return kRejected;
  return is_within(balance_of_halves(view), 50, 130) ? ')' : kRejected;
}

int sisits_rule56(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int last = L.poly.pieces - 1;
  // The limits of the bulge are nearly those of ')' turned by half a circle: the slopes change
  // sign, and rows 27 to 79 become 49 to 101, with 99 used here.
  if (!has_runs_of_parenthesis(view) || L.poly.angle[last_up_to(L.poly, 1)] >= -9 || L.poly.turn[1] >= 61 ||
      (L.poly.angle[last] < 4 && L.poly.dx[last] > frac(H, 26)) || !has_bulge(L, H, {-35, 30, 49, 99}))
    return kRejected;
  const int axis = mid_line_angle(view);
  const int left = mean_slope_dev(L.poly, axis);
  const int right = mean_slope_dev(R.poly, -axis);
  if (!is_within(left, 7, 32) || (left > 28 && pct(H, W) < 175) || !is_within(right, 7, 34) ||
      !is_within(left - right, -6, 14) || std::abs(axis - mean_slope(L.poly)) >= 7 ||
      std::abs(mean_slope(R.poly) + axis) >= 9)
    return kRejected;
  const std::optional<HollowSide> hollow = find_hollow(R, H);
  if (!hollow || !is_smooth(R.poly, *hollow, -50) || prof_first_le(R.poly.turn, 1, R.poly.pieces - 1, -59) >= 0 ||
      pct(R.poly.x[hollow->first], H - 1) > 15 || pct(R.poly.x[hollow->last], H - 1) < 85)
    return kRejected;
  if (!convex(T.poly, 0, prof_last_le(T.poly.y, 0, T.poly.pieces, H >> 1))) return kRejected;
  return balance_of_halves(view) >= 50 ? '(' : kRejected;
}

}  // namespace tevk
