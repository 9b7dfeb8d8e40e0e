#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

/// The sharpest turn towards the side among `count` vertices.
int sharpest_turn(const POLYLINE& line, int from, int count) {
  return prof_argmin(line.turn, from, from + std::max(count, 1) - 1);
}

// M

bool has_runs_of_m(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return pct(H, W) >= 55 && G.share(0) == 0 && G.share(4) <= 75 && Gt.share(0) == 0 && Gt.share(3) <= 15 &&
         Gt.share(4) == 0 && prof_first_ge(G.row_crossings.values, 0, H - 1, 5) < 0;
}

/// A notch on the right may only belong to a serif.
bool has_plain_right(const GlyphView& view) {
  const POLYLINE& line = view.R.poly;
  if (line.vertices <= 2) return true;
  const int notch = sharpest_turn(line, 1, line.pieces - 1);
  if (line.turn[notch] >= -45) return true;
  const int place = pct(line.x[notch], view.H);
  if (place >= 31 && place <= 69 && line.dy[notch] < -2 && line.dy[notch - 1] > 2) return false;
  if (place < 50) return line.angle[notch - 1] >= 30;
  if (notch < 2) return true;
  const int upper = sharpest_turn(line, 1, notch - 1);
  return line.turn[upper] >= -45 || pct(line.x[upper], view.H) >= 50 || line.angle[upper - 1] >= 30;
}

/// Both stems, and how deep their sides are.
struct StemsOfM {
  int left = 0;  // slopes
  int right = 0;
};

bool find_stems(const GlyphView& view, StemsOfM& stems) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(L.poly.y[farthest_inside(L.poly)], W - 1) > 40 || !has_plain_right(view) ||
      pct(R.poly.y[farthest_inside(R.poly)], W - 1) > 35)
    return false;
  const int left_depth = depth_of_bays(L);
  const int right_depth = depth_of_bays(R);
  if (pct(left_depth, W) > 20 || pct(right_depth, W) > 18 ||
      std::abs(left_depth - right_depth) > ((13 * W + 51) >> 7) + 2)
    return false;
  for (const POLYLINE* line : {&L.poly, &R.poly})
    if (convex(*line) && mean_slope_dev(*line, line->angle[polyline_longest_piece(*line)]) > 12) return false;

  const PolylineStretch left = profile_jump_scan(L.poly, kOwnSlope, 10, true);
  const PolylineStretch right = profile_jump_scan(R.poly, kOwnSlope, 10, true);
  const int left_length = pct(left.length, H - 1);
  const int right_length = pct(right.length, H - 1);
  const POLYLINE& columns = Gt.ink_poly();
  const int left_ink = prof_max(columns.y, 0, last_up_to(columns, frac(W, 26)));
  const int right_ink = prof_max(columns.y, 0, first_from(columns, frac(W, 102)));
  const int tall = frac(H, 109);
  if (left_length == 0 || right_length == 0 ||
      (left_length < 50 && right_length < 50 && left_ink < tall && right_ink < tall))
    return false;
  stems = {mean_slope(L.poly, left.first, left.last), mean_slope(R.poly, right.first, right.last)};
  if ((stems.left > 10 || stems.left < -30) && left_ink < left_depth - 2) return false;
  return std::abs(stems.right) <= 10 || std::abs(stems.right + stems.left) <= 16 ||
         std::abs(stems.left - stems.right) <= 16;
}

/// Three full columns are those of an 'm' or 'H', not of an 'M'.
bool has_full_middle(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = Gt.ink_poly();
  const PolylinePeaks strokes = peaks(ink);
  int full = 0;
  for (int i = 0; i < strokes.count; ++i) full += ink.y[strokes.at[i]] > frac(H, 122);
  if (full != 3) return false;
  const int level = frac(H, 77);
  const auto gap = [&](int i) { return prof_min(ink.y, strokes.at[i], strokes.at[i + 1]); };
  return gap(0) < level && gap(1) < level && pct(ink.x[strokes.at[strokes.count - 2]], W) > 40;
}

bool has_wide_top(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int first = prof_first_le(T.values, 0, W - 1, 2);
  const int last = prof_last_le(T.values, 0, W - 1, 2);
  return last >= (96 * W - 32) >> 7 && (first > (13 * W + 51) >> 7 || last >= frac(W, 109)) &&
         pct(last - first, W - 1) >= 56;
}

/// Both gaps of the bottom, on the glyph or on what stands above a heavy base.
struct GapsOfM {
  const SIDE_PROFILE* bottom = nullptr;
  int rows = 0;
  int first = 0;  // vertices
  int second = 0;
};

/// The last row above feet that have grown together; 0 when they haven't.
int row_above_base(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  if (wide.count == 0 || G.share(3) == 0 || G.mean(3) < 31) return 0;
  const int last = wide.at[wide.count - 1];
  const int rise = prof_argmax(ink.angle, valley(ink, last).first, last);
  if (rise < first_from(ink, frac(H, 96)) || ink.angle[rise] <= 65 ||
      prof_max(ink.y, rise + 1, ink.pieces) - (ink.y[rise] >> 1) <= ink.y[rise])
    return 0;
  return ink.x[rise] - (ink.angle[rise - 1] > 50);
}

