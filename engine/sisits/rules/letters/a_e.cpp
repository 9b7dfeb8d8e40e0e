#include <algorithm>
#include <bit>
#include <cstdlib>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// a with a roof

/// A side that swells, draws in and swells again: the left of an 'a'.
bool has_bowl_below_roof(const POLYLINE& line, int height, int least_angle) {
  if (line.vertices < 5) return false;
  int waist = 1;
  while (waist < line.pieces && line.turn[waist] >= 0) ++waist;
  if (waist == line.pieces || pct(line.x[waist], height) > 55 || line.angle[waist - 1] < least_angle) return false;
  int bowl = waist + 1;
  while (bowl < line.pieces && line.turn[bowl] <= 0) ++bowl;
  if (bowl >= line.pieces || pct(line.x[bowl - 1], height) > 60 || line.angle[bowl - 1] >= 0) return false;
  for (int k = bowl; k < line.pieces; ++k)
    if (line.turn[k] < 0 || line.turn[k] > 100) return false;
  return true;
}

/// How wide a side comes within `level` of its edge.
struct Reach {
  int first;
  int last;
};
Reach reach_of(const POLYLINE& line, int level) {
  return {prof_first_le(line.y, 0, line.pieces, level), prof_last_le(line.y, 0, line.pieces, level)};
}

bool has_runs_of_a(const GlyphView& view) {
  const SISITS_GLYPH& G = view.G;
  if (G.share(4) >= 11 || G.share(3) >= 31) return false;
  const CROSSING_PROFILE roof = runs_of_rows(G, 0, view.H >> 1);
  return roof.bin_share[3] < 11 && roof.bin_share[4] == 0;
}

bool has_broad_foot(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const Reach foot = reach_of(B.poly, frac(H, 51));
  if (pct(B.poly.x[foot.last] - B.poly.x[foot.first], W) < 70) return false;
  if (B.poly.vertices >= 3 && B.poly.angle[0] > 0) return false;
  if (!convex(B.poly_c, 0, last_up_to(B.poly_c, W >> 1))) return false;
  const POLYLINE& envelope = B.poly_b;
  int end = envelope.pieces;
  if (envelope.angle[end - 1] > 70 && pct(envelope.y[end - 1], H) < 15) --end;
  const int nearest = prof_argmin(envelope.y, first_from(envelope, W >> 1), end);
  return pct(area(envelope, nearest, end), (W - envelope.x[nearest]) * H) <= 12;
}

/// Answers where the roof ends on the right; 0 when there is none.
int end_of_roof(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int level = frac(H, 38);
  const Reach roof = reach_of(T.poly, level);
  if (pct(T.poly.x[roof.last] - T.poly.x[roof.first], W) < 45) return 0;
  const Reach coarse = reach_of(T.poly_c, level);
  if (!convex(T.poly_c, std::max(coarse.first - 1, 0), std::min(coarse.last + 1, T.poly_c.pieces))) return 0;
  return T.poly.x[roof.last];
}

/// What the sides of an 'a' tell.
struct SidesOfA {
  bool is_open_above = false;  // no third stroke in any column
  bool has_bay = true;         // on the left
  int right_bay = 0;           // how far its ground is from the edge
  int ground = 0;              // of the left one
  int depth = 0;
  int bowl_top = 0;  // vertex
  bool like_8 = false;
};

bool judge_right_of_a(const GlyphView& view, SidesOfA& sides) {
  const SIDE_PROFILE& R = view.R;
  const int bay = last_deepest_bay(R);
  const int depth = R.poly_a.y[bay];
  if (depth <= 1) return true;
  if (pct(depth, view.H) > 20 || pct(R.poly_a.x[bay], view.H) < 60 || bays(R).count > 1 || sides.is_open_above)
    return false;
  sides.right_bay = R.poly.y[bay];
  return true;
}

