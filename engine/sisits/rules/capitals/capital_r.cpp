/*
 * Decides whether a glyph is an 'R' by a chain of tests on its run counts and on its outline as
 * seen from the four sides. sisits_rule43 first finds the waist, and the tests for bowl, top, gap
 * and leg are measured against it. The stem's slope has to be known before the gap is judged, and
 * it also gives the slant. The first test to fail rejects the glyph. Profiles hold distances from
 * their own side: on the right one, x is a row and y the white between edge and ink.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

/// Where bowl and leg meet on the right.
struct Waist {
  // A vertex of the right side's polyline; its last vertex, numbered like the count of pieces,
  // when no waist was found.
  int vertex = 0;
  int row = 0;
  bool found = false;  // otherwise it is taken half way down
};

bool find_waist(const GlyphView& view, Waist& waist) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int notch = prof_first_le(line.turn, 1, line.pieces - 1, 0);
  if (notch < 0) {
    // Not a rejection: a side without a notch goes on with half the height, and find_stem then
    // asks for straight edges on both sides.
    waist = {line.pieces, H >> 1, false};
    return true;
  }
  const int distance = line.y[notch];
  int below = line.x[notch];
  while (below < R.count && R.values[below] == distance) ++below;
  // The waist is the middle of the rows that keep the notch's distance. If these are rows 18 to
  // 21, `below` ends at 22 and `above` at 17, so the row is 19 and the stretch 4 rows long.
  int above = line.x[notch];
  while (above > 0 && R.values[above] == distance) --above;
  waist = {notch, (above + below) >> 1, true};
  // Too long a stretch is no waist: with H = 40 the limit is 2053 >> 7, so 16 rows already fail.
  // `waist` is filled even then, so only the answer tells whether it counts.
  if (below - above - 1 >= (51 * H + 13) >> 7 || waist.row < frac(H, 45) || waist.row > frac(H, 90)) return false;
  // A short piece of unchanged distance at the notch is skipped, so that the angle tested is that
  // of the piece where the leg sets out.
  const bool is_level = line.y[notch + 1] == distance && line.dx[notch] < frac(H, 19);
  return line.angle[notch + is_level] >= -70;
}

bool has_runs_of_r(const GlyphView& view, const Waist& waist) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const CROSSING_PROFILE bowl = runs_of_rows(G, 0, waist.row);
  if (bowl.bin_share[2] < 20 || bowl.bin_share[3] >= 10) return false;
  const int last_row = waist.found ? waist.row + 1 : frac(H, 77);
  const int width = waist.found ? W - prof_min(R.poly.y, 0, waist.vertex) : W;
  return row_crossings_in_window(Gt, {0, 0, width - 1, last_row}).bin_share[2] >= 17;
}

/// Below the waist the right side runs out to the foot of the leg.
bool has_leg_on_right(const GlyphView& view, const Waist& waist) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  if (waist.vertex == 0) return true;
  if (convex(line, waist.vertex, line.pieces)) {
    const bool has_serif = waist.vertex != line.pieces - 1 && line.angle[line.pieces - 1] >= 81;
    const int end = line.pieces - has_serif;
    if (mean_slope(line, waist.vertex, end) > -5 && mean_abs_slope(line, waist.vertex, end) > 15) return false;
  }
  const int foot = prof_argmin(line.y, waist.vertex, line.pieces);
  // Rejects only a foot that ends high, turns back sharply and then bends the other way. The check
  // of `foot` comes before the read of the vertex after it.
  return line.x[foot] >= frac(H, 102) || line.turn[foot] < 81 || foot >= line.pieces - 1 || line.turn[foot + 1] >= 0;
}

/// Answers the slope of the stem; none when it isn't that of an 'R'.
std::optional<int> find_stem(ShapeContext& shape, const GlyphView& view, const Waist& waist) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch left = profile_jump_scan(L.poly, kOwnSlope, 15, true);
  const int slope = angle(L.poly, left.first, left.last);
  const int bay = highest(L.poly_a);
  const PolylineStretch around = valley(L.poly_a, bay);
  // A stem that leans to the right comes nearer to the left edge further down, so its slope is
  // negative. Up to 30 that way passes, but only 10 the other way.
  if (mean_abs_slope(L.poly_a, around.first, around.last) > 22 || slope < -30 || slope > 10) return {};
  if (slope >= -5 && pct(L.poly_a.y[bay], W - 1) > 12) shape.rule_variant = 1;
  if (waist.found) return pct(left.length, H) >= 36 ? std::optional(slope) : std::nullopt;

  if (G.share(3) > 5 || Gt.share(3) > 5) return {};
  const PolylineStretch right = profile_jump_scan(R.poly, kOwnSlope, 15, true);
  const int other = angle(R.poly, right.first, right.last);
  // Seen from opposite sides, parallel edges have slopes of opposite sign: -12 on the left and 12
  // on the right add up to 0.
  if (pct(right.length, H) < 70 || pct(left.length, H) < 70 || std::abs(other + slope) > 10 || other < -10 ||
      other > 30)
    return {};
  return slope;
}

bool has_round_bowl(const GlyphView& view, const Waist& waist) {
  const POLYLINE& line = view.R.poly;
  if (!waist.found) return true;
  if (waist.vertex < 2) return false;
  const int start = last_up_to(line, 1);
  const int chord = vector_angle(0, line.y[start], line.x[waist.vertex], line.y[waist.vertex]);
  return mean_slope_dev(line, start, waist.vertex, chord) >= 13 && line.angle[waist.vertex - 1] >= 0;
}

bool has_flat_top(const GlyphView& view, const Waist& waist) {
  const SIDE_PROFILE& T = view.T;
  const PolylinePeaks dents = bays(T);
  const int dent = dents.at[0];
  // One dent is allowed if it reaches down to the waist or lower: there the leg sticks out beyond
  // the bowl and is seen from above.
  return dents.count == 0 ||
         (dents.count == 1 && T.poly.y[dent] >= view.R.poly.x[waist.vertex] && T.poly.y[dent] > T.poly_a.y[dent] + 2);
}

/// The leg ends in a foot and not in a curve that belongs to a 'B' or 'D'.
bool has_plain_foot(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, 1);
  if (last >= B.poly.pieces || pct(B.poly.x[last], W) >= 88 || !convex(B.poly, last, B.poly.pieces)) return true;
  const int slope = mean_slope(B.poly, last, B.poly.pieces);
  if (slope < 21 || slope > 54) return true;
  const int bend = std::max(prof_last_le(R.poly.turn, 0, R.poly.pieces - 1, 0), 0);
  return pct(R.poly.x[bend], H) >= 60 || G.share(3) == 0 || G.share(3) >= 20;
}

/// A gap between the legs that reaches far up has to have the leg on its right.
bool has_leg_beside_deep_gap(const GlyphView& view, const Waist& waist, int gap, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = B.poly_a;
  if (depths.y[gap] <= (90 * H - 26) >> 7) return true;
  const PolylinePeaks dents = bays(R);
  if (dents.count == 1) {
    const int high = prof_first_ge(depths.y, 0, gap, waist.row);
    if (high < 0 || (depths.x[high] > (W + 2) >> 2 && R.poly.y[dents.at[0]] < frac(W, 38))) return false;
  }
  const PolylineStretch around = valley(depths, gap);
  if (mean_slope(B.poly, around.first, around.last) + stem > -5) return false;
  const int triple = prof_first_ge(Gt.row_crossings.values, depths.x[gap], W - 1, 3);
  return triple <= 0 || Gt.runs(triple - 1) == 2;
}

bool has_gap(const GlyphView& view, const Waist& waist, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks gaps = bays(B);
  const int gap = gaps.at[0];
  const int rows = B.poly.y[gap];
  if (gaps.count != 1 || rows < frac(H - waist.row, 51) || B.poly_a.y[gap] < rows - 3 || !has_plain_foot(view))
    return false;
  const int dent = highest(R.poly_a);
  const int nearest = prof_argmin(R.poly.y, dent, R.poly.pieces);
  // Between dent and leg the side must not cut in past the gap's column: for W = 30 and column 12
  // it may be 17 away from the right edge, not more.
  if (nearest > dent && prof_max(R.poly.y, dent, nearest) > W - B.poly_a.x[gap] - 1) return false;
  const int high = prof_first_ge(B.poly_a.y, 0, gap, frac(H - waist.row, 77));
  if (high > 0 && B.poly_a.angle[high - 1] < 60 && B.poly_a.y[high - 1] < 2) return false;
  return has_leg_beside_deep_gap(view, waist, gap, stem);
}

/// The leg has to start at the waist, and be a stroke of its own.
bool has_leg_below_waist(const GlyphView& view, const Waist& waist) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  if (!waist.found) return true;
  const bool is_level = line.y[waist.vertex + 1] == line.y[waist.vertex] && line.dx[waist.vertex] < frac(H, 26);
  const int start = waist.vertex + is_level;
  if (line.x[start] > (96 * H - 32) >> 7) return false;
  const int last = line.pieces - 1;
  const int end = line.angle[last] >= 81 && line.dx[last] < 3 ? last : line.pieces;
  const CROSSING_PROFILE legs = runs_of_rows(G, waist.row, H - 1 - waist.row);
  if (convex(line, start, end)) {
    const int foot = prof_argmin(line.y, start, end);
    if (line.x[foot] < waist.row + frac(line.x[end] - waist.row, 77) && mean_slope(line, foot, end) > 11 &&
        legs.bin_share[3] < 25)
      return false;
  } else if (legs.bin_share[2] < 20) {
    return false;
  }
  // The walk starts in the column just right of the ink, 24 for W = 30 and a distance of 6. It
  // must not climb more than a row, unless it comes out at the right side.
  const GlyphPoint up = glyph_edge_walk(G, {waist.row, W - line.y[start]}, EdgeWalk::up_right);
  return up.row >= waist.row - 1 || up.col >= W - R.values[up.row] - 1;
}

}  // namespace

int sisits_rule43(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(1) >= 60 || G.share(2) <= 42 || G.mean(2) <= 30 || G.mean(2) >= 68 || G.share(3) >= 40 ||
      Gt.share(4) >= 10 || pct(W, H) >= 141)
    return kRejected;
  Waist waist;
  if (!find_waist(view, waist) || !has_runs_of_r(view, waist) || !has_leg_on_right(view, waist)) return kRejected;
  const std::optional<int> stem = find_stem(shape, view, waist);
  if (!stem || !has_round_bowl(view, waist) || !has_flat_top(view, waist)) return kRejected;
  if (!has_gap(view, waist, *stem) || !has_leg_below_waist(view, waist)) return kRejected;
  shape.rule_slant = -*stem;
  // Variant 2 replaces the 1 that find_stem may have set.
  if (pct(Gt.ink(1), H) >= 91) shape.rule_variant = 2;
  return 'R';
}

}  // namespace tevk