bool find_gaps(ShapeContext& shape, const GlyphView& view, GapsOfM& gaps) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  gaps = {&B, H, 0, 0};
  const PolylinePeaks all = bays(B);
  int counted = 0;
  for (int i = 0; i < all.count; ++i) {
    const int depth = B.poly_a.y[all.at[i]];
    if (std::abs(B.poly.y[all.at[i]] - depth) >= 3) {
      if (depth > 2) return false;
    } else if (depth > 1) {
      (counted == 0 ? gaps.first : gaps.second) = all.at[i];
      ++counted;
    }
  }
  if (counted < 1 || counted > 2) return false;
  const int last_row = row_above_base(view);
  if (last_row == 0) return counted == 2;

  SISITS_GLYPH& upper = shape.scratch_glyph;
  glyph_crop(upper, Gt, {0, 0, W - 1, last_row});
  side_profile_build(upper, GlyphSide::right);
  gaps = {&upper.right_profile, upper.width, 0, 0};
  const PolylinePeaks above = bays(upper.right_profile);
  int deep = 0;
  for (int i = 0; i < above.count; ++i) {
    if (gaps.bottom->poly_a.y[above.at[i]] <= 1) continue;
    (deep == 0 ? gaps.first : gaps.second) = above.at[i];
    ++deep;
  }
  return deep == 2;
}

bool has_even_gaps(ShapeContext& shape, const GlyphView& view, const GapsOfM& gaps) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = gaps.bottom->poly_a;
  const int first = pct(depths.y[gaps.first], gaps.rows);
  const int second = pct(depths.y[gaps.second], gaps.rows);
  if (first < 25 || second < 25 || depths.y[gaps.first] == gaps.rows || depths.y[gaps.second] == gaps.rows ||
      second >= first + (first >> 1) + (first >> 2) || first >= 2 * second + (second >> 2) + (second >> 3))
    return false;
  const int dent = highest(R.poly_a);
  if (W - R.poly.y[dent] < depths.x[gaps.second] && R.poly_a.y[dent] > gaps.rows - depths.y[gaps.second]) return false;
  const int ground = gaps.bottom->poly.y[second < first ? gaps.first : gaps.second];
  const CROSSING_PROFILE above = row_crossings_in_window(G, {0, 0, gaps.rows - ground - 1, W - 1});
  if (above.bin_share[3] > 45 || above.bin_share[4] > 60) return false;
  if (gaps.rows == H) return true;
  const GlyphPoint start{depths.x[gaps.first], gaps.rows};
  const GlyphPoint end = glyph_edge_walk(shape.scratch_glyph, start, EdgeWalk::down_left);
  return end.row != 0 && end.col != 0;
}

/// The notch between the diagonals. Answers its depth in percent, 0 when it isn't that of an 'M'.
int judge_notch(const GlyphView& view, const GapsOfM& gaps) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = T.poly_a;
  const PolylinePeaks all = bays(T);
  int notch = -1;
  for (int i = 0; i < all.count; ++i) {
    const int k = all.at[i];
    if (std::abs(T.poly.y[k] - depths.y[k]) < 4) {
      if (notch >= 0) return 0;
      notch = k;
    } else if (depths.y[k] > 2) {
      return 0;
    }
  }
  const int depth = pct(depths.y[notch], gaps.rows);
  if (notch < 0 || depths.y[notch] < 2 || depth < 13 || (depth < 35 && G.share(2) < 35)) return 0;

  const auto flat_width = [&](int from, int to) {
    return pct(T.poly.x[prof_last_le(T.poly.y, from, to, 2)] - T.poly.x[prof_first_le(T.poly.y, from, to, 2)], W);
  };
  const int left = flat_width(0, notch);
  const int right = flat_width(notch, T.poly.pieces);
  if (left > 40 || right > 40 || std::abs(left - right) > 30) return 0;
  if (depths.x[notch] <= gaps.bottom->poly_a.x[gaps.first] || depths.x[notch] >= gaps.bottom->poly_a.x[gaps.second])
    return 0;

  const int first = prof_last_le(depths.y, 0, notch, 2);
  const int last = prof_first_le(depths.y, notch, depths.pieces, 2);
  if (first < 0 || last < 0 || prof_max(depths.turn, first + 1, last - 1) > 55) return 0;
  if (notch < last - 1 && depths.y[notch + 1] < depths.y[notch] - 1 && prof_min(depths.turn, notch + 1, last - 1) < -45)
    return 0;
  const int fall = prof_argmax(depths.angle, first, notch);
  const int rise = prof_argmin_back(depths.angle, notch, last);
  if (depths.angle[fall] < 40 || depths.angle[rise] > -45) return 0;
  for (int k = fall + 1; k < rise; ++k)
    if (std::abs(depths.angle[k]) < 30 && depths.dx[k] > 4) return 0;
  return depth;
}

int count_full_columns(const POLYLINE& ink, int rows) {
  const PolylinePeaks strokes = peaks(ink);
  int full = 0;
  for (int i = 0; i < strokes.count; ++i) full += rows - ink.y[strokes.at[i]] < 2;
  return full;
}