/// Whether the white below the roof could be closed, as in an '8'. None when the glyph is no 'a'.
bool judge_shallow_bay(const GlyphView& view, int bay, SidesOfA& sides) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int middle = frac(W, 51);
  const GlyphPoint end = glyph_edge_walk(G, {L.poly.x[bay], sides.ground - 1}, EdgeWalk::up_right);
  const bool has_thin_foot = 2 * G.ink(H - 1) < G.ink(H - 2);
  if (end.col >= middle || polyline_crossing_x_fwd(R.poly, 0, 0) - polyline_crossing_x(R.poly, has_thin_foot, 0) >= 500)
    return true;
  if (glyph_edge_walk(G, {end.row - 1, end.col + 1}, EdgeWalk::up_right).col < middle) return false;
  if (has_bowl_below_roof(R.poly, H, 1)) return false;
  sides.like_8 = true;
  return true;
}

bool judge_left_of_a(const GlyphView& view, SidesOfA& sides) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int bay = last_deepest_bay(L);
  sides.bowl_top = bay;
  if (bay == L.poly.pieces) {
    sides.has_bay = false;
    sides.ground = L.poly.y[last_up_to(L.poly, H / 2)];
    return true;
  }
  sides.depth = L.poly_a.y[bay];
  sides.ground = L.poly.y[bay];
  sides.bowl_top = prof_first_le(L.poly_a.y, bay + 1, L.poly_a.pieces, frac(W, 19)) - 1;
  if (sides.depth >= frac(W, 83)) {
    if (row_crossings_in_window(Gt, {W - sides.ground, 0, W - 1, L.poly.x[bay]}).bin_share[2] > 15) return false;
  } else {
    const GlyphPoint start{L.poly.x[sides.bowl_top], L.poly.y[sides.bowl_top] - 1};
    const GlyphPoint end = glyph_edge_walk(G, start, EdgeWalk::down_right);
    if (end.col > start.col && end.row > std::max(start.row + 1, H / 2)) return false;
  }
  const bool is_deep = sides.depth >= 3 && sides.depth >= frac(W, 45);
  return is_deep || judge_shallow_bay(view, bay, sides);
}

/// The stem has to reach below the roof, and a bay from each side has to leave ink between them.
bool has_room_for_bowl(const GlyphView& view, const SidesOfA& sides, int roof_end) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int quarter = ((W + 2) * 32) >> 7;
  if (sides.ground > W >> 1) {
    const int inset = sides.ground - sides.depth;
    if (inset > frac(W, 51)) return false;
    if (inset >= quarter && sides.right_bay == 0 && H - L.poly.x[sides.bowl_top] > roof_end) return false;
  }
  if (sides.right_bay <= quarter) return true;
  const int bay = highest(L.poly_a);
  return bay <= 0 || L.poly.y[bay] + sides.right_bay < W;
}

bool has_flat_bottom(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int bay = last_deepest_bay(B);
  const int depth = B.poly_a.y[bay];
  return depth <= 1 || (pct(area(B.poly_a), H * W) <= 5 && pct(depth, H) <= 25 && pct(B.poly_a.x[bay], W) >= 35);
}

/// With a stroke missing, the rest must be clear.
bool is_plain_a(const GlyphView& view) {
  return view.G.share(2) <= 25 && view.G.mean(2) >= 65 && pct(view.W, view.H) >= 75 &&
         mean_abs_slope(view.B.poly) <= 25;
}

// e

/// Whether the bottom, or the top, is an arc up to where it is `level` from the edge; answers how far to the right that
/// is, in percent of the width.
struct Arc {
  bool is_round;
  int end;
};
Arc arc_of(const SIDE_PROFILE& side, int level, int width) {
  const int end = prof_last_le(side.poly.y, 0, side.poly.pieces, level);
  return {convex(side.poly_c, 0, prof_last_le(side.poly_c.y, 0, side.poly_c.pieces, level)),
          pct(side.poly.x[end], width)};
}

/// The white between the bar and the foot.
struct OpeningOfE {
  int bay = 0;     // its vertex on the right
  int ground = 0;  // the vertex where it is deepest
  int depth = 0;
  int foot = 0;  // pieces from there on belong to the foot
};

bool has_single_runs_below(const GlyphView& view, int first_row) {
  int single = 0;
  for (int row = first_row; row < view.H; ++row) {
    if (view.R.values[row] >= view.W >> 1) continue;
    if (view.G.runs(row) > 1) return single <= 1;
    single += view.G.runs(row) == 1;
  }
  return true;
}

