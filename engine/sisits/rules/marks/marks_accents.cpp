/*
 * Tells small marks apart: accents, dashes, dots, commas and quotation marks. The tests run in a
 * fixed order and the first that holds decides, from the circumflex through pairs of strokes,
 * slanted accents, waves and dashes down to judge_dot, which takes what is left. Where the outline
 * can't settle it, the answer is an any_of value naming several characters. shape.rule_extra
 * carries the slant, centred on 50, and is also written on the way to some failures.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kCircumflex = 128;
constexpr int kDiaeresis = 129;
constexpr int kTilde = 132;

constexpr int kRaisedOrComma = any_of("',");
constexpr int kAnyDot = any_of(".,`'");
constexpr int kAnyComma = any_of(",'`");

// Accents

bool is_circumflex(const GlyphView& view, int ratio) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks gaps = bays(B);
  if (Gt.share(1) != 100 || gaps.count != 1 || mean_slope(L.poly) > -5 || mean_slope(R.poly) > -5 || !convex(T.poly) ||
      std::abs(mean_slope(T.poly)) > 10 || !convex(R.poly) || !convex(L.poly))
    return false;
  const int steepness = mean_abs_slope(T.poly);
  constexpr int kCaret = 40;  // the sign is steeper than the accent
  // Below 40 a sharply turning bay or a bump beneath rules out the accent; from 40 on neither is
  // looked at.
  if (steepness < kCaret &&
      (B.poly.turn[gaps.at[0]] < -110 || profile_find_bump(B.poly_a, {0, 65, W / 3, W}).length != 0))
    return false;
  // A top of 25 or more is steep enough by itself. From 16 to 24 the mark must be flat and its
  // simplified top must have three vertices, which makes vertex 1 the tip between the ends.
  if (steepness >= 25) return true;
  const POLYLINE& top = T.poly_c;
  const int tip = pct(top.x[1], W - 1);
  return steepness >= 16 && ratio <= 50 && top.vertices == 3 && (top.angle[0] < -9 || top.angle[1] >= 10) &&
         tip >= 30 && tip <= 70;
}

bool is_diaeresis(const GlyphView& view, int ratio) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(2) + Gt.share(3) + Gt.share(4) + G.share(3) + G.share(4) != 0 || ratio > 70) return false;
  int gap = Gt.mean(0);
  if (Gt.share(0) > 40) return false;
  if (Gt.share(0) == 0) {
    const POLYLINE& ink = Gt.ink_poly();
    const int thinnest = prof_argmin(ink.y, 1, ink.pieces - 1);
    if (ink.vertices < 3 || ink.y[thinnest] != 0 || ink.turn[thinnest] < 100) return false;
    gap = pct(ink.x[thinnest], W);
  }
  return std::abs(50 - gap) <= 10 && convex(L.poly) && convex(R.poly) &&
         std::abs(mean_slope(R.poly) - mean_slope(L.poly)) <= 30;
}

/// Whether a stroke rises to the right, or with `falls` the other way; tells how thick it is beside its slope.
bool is_slanted(ShapeContext& shape, const GlyphView& view, bool falls) {
  const int sign = falls ? -1 : 1;
  const int left = mean_slope(view.L.poly);
  const int right = mean_slope(view.R.poly);
  if (sign * mean_slope(view.B.poly) < 9 || sign * mean_slope(view.T.poly) > -9 || sign * left > -5) return false;
  // Set before the right side is tested, so a failure there leaves half a sum behind. Left -20 and
  // right 25 give 95; a rising stroke ends at 60 or more and a falling one at 40 or less.
  shape.rule_extra = 50 - left;
  if (sign * right < 5) return false;
  shape.rule_extra += right;
  return true;
}

bool may_be_accent(const GlyphView& view, int ratio) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  for (const SIDE_PROFILE* side : {&L, &R, &B, &T})
    if (!convex(side->poly_c) || depth_of_bays(*side) != 0) return false;
  return (Gt.share(1) == 100 || G.share(1) == 100) && ratio >= 50 && pct(ink_of_rows(view.G, 0, view.H), W * H) <= 75;
}

enum class Wave { none, possible, clear };

Wave judge_wave(const GlyphView& view, int ratio) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(1) != 100 || ratio < 20 || ratio > 55 || W - H < 3) return Wave::none;
  const int below = highest(B.poly_a);
  const int above = highest(T.poly_a);
  const int rise = B.poly_a.y[below];
  const int fall = T.poly_a.y[above];
  if ((fall > H >> 1 || rise > H >> 1) && pct(std::abs(fall - rise), H) > 30) return Wave::none;
  if (rise != 0 && fall != 0 && pct(std::abs(T.poly_a.x[above] - B.poly_a.x[below]), W) < 15) return Wave::none;
  if (mean_slope(B.poly) > 18) return Wave::none;
  constexpr int kSteep = 60;
  // Leaves out the start and the right end of the top, where a wave may be steep; for W = 20 the
  // limit is column 16. The test of the bottom leaves out its right end alone.
  if (T.poly.vertices > 2 && prof_max(T.poly.angle, 1, last_up_to(T.poly, (109 * W - 45) >> 7)) > kSteep)
    return Wave::none;
  if (B.poly.vertices > 2 && prof_max(B.poly.angle, 0, B.poly.pieces - 2) > kSteep) return Wave::none;
  if (depth_of_bays(L) != 0 || depth_of_bays(R) != 0) return Wave::none;

  if (fall == 0 || rise == 0 || T.poly.x[above] <= W / 2 || B.poly.x[below] >= W / 2) return Wave::possible;
  const auto bend = [](const POLYLINE& line, int from, int middle, int to) {
    return mean_abs_slope(line, from, middle) - mean_abs_slope(line, middle, to);
  };
  const int top_bend = bend(T.poly, 0, above, T.poly.pieces);
  if (pct(area(T.poly_a), W * H) < 6 && mean_slope(T.poly) >= -8 && top_bend < 9) return Wave::possible;
  // Negated because the lower hollow is expected to be steeper after its deepest point, the upper
  // one before it.
  const int bottom_bend = -bend(B.poly, 0, below, B.poly.pieces);
  return pct(area(B.poly_a), W * H) > 5 || mean_slope(B.poly) > 8 || bottom_bend > 8 ? Wave::clear : Wave::possible;
}

// Dashes

bool is_dash(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The ratio is kept in whole numbers: 18 by 10 gives 115 and passes, 17 by 10 gives 108 and
  // fails.
  if (Gt.share(0) != 0 || Gt.share(1) < 91 || Gt.share(2) + Gt.share(3) + Gt.share(4) != 0 || 64 * W / H < 115)
    return false;
  const int roughness = W < 11 ? 24 : 20;
  for (const POLYLINE* line : {&T.poly, &B.poly})
    if (mean_abs_slope(*line) > roughness || std::abs(mean_slope(*line)) > 10) return false;
  // The profiles count white from their own edge, so less white on top and more at the bottom both
  // mean ink turning up. Such a turn at the right end, or the mirrored one at the left, is no
  // dash.
  const int last_above = T.poly.vertices - 2;
  const int last_below = B.poly.vertices - 2;
  if (T.poly.x[last_above] > H / 2 && B.poly.x[last_below] > H / 2 && T.poly.angle[last_above] < -5 &&
      B.poly.angle[last_below] > 5)
    return false;
  if (T.poly.dx[0] < H / 2 && B.poly.dx[0] < H / 2 && T.poly.angle[0] >= 6 && B.poly.angle[0] < -5) return false;
  const int first = lowest(T.poly);
  const int last = prof_argmin_back(T.poly.y, 0, T.poly.pieces);
  if (T.poly.x[first] > W >> 2 && T.poly.x[last] < (3 * W) >> 2 && mean_slope(T.poly, 0, first) < -20 &&
      mean_slope(T.poly, last, T.poly.pieces) > 20)
    return false;
  const PolylinePeaks dents = bays(R);
  if (dents.count > 0 && R.poly_a.y[dents.at[0]] > W / 2) return false;
  // A depth of one pixel is allowed at any height, beyond that a quarter of H - 1: up to 3 with H
  // = 13.
  for (const SIDE_PROFILE* side : {&B, &T})
    if (depth_of_bays(*side) > 1 && 16 * depth_of_bays(*side) > 4 * H - 4) return false;
  return H < 5 || ink_of_rows(view.G, 0, view.H) >= (H * W) >> 1;
}

// Dots, commas and quotation marks

/// Two strokes apart, each higher than wide; two dots are an accent.
bool is_pair_of_strokes(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(2) < 80 || G.share(3) + G.share(4) + Gt.share(2) + Gt.share(3) + Gt.share(4) != 0) return false;
  const auto& ink = Gt.row_ink.values;
  // first is also the width of the left stroke, and W - 1 - last that of the right. With W = 11
  // and white columns 4 to 6 both are 4, so H must be 6 at least.
  const int first = prof_first_le(ink, 1, W - 2, 0);
  const int last = prof_last_le(ink, 1, W - 2, 0);
  return first >= 0 && 2 * H >= 3 * std::max(first, W - 1 - last) && std::abs(first + last + 1 - W) <= W / 4;
}

// For strokes that touch at the top: no white column, single runs high up, double runs low down
// and a bay from below through half the height.
bool is_double_quote(const GlyphView& view, int ratio) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto stands = [](const SIDE_PROFILE& side) {
    const int slope = mean_slope(side.poly);
    return convex(side.poly_c) && slope >= 0 && slope <= 20;
  };
  const PolylinePeaks gaps = bays(B);
  if (ratio < 60 || ratio >= 86 || Gt.share(1) != 100 || G.share(2) < 50 || G.share(1) + G.share(2) < 95 ||
      G.mean(1) >= 36 || G.mean(2) < 60 || !convex(T.poly_c) || mean_abs_slope(T.poly) > 15 || !stands(L) ||
      !stands(R) || gaps.count != 1 || B.poly_a.y[gaps.at[0]] < H / 2)
    return false;
  const PolylineStretch around = valley(B.poly_a, gaps.at[0]);
  return pct(B.poly_a.x[around.first], W) <= 40 && pct(B.poly_a.x[around.last], W) >= 40;
}

/// The top or bottom of a mark: its slope and where it is nearest to the edge, in percent.
struct End {
  int slope = 0;
  int first = 0;
  int last = 0;
};
// Divides by ratio to make slopes of tall and flat marks comparable: 20 at a ratio of 200 becomes
// 10. judge_dot has turned away ratios below 50 by then, so the divisor isn't 0.
std::optional<End> judge_end(const SIDE_PROFILE& side, int height, int width, int ratio) {
  const POLYLINE& line = side.poly;
  const PolylineStretch near = within(line, frac(height, 51));
  if (!convex(line, near.first, near.last)) return {};
  return End{100 * mean_slope(line) / ratio, pct(line.x[lowest(line)], width),
             pct(line.x[prof_argmin_back(line.y, 0, line.pieces)], width)};
}

/// The left or right of a mark.
struct Edge {
  int slope = 0;
  bool is_convex = false;
  int bay = 0;              // its row in percent, 0 for none
  int corners = 0;          // sharp ones
  bool is_flagged = false;  // a step to the tail of a comma
};

/// Whether the side may be that of a dot or a comma; `centre` is that of the ink, in percent.
std::optional<Edge> judge_edge(const GlyphView& view, const SIDE_PROFILE& side, int centre) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = side.poly;
  Edge edge{.slope = mean_slope(line), .is_convex = convex(side.poly_c)};
  const PolylinePeaks dents = bays(side);
  if (dents.count > 1) return {};
  // A bay deeper than a quarter of W settles the side here. It may not lie in the outer quarter of
  // the half that holds the ink's centre, and the outline before and after it must be convex.
  if (dents.count == 1 && side.poly_a.y[dents.at[0]] > W / 4) {
    const PolylineStretch around = valley(line, dents.at[0]);
    edge.bay = pct(line.x[dents.at[0]], H);
    edge.corners = 1;
    if ((centre < 50 ? edge.bay < 25 : edge.bay > 75) || !convex(line, 0, around.first) ||
        !convex(line, around.last, line.pieces))
      return {};
    return edge;
  }
  const auto is_level = [](const SIDE_PROFILE& end) { return std::abs(mean_slope(end.poly)) <= 14; };
  if (is_level(T)) {
    const int steepest = prof_argmax(line.angle, 0, line.pieces);
    // Compares addresses, so the caller must pass the view's own profile and not a copy. Only the
    // left side can be flagged.
    edge.is_flagged = &side == &L && line.angle[steepest] >= 66 && line.x[steepest] < 50 && line.y[steepest] < W / 3 &&
                      prof_min(line.y, steepest + 1, line.pieces) > W / 2;
    if (!edge.is_flagged) {
      // Seeks the first piece that turns in well beyond the mean slope; one ending in the upper 40
      // percent comes too early for a dot or comma.
      int k = 0;
      while (k < line.pieces - 1 && (line.angle[k] - edge.slope < 36 || line.dy[k] < 2)) ++k;
      if (k < line.pieces - 1 && pct(line.x[k + 1], H - 1) < 40) return {};
    }
  }
  if (is_level(B)) {
    const int fall = prof_last_le(line.angle, 1, line.pieces - 1, -36 - edge.slope);
    if (fall >= 0 && pct(line.x[fall], H - 1) > 60 && (line.dy[fall] > 2 || line.dx[fall] > 2)) return {};
  }
  for (int k = line.pieces - 1; k >= 1; --k)
    edge.corners += line.turn[k] < -60 || line.angle[k - 1] > 70 || line.angle[k] < -70;
  return edge;
}

/// The ink of the lower half in percent of that of the upper one.
int balance_of_halves(const GlyphView& view) {
  // With an odd H the middle row belongs to neither half: 9 rows compare 0 to 3 with 5 to 8.
  const int half = view.H / 2;
  return pct(ink_of_rows(view.G, view.H - half, view.H), ink_of_rows(view.G, 0, half));
}

// Under 8 rows the halves aren't compared. A balance of 65 to 69 is undecided, so the left side
// has the say.
int judge_blob(const GlyphView& view) {
  if (view.H < 8) return '.';
  const int balance = balance_of_halves(view);
  if (balance < 65) return kRaisedOrComma;
  if (balance >= 70) return '.';
  return convex(view.L.poly) ? kAnyDot : kRaisedOrComma;
}

/// By how the sides and the ends lean.
int judge_by_slopes(const Edge& left, const Edge& right, int ends, const End& bottom, int centre, int ratio) {
  if (right.bay != 0) return left.is_convex ? '\'' : kRejected;
  if (left.bay != 0) return right.is_convex ? kRaisedOrComma : kRejected;
  // This measures lean: it grows when the left side goes in downwards while the right goes out,
  // and equal slopes cancel. Left 20 and right -20 give 40, a stroke falling to the right. A
  // smaller lean needs the ends to agree.
  const int taper = left.slope - right.slope;
  if (taper > 35 || (taper >= 16 && ends > 30)) return '\'';
  if (taper < -35 || (taper < -15 && ends < -30)) return centre < 40 ? kRaisedOrComma : kAnyComma;
  const int foot = (bottom.first + bottom.last) >> 1;
  if (foot < 25) return kRaisedOrComma;
  if (foot > 75) return '\'';
  return ratio < 251 ? kAnyDot : kAnyComma;
}

int judge_dot(ShapeContext& shape, const GlyphView& view, int ratio) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (ratio < 50 || ratio > 500) return kRejected;
  if (G.share(1) < 80) return is_double_quote(view, ratio) ? '"' : kRejected;
  if (Gt.share(3) + Gt.share(4) != 0) return kRejected;
  if (W < 16 && H < 16 && glyph_row_crossings_to(Gt).bin_share[3] > 15) return kRejected;
  const POLYLINE& ink = G.ink_poly();
  const int centre = pct(polyline_median_x(ink, 0, ink.pieces), H - 1);
  const std::optional<Edge> left = judge_edge(view, L, centre);
  const std::optional<Edge> right = judge_edge(view, R, centre);
  const std::optional<End> top = judge_end(T, H, W, ratio);
  const std::optional<End> bottom = judge_end(B, H, W, ratio);
  if (!left || !right || !top || !bottom || left->corners + right->corners >= 2) return kRejected;

  const int taper = left->slope - right->slope;
  const int ends = top->slope - bottom->slope;
  // The same scale as in is_slanted, 50 - left + right.
  shape.rule_extra = 50 - taper;
  const int lean = bottom->slope + left->slope;
  // Has to come before the next test, which would turn away a flagged comma with 80 to 99 percent
  // single runs.
  if (ratio >= 106 && ratio <= 144 && left->is_flagged && left->corners == 1 && right->corners == 0 && lean >= -9 &&
      lean <= 14 && std::abs(top->slope) < 10 && std::abs(right->slope) < 10)
    return kAnyComma;
  if (G.share(1) < 100) return kRejected;
  if (left->is_convex && right->is_convex && std::abs(taper) < 10 && std::abs(ends) < 10 && ratio >= 81 && ratio <= 119)
    return judge_blob(view);
  if (ratio >= 61 && ratio < 180) {
    if (H < 8) return kAnyDot;
    // The limit is four fifths of the box: H = W = 11 gives 40 * 10 / 5 = 80 of 100.
    if (area(ink) > (4 * H - 4) * (W - 1) / 5) return balance_of_halves(view) >= 75 ? kAnyDot : kRaisedOrComma;
  }
  return judge_by_slopes(*left, *right, ends, *bottom, centre, ratio);
}

}  // namespace

int sisits_rule88(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const int ratio = pct(view.H, view.W);
  if (is_circumflex(view, ratio)) return kCircumflex;
  // Tried before the diaeresis, so two parted strokes that fit both become a quotation mark.
  if (is_pair_of_strokes(view)) return '"';
  if (is_diaeresis(view, ratio)) return kDiaeresis;
  if (may_be_accent(view, ratio)) {
    if (is_slanted(shape, view, false)) return any_of("\203,'");
    if (is_slanted(shape, view, true)) return any_of("\202`");
  }
  switch (judge_wave(view, ratio)) {
    case Wave::possible:
      return any_of("-_\204");
    case Wave::clear:
      return kTilde;
    case Wave::none:
      break;
  }
  return is_dash(view) ? any_of("-_") : judge_dot(shape, view, ratio);
}

}  // namespace tevk
