/*
 * Recognises a double curve by its two dents, one on each side, and then decides which of 's',
 * 'S', '5' and '$' stay possible. The left dent is found first, because the right one is judged
 * against it; both then steer the walks along the middle stroke and the search for the outermost
 * places. Arcs gathers what the top and bottom look like, with its stub count started by has_tail
 * and raised by judge_top and judge_bottom. The slant has to be stored before the test for a
 * vertical bar, which reads it. Any failed test answers kRejected.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

bool judge_left_dent(const GlyphView& view, SideBay& dent) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // A bay as deep as the glyph is wide runs right through it, so it is a gap and no dent.
  if (!find_only_bay(L, dent) || dent.depth == W) return false;
  const int place = pct(dent.row, H);
  return place >= 40 && place <= 85 && pct(L.poly.x[dent.first], H) >= 8 && pct(L.poly.x[dent.first + 1], H) >= 30 &&
         convex(L.poly, 0, dent.first + 1) && dent.slope >= -25 &&
         (L.poly.angle[L.poly.pieces - 1] >= -18 || mean_abs_slope(L.poly) >= 23);
}

/// Above the left one, and about as deep.
bool judge_right_dent(const GlyphView& view, const SideBay& left, SideBay& dent) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!find_only_bay(R, dent)) return false;
  const auto step = [](const POLYLINE& line, int above_from, int above_to, int below_from, int below_to) {
    return prof_min(line.y, above_from, above_to) - prof_min(line.y, below_from, below_to);
  };
  // The ranges are swapped for the left side: its step is the lower part's least distance minus
  // the upper part's, while the right one is upper minus lower. Both are therefore negative when
  // the letter leans to the right. The sizes must then agree: with W 20, steps of -6 and 0 differ
  // by 30 percent and fail, -5 and 0 by 25 and pass.
  const int left_step = step(L.poly, left.vertex, L.poly.pieces, 0, left.vertex);
  const int right_step = step(R.poly, 0, dent.vertex, dent.vertex, R.poly.pieces);
  if (left_step < 0 && pct(std::abs(std::abs(left_step) - std::abs(right_step)), W) > 27) return false;

  const int middle = pct((left.row + dent.row) / 2, H);
  const int place = pct(dent.row, H);
  if (middle < 30 || middle > 55 || place < 10 || place > 50 || pct(R.poly.x[dent.last], H) < 20) return false;
  const int end = R.poly.x[dent.last - 1];
  if (pct(end, H) > 70 || !convex(R.poly_c, last_up_to(R.poly_c, end), R.poly_c.pieces)) return false;
  if (dent.last != R.poly.pieces && prof_max(R.poly.turn, dent.last, R.poly.pieces - 1) > 90) return false;
  if (dent.slope > 25 || pct(std::abs(dent.depth - left.depth), W) > 55) return false;
  return G.share(2) >= 10 || (pct(left.depth, W) >= 30 && pct(dent.depth, W) >= 30);
}

/// What both ends of the letter are like.
struct Arcs {
  int stubs = 0;  // stroke ends that stick out of them
  int top_offset = 0;
  int top_slope = 0;
  int top_width = 0;
  int bottom_slope = 0;
  int bottom_end = 0;
};

/// Stroke ends that stick out of the middle of an arc.
int count_stubs(const POLYLINE& line, int from, int to, int width) {
  const int start = line.x[from];
  const int length = line.x[to] - start;
  const int first = first_from(line, start + ((length + 2) * 32 >> 7));
  const int last = last_up_to(line, start + frac(length, 96));
  // The first loop looks for an edge that runs outward and then breaks off, the second looks from
  // the other end for one that comes back in. Each adds at most one, so an arc yields two at the
  // most. A sharp spike can be met by both: angles of -40 and 40 with a turn of 80 between them
  // satisfy either loop.
  int stubs = 0;
  for (int k = first; k <= last; ++k) {
    const bool bends = line.angle[k - 1] < 0 && (line.turn[k] > 70 || (k >= 2 && line.turn[k - 1] < 0));
    if (!bends) continue;
    if (line.angle[k] > 20 || (k < last && (line.angle[k] < -20 || line.dx[k] < frac(width, 45)))) {
      ++stubs;
      break;
    }
  }
  for (int k = last; k > first; --k)
    if (line.angle[k] > 0 && (line.turn[k] > 70 || (k < to - 1 && line.turn[k + 1] < 0))) return stubs + 1;
  return stubs;
}

bool judge_top(const GlyphView& view, Arcs& arcs) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly;
  const int level = frac(H, 51);
  const int first = prof_first_le(line.y, 0, line.pieces, level);
  const int last = prof_last_le(line.y, 0, line.pieces, level);
  arcs.top_slope = mean_abs_slope(line, first, last);
  const int before = std::max(first - 1, 0);
  const int left = line.x[before];
  const int right = line.x[std::min(last + 1, line.pieces)];
  // Left margin minus right margin, positive when the top sits to the right. W 20, left 6 and
  // right 18 give margins of 6 and 1, so 5.
  arcs.top_offset = left - W + right + 1;
  arcs.top_width = right - left;
  if (pct(arcs.top_width, W) < 60) return false;
  const PolylinePeaks dents = bays(T);
  const int dent = dents.at[dents.count - 1];
  if (dents.count > 0 && dent > before && (pct(T.poly_a.y[dent], H) > 15 || pct(T.poly_a.x[dent], W) < 40))
    return false;
  arcs.stubs += count_stubs(line, before, line.pieces, W);
  return true;
}

bool judge_bottom(const GlyphView& view, Arcs& arcs) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = B.poly_b;
  const int last = prof_last_le(line.y, 0, line.pieces, (H + 1) / 2);
  const int behind = std::min(last + 1, line.pieces);
  arcs.bottom_end = line.x[behind];
  if (pct(arcs.bottom_end, W) < 60) return false;
  const PolylinePeaks dents = bays(B);
  for (int i = 0; i < dents.count; ++i) {
    const int dent = dents.at[i];
    if (dent < behind && (pct(B.poly_a.y[dent], H) > 15 || pct(B.poly_a.x[dent], W) > 60)) return false;
  }
  const int first = prof_first_le(line.y, 0, line.pieces, frac(H, 51));
  arcs.bottom_slope = mean_abs_slope(line, first, last);
  arcs.stubs += count_stubs(line, std::max(first - 1, 0), behind, W);
  return true;
}

/// The last rows of a dollar sign are its stroke alone.
bool has_tail(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  // Below two thirds of the height, the strongest bend after the widest place must be the last
  // inner vertex. Only then is everything beneath it one even stretch, and it has to start with
  // less than a quarter of the width in ink.
  const int widest = prof_argmax_back(ink.y, last_up_to(ink, 2 * view.H / 3), ink.pieces);
  const int bend = prof_argmax(ink.turn, widest, ink.pieces - 1);
  return ink.turn[bend] > 25 && bend == ink.pieces - 1 && ink.y[bend] < view.W / 4;
}

/// Where walks along the middle stroke led.
struct MiddleStroke {
  bool from_right = false;
  bool from_left = false;
};

bool judge_middle_stroke(const GlyphView& view, const SideBay& left, const SideBay& right, const Arcs& arcs,
                         MiddleStroke& stroke) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(2) < 11) return true;
  const bool is_steep = pct(std::abs(left.row - right.row), H) >= 15;
  if (pct(right.row, H) > 15 && pct(right.depth, arcs.top_width) < 65 &&
      !(is_steep && (right.slope < -9 || R.poly.angle[right.vertex - 1] >= 70))) {
    // Depth counts columns from the side, so both walks start in the blank place beside the ink:
    // with W 20 and a depth of 8 this one begins in column 12, the one for the left dent in column
    // 7.
    const GlyphPoint start{right.row, W - right.depth};
    const GlyphPoint end = glyph_edge_walk(G, start, EdgeWalk::up_left);
    // The walk must climb into the hollow of the upper arc. It fails if rows and columns covered
    // add up to less than about 15 percent of the height, or if it stops well below the top where
    // neither row has a second stroke beside it.
    if (start.row - end.row - end.col + start.col < frac(H, 19)) return false;
    if (end.row > frac(H, 13) && G.runs(end.row) < 2 && G.runs(end.row + 1) < 2) return false;
    stroke.from_right = true;
  }
  if (pct(left.row, H) < 85 && pct(left.depth, arcs.bottom_end) < 65 &&
      !(is_steep && (left.slope >= 10 || L.poly.angle[left.vertex] < -69))) {
    const GlyphPoint start{left.row, left.depth - 1};
    const GlyphPoint end = glyph_edge_walk(G, start, EdgeWalk::down_right);
    if (end.row - start.row + end.col - start.col - 1 < 2) return false;
    if (G.runs(end.row) < 2 && G.runs(end.row - 1) < 2) return false;
    stroke.from_left = true;
  }
  return true;
}

/// Rows with several strokes must not lie between the dents.
bool has_single_middle(const GlyphView& view, const SideBay& left, const SideBay& right, const MiddleStroke& stroke) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const bool starts_at_dent = R.poly.angle[right.vertex - 1] > 15 || stroke.from_right;
  const bool ends_at_dent = L.poly.angle[left.vertex] < -14 || stroke.from_left;
  const int first = R.poly.x[starts_at_dent ? right.vertex : right.vertex - 1];
  const int last = L.poly.x[ends_at_dent ? left.vertex : left.vertex + 1];
  // Both end rows are counted, and the sum stays 0 when last lies above first. With H 30, four
  // such rows give 13 percent and pass, five give more and fail.
  int count = 0;
  for (int row = first; row <= last; ++row) count += G.runs(row) > 1;
  return pct(count, H) <= 13;
}

/// The outermost places of both sides, above and below the dents.
struct Extremes {
  int left_top;  // vertices
  int left_bottom;
  int right_top;
  int right_bottom;
};
Extremes extremes_of(const GlyphView& view, const SideBay& left, const SideBay& right) {
  const POLYLINE& L = view.L.poly;
  const POLYLINE& R = view.R.poly;
  return {prof_argmin(L.y, 0, left.vertex), prof_argmin_back(L.y, left.vertex, L.pieces),
          prof_argmin(R.y, 0, right.vertex), prof_argmin_back(R.y, right.vertex, R.pieces)};
}

int slant_between(const GlyphView& view, const Extremes& ends) {
  const POLYLINE& L = view.L.poly;
  const POLYLINE& R = view.R.poly;
  // Halfway between both sides, where the right distance is first turned into a column: W 20, left
  // 2 and right 4 lie at columns 2 and 16, and (2 - 4 + 20) >> 1 gives 9.
  const auto row = [&](int left, int right) { return (R.x[right] + L.x[left]) >> 1; };
  const auto column = [&](int left, int right) { return (L.y[left] - R.y[right] + view.W) >> 1; };
  return -vector_angle(row(ends.left_top, ends.right_top), column(ends.left_top, ends.right_top),
                       row(ends.left_bottom, ends.right_bottom), column(ends.left_bottom, ends.right_bottom));
}

/// Whether a stroke runs through the middle, as in a dollar sign.
bool has_vertical_bar(const GlyphView& view, int slant) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = Gt.ink_poly();
  if (ink.vertices < 6) return false;
  const PolylinePeaks strokes = peaks(ink);
  int bar = -1;
  PolylineStretch around;
  // Stops at the first central peak that stands out from both its valleys, so around still belongs
  // to bar afterwards. With W 20 the bounds are 7 and 12, both excluded, which leaves columns 8 to
  // 11.
  for (int i = 0; i < strokes.count && bar < 0; ++i) {
    const int k = strokes.at[i];
    around = valley(ink, k);
    const bool is_central = ink.x[k] > (45 * W + 19) >> 7 && ink.x[k] < (83 * W - 19) >> 7;
    if (is_central && ink.y[k] - std::max(ink.y[around.first], ink.y[around.last]) > frac(H, 19)) bar = k;
  }
  if (bar < 0) return false;
  const int height = pct(ink.y[bar], H - 1);
  if ((slant > 5 && height < 85) || pct(area(ink, around.first, around.last), area(ink)) < 20) return false;
  if (around.length - 1 <= frac(W, 51) && prof_max(ink.angle, around.first, bar - 1) >= 80 &&
      prof_min(ink.angle, bar, around.last - 1) < -79)
    return true;
  if (height >= 85) {
    const CROSSING_PROFILE runs = glyph_row_crossings_to(G);
    if (runs.bin_share[4] + runs.bin_share[3] >= 16) return true;
  }
  return ink.x[around.first] >= (W + 1) * 32 >> 7 && ink.x[around.last] <= (90 * W - 26) >> 7 &&
         prof_max(ink.y, 0, around.first) <= frac(H, 77) && prof_max(ink.y, around.last, ink.pieces) <= frac(H, 77);
}

constexpr int kAnyCase = any_of("sS");
constexpr int kOr5 = any_of("sS5");

/// Whether the corner above on the left is that of a '5'. Only larger upright letters show it.
int tell_from_5(const GlyphView& view, const SideBay& left, const SideBay& right, const Arcs& arcs, int alike,
                int slant, int doubles) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (W < 16 || slant > 10) return alike;
  if (right.depth < W / 2 || left.depth < W / 2) return kAnyCase;
  if (arcs.bottom_slope > 15 && left.slope - right.slope < 5) return kRejected;
  const POLYLINE& line = L.poly;
  if (line.angle[0] > -23 || (line.angle[0] < -70 && line.turn[1] > 64)) return doubles >= 10 ? alike : kRejected;
  const int corner = prof_first_ge(line.angle, 0, left.vertex, 30);
  if (corner > 0) {
    const int turn = line.turn[corner];
    if (line.angle[corner] + turn > 170) return kRejected;
    // A corner may be cut by a short piece, so the turn before it is added: 40 and 20 make 60,
    // which passes 56 as one corner if the angle is above 40. After a longer piece the earlier
    // turn doesn't count.
    const int before = line.dx[corner - 1] <= frac(H, 15) ? line.turn[corner - 1] : 0;
    if (turn > 70 || (turn + before >= 56 && line.angle[corner] > 40) ||
        prof_first_ge(line.angle, 0, left.vertex, 70) > 0)
      return alike;
  }
  return R.poly.angle[0] > 0 && line.angle[line.pieces - 1] > 0 ? alike : kAnyCase;
}

bool has_corners_of_s(const GlyphView& view, const SideBay& left, const Extremes& ends, int doubles) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int inset = L.poly.y[ends.left_top];
  if (W >= 13 && R.poly.y[ends.right_bottom] == 0 && pct(inset, W) < 15 && doubles < 10 &&
      pct(polyline_crossing_x_fwd(L.poly, 0, inset), polyline_crossing_x(R.poly, 0, 0)) < 40)
    return false;
  const int steepest = prof_argmax_back(L.poly.angle, 0, left.vertex);
  if (L.poly.angle[steepest] <= 80 || mean_slope(L.poly, left.first, steepest + 1) <= 55) return true;
  const GlyphPoint end = glyph_edge_walk(G, {left.row, left.depth - 1}, EdgeWalk::up_left);
  return end.col <= L.poly.y[steepest] || L.poly.x[steepest] <= end.row;
}

}  // namespace

int sisits_rule08(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int ratio = 100 * H / W;
  if ((ratio >= 321 && G.share(2) < 25) || ratio < 50 || Gt.share(4) > 5) return kRejected;
  if (std::abs(mean_abs_slope(T.poly_b) - mean_abs_slope(B.poly_b)) > 26) return kRejected;

  SideBay left;
  SideBay right;
  Arcs arcs;
  if (!judge_left_dent(view, left) || !judge_right_dent(view, left, right)) return kRejected;
  arcs.stubs = has_tail(view);
  if (!judge_top(view, arcs) || !judge_bottom(view, arcs)) return kRejected;
  if (right.depth >= arcs.top_width / 2 && left.depth >= arcs.bottom_end / 2 && left.row <= right.row) return kRejected;
  MiddleStroke stroke;
  if (G.share(1) + G.share(2) < 85 || !judge_middle_stroke(view, left, right, arcs, stroke)) return kRejected;

  const Extremes ends = extremes_of(view, left, right);
  // Only measured when the upper left arc stands back from the side by more than 1. Otherwise
  // rule_slant keeps the value it came with, and the tests below still read that.
  if (L.poly.y[ends.left_top] > 1) shape.rule_slant = slant_between(view, ends);
  if (has_vertical_bar(view, shape.rule_slant) || !has_single_middle(view, left, right, stroke)) return kRejected;

  // 0 is kept for "tells nothing", so equal slopes become 1. A slanted letter or a top shifted to
  // the right bends the slopes by itself, which is why the difference is then dropped and '5'
  // stays possible.
  int difference = arcs.bottom_slope == arcs.top_slope ? 1 : arcs.bottom_slope - arcs.top_slope;
  if (shape.rule_slant >= 10 || arcs.top_offset >= frac(W, 19)) difference = 0;
  int double_rows = 0;
  for (int row = 0; row < right.row; ++row) double_rows += G.runs(row) == 2;
  const int alike = difference != 0 && difference < 15 && double_rows > 3 ? kAnyCase : kOr5;
  // The low eight bits hold the difference, the bits above them the row count, shifted further by
  // the scale. Five rows, scale 0 and a difference of -3 give 1280 | 253, that is 1533.
  shape.rule_extra = double_rows << (G.scale + 8) | (difference & 255);
  if (arcs.stubs >= 2) return any_of("sS$");

  // right.row can't be 0 here, since judge_right_dent refuses a dent in the top tenth.
  const int doubles = pct(double_rows, right.row);
  if (!has_corners_of_s(view, left, ends, doubles)) return kRejected;
  return tell_from_5(view, left, right, arcs, alike, shape.rule_slant, doubles);
}

}  // namespace tevk