/// The widest row is the bar; what stands between it and the opening must not be two strokes.
bool has_bar_above_opening(const GlyphView& view, int opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax_back(ink.y, 0, ink.pieces);
  const int bar = ink.x[widest];
  if (ink.y[widest] <= frac(W, 109) || bar <= frac(H, 38) || bar >= opening || pct(opening - bar, H) <= 10) return true;
  return runs_of_rows(G, bar, opening - bar).bin_share[2] <= 67;
}

bool find_opening(const GlyphView& view, OpeningOfE& opening, int& bottom_end) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  opening.ground = R.poly.dy[opening.bay] == 0 ? opening.bay + 1 : opening.bay;
  opening.depth = R.poly_a.y[opening.ground];
  const int row = R.poly.x[opening.ground];
  if (pct(opening.depth, W) < 25 || opening.depth < 2) return false;
  const Arc top = arc_of(T, row, W);
  const Arc bottom = arc_of(B, H - row - 1, W);
  if (!top.is_round || top.end < 65 || !bottom.is_round || bottom.end < 55) return false;
  bottom_end = bottom.end;

  const int half = opening.depth >> 1;
  const int above = R.poly.x[prof_first_ge(R.poly_a.y, 0, R.poly.pieces, half) - 1];
  opening.foot = prof_last_ge(R.poly_a.y, 0, R.poly.pieces, half);
  const int below = R.poly.x[opening.foot + 1];
  if (!convex(R.poly_c, last_up_to(R.poly_c, below - 1), R.poly_c.pieces) ||
      !convex(R.poly_c, 0, first_from(R.poly_c, above + 1)) || R.poly.angle[opening.foot] > -60)
    return false;
  const int middle = pct((above + below) >> 1, H);
  if (middle < 35 || middle > 80 || !has_single_runs_below(view, R.poly.x[opening.foot] + 1)) return false;
  if (G.share(2) < 20 && 100 * row / W > 150) return false;
  return has_bar_above_opening(view, above);
}

/// Whether the eye has run full of ink. `head` is the part above the opening, on its side.
bool is_filled_head(const GlyphView& view, SISITS_GLYPH& head, int opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(opening, H) < 33) return false;
  const POLYLINE& ink = G.ink_poly();
  const int bar = prof_last_le(ink.angle, 0, last_up_to(ink, opening), -70);
  if (bar < 1) return false;
  if (pct(prof_max(G.row_ink.values, 9 * opening / 10, opening - 1), W) > 82) return true;

  const POLYLINE& below = head.right_profile.poly;
  if (pct(head.width - below.y[last_up_to(below, head.height >> 1)], H) < 32 || pct(ink.y[bar], head.height) < 81)
    return false;
  glyph_row_ink_build(head);
  const POLYLINE& thickness = head.ink_poly();
  const int thickest = prof_max(thickness.y, last_up_to(thickness, head.height >> 1), thickness.pieces);
  const POLYLINE& hollows = head.right_profile.poly_a;
  if (prof_max(hollows.y, 0, hollows.pieces) > thickest >> 2 || pct(below.dx[0], thickest) >= 80 ||
      mean_abs_slope(hollows) >= 10)
    return false;
  return mean_slope(T.poly) >= -9 && mean_abs_slope(T.poly) > 20;
}

/// Cuts off what lies above the opening and looks for its eye; the notches of a torn bar are closed once.
bool has_eye(const GlyphView& view, SISITS_GLYPH& head, const OpeningOfE& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  glyph_crop(head, Gt, {0, 0, W - 1, R.poly.x[opening.ground]});
  for (const bool mended : {false, true}) {
    glyph_row_crossings(head);
    side_profile_build(head, GlyphSide::right);
    const POLYLINE& below = head.right_profile.poly_c;
    if (head.share(2) < 15 && head.share(3) == 0 && is_filled_head(view, head, R.poly.x[opening.bay])) return true;
    if (mended && pct(head.width, head.height) > 120) return false;
    if (head.share(2) >= 15 && head.share(3) == 0 && head.share(4) == 0 && head.mean(2) >= 35 && head.mean(2) < 71 &&
        convex(below, last_up_to(below, W / 2), below.pieces))
      return true;
    if (!mended && !side_profile_bumps(head, GlyphSide::right, false)) return false;
  }
  return false;
}