// D

bool has_runs_of_d(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto is_central = [](int mean) { return mean >= 40 && mean <= 60; };
  return Gt.share(3) <= 19 && (Gt.share(3) < 6 || Gt.mean(3) <= 36) && Gt.share(4) == 0 && G.share(2) >= 40 &&
         is_central(G.mean(2)) && (G.share(1) <= 40 || is_central(G.mean(1)));
}

bool has_stem_of_d(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (convex(line)) {
    const int stem = polyline_longest_piece(line);
    const int half = H >> 1;
    int length = line.dx[stem];
    if (length < half) {
      if (stem != 0 && std::abs(line.dy[stem - 1]) < 2) {
        length += line.dx[stem - 1];
      } else if (std::abs(line.dy[stem + 1]) <= 1) {
        length += line.dx[stem + 1];
      }
      if (length < half) return false;
    }
    const int bend = mean_slope_dev(line, line.angle[stem]);
    if (bend > 15 || mean_slope_dev(R.poly, line.angle[stem]) - bend < 5) return false;
  }
  return !convex(L.poly_c) || (H >= 6 && mean_slope_dev(L.poly_c, mid_line_angle(view)) <= 15);
}

bool has_smooth_ends(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(area(T.poly_a), H * W) > 1 || pct(area(B.poly_a), H * W) > 1 || mean_abs_slope(B.poly) < 5) return false;
  for (const SIDE_PROFILE* side : {&T, &B}) {
    const POLYLINE& line = side->poly;
    if (line.vertices <= 3) continue;
    const int nearest = lowest(line);
    const int notch =
        sharpest_turn(line, std::max(nearest, 1), nearest < 2 ? line.vertices - 2 : line.vertices - nearest - 1);
    if (line.turn[notch] < -50 && line.angle[notch] > -35) return false;
  }
  return true;
}

bool has_plain_left(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int far = prof_argmax(line.y, 1, line.vertices - 2);
  if (far > 0 && line.y[far] > frac(W, 58)) return false;
  const int bay = highest(L.poly_a);
  if (L.poly_a.y[bay] > 1 && L.poly_a.x[bay] > (H + 2) >> 2 && L.poly_a.x[bay] < frac(H, 96)) {
    const PolylineStretch around = valley(L.poly_a, bay);
    if (around.last - around.first == 2 && L.poly_a.turn[bay] < -30) return false;
  }
  if (line.vertices <= 2) return true;
  const int notch = sharpest_turn(line, 1, line.vertices - 2);
  if (line.turn[notch] < -89) return line.dy[notch] >= -2 || line.dy[notch - 1] <= 2;
  if (line.angle[polyline_longest_piece(line)] > -5 && line.turn[notch] < -30) shape.rule_variant = 1;
  return true;
}

/// Square corners on the left, round ones on the right.
bool has_corners_of_d(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (area(L.poly_a) != 0 || concave(L.poly)) return true;
  const Corners corners = corners_of(view, thin_edges_of(view));
  const bool is_cut_above =
      corners.top_left - corners.bottom_left >= 256 && pct(corners.bottom_left, corners.top_left) < 46;
  const bool is_square_on_left = corners.right() - corners.left() >= 256 && pct(corners.left(), corners.right()) <= 45;
  return (is_cut_above || is_square_on_left) && corners.bottom_right >= 256 &&
         pct(corners.bottom_right, corners.top_right) >= 50;
}

}  // namespace

int sisits_rule47(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  StemsOfM stems;
  GapsOfM gaps;
  if (!has_runs_of_m(view) || !find_stems(view, stems) || has_full_middle(view) || !has_wide_top(view))
    return kRejected;
  if (!find_gaps(shape, view, gaps) || !has_even_gaps(shape, view, gaps)) return kRejected;
  const int notch = judge_notch(view, gaps);
  if (notch == 0 || (notch > 40 && count_full_columns(view.Gt.ink_poly(), gaps.rows) >= 4)) return kRejected;
  shape.rule_slant = (stems.right - stems.left) >> 1;
  if (pct(view.Gt.ink(1), gaps.rows) > 90) shape.rule_variant = 2;
  return 'M';
}

int sisits_rule46(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_d(view) || !convex(R.poly)) return kRejected;
  if (pct(H, W) < 130 && mean_abs_slope(R.poly) < 15 && pct(area(L.poly_a), H * W) < 3) return kRejected;
  if (!has_stem_of_d(view) || !has_smooth_ends(view) || !has_plain_left(shape, view) || !has_corners_of_d(view))
    return kRejected;
  if (slow_start(R) > H >> 1 || slow_start(B) > frac(W, 19)) return kRejected;
  if (pct(Gt.ink(1), H) >= 91) shape.rule_variant = 2;
  const int first = L.poly.angle[0] < -55;
  const int last = L.poly.angle[L.poly.pieces - 1] < 56 ? L.poly.pieces : L.poly.pieces - 1;
  shape.rule_slant = -mean_slope(L.poly, first, last);
  return 'D';
}

}  // namespace tevk
