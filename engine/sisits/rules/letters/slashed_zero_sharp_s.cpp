/*
 * Recognises three unrelated shapes: a bowl crossed by a rising stroke, a stem with two bowls on
 * its right, and an open arc with a narrow hook below. Their rules first test how often rows and
 * columns cross ink, or the sides of the bowl, and go on to single details of the outline. Places
 * found on the way travel in optionals, and an empty one leads to kRejected. The first two rules
 * also crop parts of the glyph into shape.scratch_glyph, which overwrites whatever it held. The
 * last rule judges nothing and answers kNoOpinion.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kSlashedRound = any_of("\224\223\222");
constexpr int kSharpS = 0x96;
constexpr int kCedilla = any_of("\235\236");

// Slashed 0 and o

/// A side of the bowl, apart from the end of the stroke that sticks out of it.
struct Arc {
  int slope;
  int start;  // how far its first vertex is from the side
};
// The rules fill this by position, so the order of the fields must not change.
struct ArcLimits {
  int stroke;  // where the stroke's end and the arc's may lie, in percent
  int end;
  int depth;
  int distance;
  int least_slope;
  int most_slope;
  int most_bend;
};
bool is_arc(const POLYLINE& line, int first, int last, const ArcLimits& limits) {
  // The signed mean tells which way the arc leans, the absolute one how much it bends. Below 5 it
  // is a straight edge and no arc.
  return is_within(mean_slope(line, first, last), limits.least_slope, limits.most_slope) &&
         is_within(mean_abs_slope(line, first, last), 5, limits.most_bend);
}
bool is_near_outline(const SIDE_PROFILE& side, int vertex, const ArcLimits& limits) {
  return pct(side.poly_a.y[vertex], side.range) <= limits.depth &&
         pct(side.poly.y[vertex], side.range) <= limits.distance;
}

/// On the right and at the bottom the stroke comes last.
std::optional<Arc> arc_before_stroke(const SIDE_PROFILE& side, int height, const ArcLimits& limits) {
  const POLYLINE& line = side.poly;
  if (line.vertices < 3) return {};
  int last = line.pieces;
  // An inward bend at the last inner vertex marks the final piece as the stroke's end. It is cut
  // off, provided that it has an angle of 15 to 60 and that at least two pieces remain for the
  // arc.
  if (line.turn[last - 1] < 0) {
    if (pct(line.x[last - 2], height) < limits.stroke || line.vertices < 4 || !is_within(line.angle[last - 1], 15, 60))
      return {};
    --last;
  }
  // The arc starts at the last vertex that does not bend outward. The search gives -1 when there
  // is none, which becomes 0, so the whole side is then the arc.
  const int first = std::max(0, prof_last_le(line.turn, 1, last - 1, 0));
  if ((first > 0 && (pct(line.x[first], side.count) > limits.end || !is_near_outline(side, first, limits))) ||
      !is_arc(line, first, last, limits))
    return {};
  return Arc{mean_slope(line, first, last), first == 0 ? 0 : line.y[first]};
}

/// On the left and on top it comes first.
std::optional<Arc> arc_behind_stroke(const SIDE_PROFILE& side, const ArcLimits& limits) {
  const POLYLINE& line = side.poly;
  // 1 when the first piece belongs to the stroke, and so also the index of the vertex where the
  // arc begins.
  const int first = line.turn[1] < 0;
  if (line.vertices < 3 + first ||
      (first != 0 && (pct(line.x[1], side.count) > limits.stroke || !is_within(line.angle[0], -60, -15))))
    return {};
  const int last = next_flat(line, first + 1);
  if ((last < line.pieces && (pct(line.x[last], side.count) < limits.end || !is_near_outline(side, last, limits))) ||
      !is_arc(line, first, last, limits))
    return {};
  return Arc{mean_slope(line, first, last), line.y[first]};
}

/// The place that is so many percent along a length.
int place_at(int length, int percent) { return frac(length, (128 * percent + 50) / 100); }

/// The stroke crosses the middle of the bowl.
bool has_stroke_in_middle(const GlyphView& view) {
  const SISITS_GLYPH& lines = view.Gt.share(3) < view.G.share(3) ? view.G : view.Gt;
  // The mean alone could mislead: lines with three runs near both ends would average to the middle
  // too. So the line at that very place must have three runs itself.
  return lines.share(3) >= 9 && is_within(lines.mean(3), 36, 63) &&
         lines.runs(place_at(lines.height, lines.mean(3))) == 3;
}

/// A row in the middle of those that cross the bowl beside the stroke.
std::optional<int> row_beside_stroke(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int middle = G.share(3) != 0 && is_near(G.mean(3), 50, 7) ? place_at(H, G.mean(3)) : H / 2;
  // Starts in the middle and goes down to the first row with two runs, then on to the end of that
  // stretch. If rows 12 to 17 have two runs and middle is 10, end goes from 18 back to 17 and the
  // answer is 14. If middle itself has two runs, end stays one past the stretch. Nothing is
  // answered when the search only stops at the last row.
  int first = middle;
  while (first < H - 1 && G.runs(first) != 2) ++first;
  if (first != middle && first == H - 1) return {};
  int end = first;
  while (end < H - 1 && G.runs(end) == 2) ++end;
  if (first != middle) --end;
  return first + ((end - first) >> 1);
}

/// From that row up, the hollow ends at the stroke, which rises to the right.
bool has_hollow_under_stroke(ShapeContext& shape, const GlyphView& view, int row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SISITS_GLYPH& upper = shape.scratch_glyph;
  // Gt has columns for rows, so this keeps all columns and the rows from the top down to row. Seen
  // from its right side, x is a column and y tells how far up from row the blank reaches.
  glyph_crop(upper, Gt, {0, 0, W - 1, row});
  side_profile_build(upper, GlyphSide::right);
  const POLYLINE& depths = upper.right_profile.poly_a;
  const PolylinePeaks all = bays(upper.right_profile);
  const int hollow = all.at[0];
  // The peak must lie towards the right, because the stroke rises that way. It also has to end
  // well below the top, or else the hollow reached the bowl itself: with H 30, row 16 and a depth
  // of 5 it stops at 11, which is 36 percent. Many rows with three runs lift that demand.
  if (all.count != 1 || pct(depths.x[hollow], W) < 47 || (pct(row - depths.y[hollow], H) < 30 && G.share(3) < 18))
    return false;
  if (depths.angle[hollow - 1] < 30 &&
      (hollow < 3 || pct(depths.dx[hollow - 1], W) > 15 || depths.angle[hollow - 2] < 30))
    return false;
  return depths.angle[hollow] < -54 || (pct(depths.dx[hollow], W) < 13 && depths.angle[hollow + 1] < -71);
}

// Sharp s

bool is_plain(const SIDE_PROFILE& side) { return convex(side.poly) && bays(side).count == 0; }

bool has_runs_of_sharp_s(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(2) >= 35 && is_within(G.mean(2), 35, 65) && G.share(4) == 0 &&
         (G.share(1) < 31 || G.mean(1) >= 16 || Gt.share(1) >= 70) && Gt.share(2) <= 60 && Gt.share(4) <= 28 &&
         (Gt.share(3) != 0 || Gt.share(4) != 0 || mean_abs_slope(L.poly) <= 15);
}

/// The piece on the right where the lower bowl begins; none when the pieces don't run as two bowls.
std::optional<int> start_of_lower_bowl(const POLYLINE& line, bool has_bay) {
  const int last = line.pieces - 1;
  if (last < 2 || line.angle[0] >= 0 || line.angle[last] < 0) return {};
  // Passes the pieces that run outward and then those that run inward; the next one outward opens
  // the lower bowl. Angles of -40, 30, -35 and 50 give piece 2. Without a bay the waist may be
  // just a level piece, so a 0 ends the search as well, and the piece after it is taken unless
  // that one runs inward.
  int k = 1;
  while (k < last && line.angle[k] < 0) ++k;
  for (; k < last && line.angle[k] >= 0; ++k)
    if (!has_bay && line.angle[k] == 0) return line.angle[k + 1] > 0 ? k : k + 1;
  if (k >= last) return {};
  return k;
}

std::optional<int> find_lower_bowl(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const POLYLINE& depths = R.poly_a;
  const int notch = highest(depths);
  const int depth = depths.y[notch];
  if (pct(prof_max(line.y, first_from(line, H / 4), last_up_to(line, H - H / 4)), W) > 65 || mean_slope(line) < -10 ||
      (depth >= 2 && line.turn[notch] < -100 && line.dx[0] >= 2 && line.angle[0] < -70) || pct(depth, W) > 43)
    return {};
  if (depth > 2 && line.angle[prof_last_le(depths.y, 0, notch, 2)] > 70 &&
      line.angle[prof_first_le(depths.y, notch, depths.pieces, 2) - 1] < -70)
    return {};
  const int count = bays(R).count;
  // What is left between the left edge and the notch must be at least a quarter of the width: W 20
  // with 2 blank on the left and 14 on the right leaves 4, only 20 percent.
  if (count > 1 || (count == 1 && pct(W - L.values[depths.x[notch]] - line.y[notch], W) < 25)) return {};
  if (count == 0 && (Gt.share(3) < 10 || line.angle[line.pieces - 1] < 10 ||
                     (convex(line) && pct(L.poly.dx[polyline_longest_piece(L.poly)], H) < 75)))
    return {};
  const std::optional<int> bowl = start_of_lower_bowl(line, count != 0);
  if (!bowl || (pct(W, H) > 60 && !is_within(pct(line.x[*bowl], H), 25, 60)) || line.turn[1] > 80) return {};
  return bowl;
}

/// A stem that leans to the arc on top and may have one slight notch.
bool has_stem(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int slope = mean_slope(line);
  const int bend = mean_abs_slope(line);
  if (line.vertices < 3 || slope >= 0 || (is_plain(L) && is_plain(B) && is_plain(T) && bend >= 21 && slope > -20) ||
      (convex(line) && bend >= 19 && slope >= -5))
    return false;
  const POLYLINE& depths = L.poly_a;
  const int notch = highest(depths);
  const int depth = depths.y[notch];
  const int count = bays(L).count;
  if (count == 0) return bend <= 20 || slope < -4;
  const int right = last_deepest_bay(R);
  if (Gt.share(3) > 44 || count > 2 || pct(depth, W) > (count == 2 ? 17 : 21) ||
      (depth >= 2 && R.poly_a.y[right] >= 1 && R.poly_a.angle[right] > -10))
    return false;
  if (count == 2) return true;
  const int end = line.pieces - 1;
  if ((pct(depths.x[notch], H) < 72 && depths.turn[notch] < -110) ||
      (convex(line, 0, notch) && convex(line, notch, line.pieces) && is_within(line.angle[end], 31, 69) &&
       line.turn[end] < 70 && line.dx[end] > 1))
    return false;
  if (depth <= 1 || depths.x[notch] <= H / 4 || depths.x[notch] >= H - H / 4) return true;
  // A deeper notch in the middle half has to be long and gentle. With H 40, one from row 20 to 30
  // covers 25 percent and passes, one from 20 to 28 covers 20 and fails.
  const int from = depths.x[prof_last_le(depths.y, 0, notch, 0)];
  const int to = depths.x[prof_first_le(depths.y, notch, depths.pieces, 0)];
  return pct(from, H) <= 55 && pct(to - from, H) >= 24;
}

bool has_arc_on_stem(const GlyphView& view) {
  const POLYLINE& line = view.L.poly;
  const int end = prof_first_ge(line.angle, 0, line.pieces - 1, -10);
  return pct(prof_max(line.y, 0, last_up_to(line, view.H / 4)), view.W) >= 20 &&
         mean_slope(line, 0, end < 0 ? line.pieces : end) <= -17;
}

/// Looks at the middle rows and at the lower ones alone.
bool has_open_bowls(ShapeContext& shape, const GlyphView& view, int waist) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // A waist in the top quarter is no use for placing the bands, so the middle stands in for it. H
  // 40 and a waist of 20 make the middle band rows 10 to 30 and the lower one rows 30 to 39.
  if (waist < H / 4) waist = H / 2;
  const int first = waist / 2;
  // Each of the three crops replaces the one before, so a profile taken from part must be read
  // before the next glyph_crop. The first crop keeps rows as rows; the other two come from Gt and
  // look up from the lower edge of the middle band and down from the upper edge of the lower one.
  SISITS_GLYPH& part = shape.scratch_glyph;

  glyph_crop(part, G, {first, 0, first + waist, W - 1});
  side_profiles_build(part);
  if (bays(part.left_profile).count != 0 && bays(part.right_profile).count != 0) {
    const PolylineStretch edge = profile_jump_scan(L.poly, kOwnSlope, 30, true);
    if (angle(L.poly, edge.first, edge.last) >= 0) return false;
  }

  glyph_crop(part, Gt, {0, first, W - 1, first + waist});
  side_profile_build(part, GlyphSide::right);
  const POLYLINE& hollow = part.right_profile.poly_a;
  const int ground = highest(hollow);
  if (hollow.turn[ground] > -63 ||
      (!is_within(pct(hollow.x[ground], W), 20, 60) && pct(hollow.y[ground], part.width) != 100))
    return false;

  glyph_crop(part, Gt, {0, (H - waist) / 2 + waist, W - 1, H - 1});
  side_profile_build(part, GlyphSide::left);
  const POLYLINE& lower = part.left_profile.poly_a;
  const PolylinePeaks all = bays(part.left_profile);
  if (all.count == 2 && pct(lower.x[all.at[1]], W) > 84) return false;
  const int deepest = highest(lower);
  if (lower.y[deepest] < 2) return true;
  const int end = prof_first_le(lower.y, deepest, lower.pieces, 1);
  int k = prof_last_le(lower.y, 0, deepest, 1) + 1;
  while (k < end && lower.turn[k] < 0) ++k;
  return k < end || deepest == k - 1 || bays(B).count == 1;
}

bool has_top_of_sharp_s(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int dent = highest(T.poly_a);
  if (!is_within(mean_abs_slope(T.poly), 20, 60) ||
      (mean_slope(T.poly_a) != 0 && pct(T.poly_a.y[dent], T.poly.y[highest(T.poly)]) > 15) ||
      pct(T.poly_a.x[dent], W) > 32)
    return false;
  const int notch = prof_argmin(T.poly.turn, 1, T.poly.pieces - 1);
  return notch < 0 || T.poly.turn[notch] >= -10 || pct(T.poly.y[notch], H) >= 20;
}

bool has_bottom_of_sharp_s(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = B.poly;
  const int last = line.pieces - 1;
  const PolylinePeaks all = bays(B);
  if (all.count > 1 || line.angle[last] < 0) return false;
  if (all.count == 0) {
    const int flat = prof_last_le(line.angle, 0, last, 0);
    return flat < 0 || mean_slope(line, flat + 1, line.pieces) >= 21;
  }
  const int gap = all.at[0];
  const POLYLINE& depths = B.poly_a;
  if (depths.y[gap] < line.y[gap] - 2 &&
      pct(depths.x[gap] - prof_first_le(T.values, 0, W - 1, H - line.y[gap] - 1), W) < 7)
    return false;
  // Where the last steep outward piece ends, the foot of the stem is reached, and that must not
  // lie too far right. Without such a piece the search gives -1 and vertex 0 is used, which
  // passes.
  if (pct(line.x[prof_last_le(line.angle, 0, last, -45) + 1], W) > 59 || pct(depths.x[gap], W) < 10) return false;
  return pct(depths.y[gap], H) < 41 || pct(valley(depths, gap).length, depths.y[gap]) < 50;
}

// c with cedilla

/// Answers the row where the opening is deepest.
std::optional<int> find_opening(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int opening = highest(R.poly_a);
  const int lip = prof_argmin(line.y, opening, line.pieces);
  if (pct(R.poly_a.y[opening], W) < 45 || pct(line.y[lip], W) > 20 || !is_within(pct(line.x[lip], H), 40, 70) ||
      prof_first_le(line.angle, opening, line.pieces, -70) < 0)
    return {};
  if (convex(line, lip, line.pieces) ? runs_of_rows(G, 0, line.x[lip]).bin_share[2] > 23
                                     : pct(line.y[next_flat(line, lip + 1)], W) > 63)
    return {};
  return R.poly_a.x[opening];
}

/// The arc, and under it the narrow neck of the cedilla.
bool has_left_of_cedilla(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int neck = next_flat(line, 1);
  const int row = line.x[neck];
  const int slope = mean_slope(line, 0, neck);
  if (line.pieces <= 1 || neck >= line.pieces || !is_within(pct(row, H), 65, 90) || !is_within(slope, -20, 7) ||
      !is_within(pct(line.y[neck], W) - (slope >> 1), 22, 63) ||
      pct(prof_min(G.row_ink.values, row, row + (H - row - 1) / 2), W) >= 41)
    return false;
  if (neck == line.pieces - 1) return is_within(line.angle[neck], -40, 5);
  const int next = next_flat(line, neck + 1);
  return (next == line.pieces || pct(line.x[next] - row, H) <= 21) && pct(L.poly_a.y[next], W) <= 45;
}

bool has_top_of_c(const GlyphView& view) {
  const SIDE_PROFILE& T = view.T;
  const int first = T.poly.turn[1] < 0;
  return (first == 0 || pct(T.poly.x[1], view.W) <= 12) && convex(T.poly, first, T.poly.pieces) &&
         depth_of_bays(T) == 0 && T.poly.turn[lowest(T.poly)] < 66;
}

}  // namespace

int sisits_rule78(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(4) != 0) return kRejected;
  const std::optional<Arc> right = arc_before_stroke(R, H, {60, 33, 15, 30, -5, 37, 37});
  const std::optional<Arc> left = arc_behind_stroke(L, {20, 60, 15, 30, -37, 5, 37});
  const std::optional<Arc> bottom = arc_before_stroke(B, H, {65, 58, 15, 30, -5, 35, 42});
  if (!right || !left || !bottom || !arc_behind_stroke(T, {15, 42, 12, 100, -40, 5, 42}) ||
      std::abs(right->slope + left->slope) >= 15 || !has_stroke_in_middle(view))
    return kRejected;
  const std::optional<int> row = row_beside_stroke(view);
  // The row is kept from going below the place where the bottom arc starts, so that the crop ends
  // inside the bowl.
  return row && has_hollow_under_stroke(shape, view, std::min(*row, H - bottom->start)) ? kSlashedRound : kRejected;
}

int sisits_rule80(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const bool is_plain_but_right = is_plain(L) && is_plain(B) && is_plain(T);
  if (!has_runs_of_sharp_s(view) || (is_plain_but_right && (is_plain(R) || is_within(pct(H, W), 96, 109))))
    return kRejected;
  const std::optional<int> bowl = find_lower_bowl(view);
  if (!bowl || !has_stem(view) || !has_arc_on_stem(view) || !has_open_bowls(shape, view, R.poly.x[*bowl]) ||
      !has_bottom_of_sharp_s(view) || !has_top_of_sharp_s(view))
    return kRejected;
  const POLYLINE& ink = G.ink_poly();
  const int widest = highest(ink);
  const int row = ink.x[widest];
  // A sharp peak of ink a little above the middle, in rows that mostly have a single run, is a
  // crossbar rather than the waist between two bowls.
  const bool has_bar =
      ink.turn[widest] < -135 && is_within(pct(row, H), 35, 47) && runs_of_rows(G, row - 2, 4).bin_share[1] >= 51;
  return has_bar ? kRejected : kSharpS;
}

int sisits_rule83(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(3) != 0 || G.share(4) != 0 || G.share(2) >= 56 || Gt.share(4) >= 14) return kRejected;
  const std::optional<int> opening = find_opening(view);
  if (!opening || !has_left_of_cedilla(view) || !has_top_of_c(view)) return kRejected;
  const int gap = highest(B.poly_a);
  // Either the bottom has no bay, or the blank below must reach up to the row of the opening: with
  // H 30 and the opening in row 12, the distance has to be 17 or more.
  return B.poly_a.y[gap] == 0 || B.poly.y[gap] >= H - *opening - 1 ? kCedilla : kRejected;
}

// Never asked: other letters' rules know an 'i' without its dot.
int sisits_rule87(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