/// A low opening has to be deep, and the bar straight.
bool fits_low_opening(const GlyphView& view, const OpeningOfE& opening, const POLYLINE& bar, int start, int slope) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int place = pct(R.poly.x[opening.bay], H);
  if (place <= 70) return true;
  if (pct(R.poly.y[opening.bay], W) < 60) return false;
  if (slope <= 20 || mean_slope_dev(bar, start, bar.pieces, slope) <= 10) return true;
  return place <= 80 && mean_slope(T.poly) <= -10;
}

/// Whether the column where three strokes lie has a bar thicker than two pixels.
bool has_thick_bar(const GlyphView& view) {
  if (view.Gt.share(3) == 0) return false;
  const int column = view.Gt.mean(3) * view.W / 100;
  if (view.Gt.runs(column) != 3) return false;
  uint64_t pixels = view.Gt.row_pixels(column);
  pixels <<= std::countl_zero(pixels);
  pixels <<= std::countl_one(pixels);
  return pixels != 0 && std::countl_one(pixels << std::countl_zero(pixels)) > 2;
}

bool judge_open_e(ShapeContext& shape, const GlyphView& view, int bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  OpeningOfE opening{.bay = bay};
  int bottom_end = 0;
  SISITS_GLYPH& head = shape.scratch_glyph;
  if (!find_opening(view, opening, bottom_end) || !has_eye(view, head, opening)) return false;

  const POLYLINE& bar = head.right_profile.poly;
  const int start = last_up_to(bar, W - opening.depth - 1);
  const int bar_slope = mean_slope(bar, start, bar.pieces);
  if (!fits_low_opening(view, opening, bar, start, bar_slope)) return false;

  const int slant = -mean_slope(L.poly);
  if (slant > (H < 18 ? 8 : 4) || bottom_end > 86) {
    shape.rule_slant = slant;
    if (bar_slope > 20 && slant >= 6) shape.rule_variant = 4;
  }
  sisits_rule12_aux3(shape, false);
  if (has_thick_bar(view)) sisits_rule12_aux3(shape, true);
  return true;
}

/// With the opening closed, the runs of ink must be those of an 'e'.
bool judge_closed_e(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!convex(R.poly_c) || !convex(T.poly_c) || !convex(B.poly_c)) return false;
  const int columns = direction_signature(Gt.row_crossings, frac(H, 13));
  if ((columns != 0131 && columns != 01321) || direction_signature(G.row_crossings, 1) != 012121) return false;
  const int ratio = 100 * H / W;
  const POLYLINE& ink = G.ink_poly();
  const int bar = highest(ink);
  const int place = pct(ink.x[bar], H - 1);
  return ratio >= 81 && ratio <= 125 && pct(ink.y[bar], W) >= 95 && mean_abs_slope(R.poly) >= 16 && place >= 36 &&
         place <= 59;
}

}  // namespace

int sisits_rule02(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_a(view) || !has_bowl_below_roof(L.poly, H, 0) || !has_broad_foot(view) || H / W > 2)
    return kRejected;
  const int roof_end = end_of_roof(view);
  if (roof_end == 0 || !convex(R.poly, 0, last_up_to(R.poly, H >> 1))) return kRejected;

  SidesOfA sides{.is_open_above = Gt.share(3) < 10};
  if (!judge_right_of_a(view, sides) || !judge_left_of_a(view, sides)) return kRejected;
  if (!has_room_for_bowl(view, sides, roof_end) || !has_flat_bottom(view)) return kRejected;
  if (G.share(3) > 10 && prof_max(T.poly_a.y, first_from(T.poly_a, W >> 1), T.poly_a.pieces) < 2) return kRejected;
  if ((sides.is_open_above || !sides.has_bay) && !is_plain_a(view)) return kRejected;
  return sides.like_8 ? any_of("a8") : 'a';
}

int sisits_rule00(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(4) != 0 || G.share(3) > 12 || Gt.share(4) != 0) return kRejected;
  if (depth_of_bays(L) != 0 || !convex(L.poly_c)) return kRejected;
  const PolylinePeaks openings = bays(R);
  if (openings.count > 1) return kRejected;
  if (openings.count == 1) return judge_open_e(shape, view, openings.at[0]) ? 'e' : kRejected;
  if (!judge_closed_e(view)) return kRejected;
  sisits_rule12_aux3(shape, false);
  return 'e';
}

}  // namespace tevk
