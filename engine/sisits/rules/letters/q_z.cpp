/*
 * Tests a glyph for 'q' and for 'z', with one entry point per letter that answers a character, a
 * set of look-alikes or kRejected. Both are chains of tests on the four side outlines and the run
 * counts of a GlyphView, and the first failure ends the rule. The 'q' chain finds the step under
 * the bowl, then the stem, whose slant decides whether the last tests read a sheared copy in
 * shape.scratch_glyph. The 'z' chain finds a bay on either side, then judges the bars above and
 * below. Later tests use what earlier ones found, so the order matters.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// q

constexpr int kQOr9 = any_of("9q");

bool has_runs_of_q(const GlyphView& view) {
  const SISITS_GLYPH& G = view.G;
  return G.share(1) >= 16 && G.share(1) <= 79 && G.mean(1) >= 46 && G.share(2) >= 21 && G.share(2) <= 89 &&
         G.mean(2) >= 21 && G.mean(2) <= 54 && G.share(3) < 20 && G.share(4) == 0 && view.Gt.share(1) < 90;
}

bool has_closed_ends(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(area(B.poly_a), W * H) > 8) return false;
  const int dent = prof_argmax_back(T.poly_a.y, 0, T.poly_a.pieces);
  // A dent in the top deeper than 1 passes only at 47 percent of the width or farther right, and
  // no dent may go deeper than 15 percent of the height.
  return pct(T.poly_a.y[dent], H) <= 15 && (T.poly_a.y[dent] <= 1 || pct(T.poly_a.x[dent], W) >= 47);
}

/// The bowl's underside on the left, where the outline steps in to the descender.
struct Step {
  int first = 0;  // vertices
  int last = 0;
  int row = 0;
  int depth = 0;
};

// Looks for the last steep rise of the left outline ahead of its end or its final fall. In a side
// outline x is the row and y the distance from the side, so the vertex that ends the rise gives
// the step's row and depth.
std::optional<Step> find_step(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  // The way back to the side at the end counts as a fall.
  const int last = line.y[line.pieces] > 1 ? line.pieces : prof_last_le(line.angle, 0, line.pieces - 1, -51);
  const int rise = prof_last_ge(line.angle, 2, last - 2, 51);
  if (last < 0 || rise < 0) return {};
  const Step step{rise + 1, last, line.x[rise + 1], line.y[rise + 1]};
  // From the step down the descender should stand alone, so too many rows with two runs mean
  // another shape.
  if (runs_of_rows(G, step.row, H - step.row).bin_share[2] > 15) return {};
  // An outline that is not convex down to the step still passes if the flaw lies near the top: the
  // part from the first steep fall must start above frac(H, 26) and be convex by itself.
  if (!convex(line, 0, step.first)) {
    const int fall = prof_first_le(line.angle, 1, step.first - 2, -51);
    const int start = fall < 0 ? step.first - 1 : fall;
    if (line.x[start] >= frac(H, 26) || !convex(line, start, step.first)) return {};
  }
  // The depth must lie from W / 3 to W - 1; with W = 20 that is 6 to 19.
  if (step.row < frac(H, 58) || step.row > frac(H, 115) || line.x[last] < frac(H, 102) || step.first == last ||
      step.depth < W / 3 || step.depth == W)
    return {};
  if (line.x[last] - step.row > 2 && line.y[last] > step.depth && mean_slope(line, step.first, last) > 30) return {};
  return step;
}

/// The right side is one long stem. Tells its slant; answers its piece, -1 for none.
int find_stem(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int stem = polyline_longest_piece(line);
  if (pct(line.dx[stem], H) < 35 || line.y[stem] > frac(W, 42)) return -1;
  // Stored ahead of the tests below, so a glyph that gets -1 after this point still leaves its
  // slant in shape. sisits_rule25 reads it to decide on the shear.
  const int slant = shape.rule_slant = line.angle[stem];
  if (slant < -13 || slant > 26 || mean_slope_dev(line, slant) > 22) return -1;
  const int dent = highest(R.poly_a);
  if (R.poly_a.y[dent] > 1 && dent > stem + 1 && std::abs(slant - R.poly_a.angle[dent - 1]) > 12) return -1;
  // Sharp corners count against the stem just in the middle half; with H = 40 that is rows 11 to
  // 29.
  for (int k = 1; k < line.pieces; ++k)
    if (line.turn[k] < -40 && line.x[k] > H / 4 && line.x[k] < 3 * H / 4) return -1;
  if (stem + 1 < line.pieces && line.x[stem + 1] < H - 3) {
    const int foot = first_from(line, H - 3);
    if (line.y[foot] - line.y[stem + 1] > frac(W, 13) && mean_slope(line, stem + 1, foot) - slant > 20) return -1;
  }
  return stem;
}

bool has_closed_bowl(const GlyphView& view, const Step& step) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (L.poly.x[prof_argmin_back(L.poly.y, 0, L.poly.pieces)] > step.row) return false;
  // The walk starts in the column just left of the outline at the step. The bowl is closed if the
  // walk gets no lower than the step, or ends no farther right than the left outline of the row it
  // reaches.
  const GlyphPoint end = glyph_edge_walk(G, {step.row, step.depth - 1}, EdgeWalk::down_left);
  return end.row <= step.row || end.col <= L.values[end.row];
}

/// A right side that bends in the middle is that of a '9'; none when it bends too much.
std::optional<int> tell_from_9(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int middle = H >> 1;
  const int behind = first_from(line, middle);
  const int before = last_up_to(line, middle);
  const int to_behind = line.x[behind] - middle;
  const int to_before = middle - line.x[before];
  // With H = 40 the limit is 1819 >> 7 = 14: if both nearest vertices are 14 or more rows from row
  // 20, the side runs straight through the middle and there is no bend to judge.
  if (std::min(to_behind, to_before) >= (45 * H + 19) >> 7) return 'q';
  const int bend = to_before < to_behind ? before : behind;
  const int upper = mean_slope(line, 0, bend);
  const int lower = mean_slope(line, bend, line.pieces);
  // This comes before the test for too much bend, so a strong bend can still answer kQOr9: slopes
  // of -20 above and 5 below differ by more than 18 and are taken here, although -20 alone would
  // give none.
  if (lower > upper + 18 && line.x[bend] < (115 * H - 51) >> 7) return kQOr9;
  if (upper < -15 || lower > 30) return {};
  return 'q';
}

bool has_triples_above(const GlyphView& view, const Step& step) {
  const int end = glyph_edge_walk(view.G, {step.row, step.depth - 2}, EdgeWalk::up_right).row;
  int count = 0;
  int sum = 0;
  for (int row = 0; row < end; ++row) {
    if (view.G.runs(row) != 3) continue;
    ++count;
    sum += row;
  }
  // A count of 0 is settled by the first test, which keeps the division from seeing a zero.
  // Otherwise the mean row must lie in the upper half: with end = 12, rows 3, 4 and 5 give 4,
  // which is within 6.
  return pct(count, view.H - 1) <= 4 || sum / count <= end >> 1;
}

/// The foot of the stem as seen from below: from a steep rise to a steep fall.
bool has_foot(const GlyphView& view) {
  const POLYLINE& line = view.B.poly;
  constexpr int kSteep = 50;
  int first = 0;
  if (iatan2_deg(1, line.y[0]) <= kSteep) {
    const int rise = prof_first_ge(line.angle, 0, line.pieces - 1, kSteep + 1);
    if (rise < 0) return false;
    first = rise + 1;
  }
  if (first >= line.pieces) return false;
  int last = first;
  // Moves along the foot until a piece falls steeper than kSteep. A second steep rise, or a vertex
  // closer than 2 to the bottom, means it is not one foot; running out of pieces fails below.
  while (last < line.pieces && line.angle[last] >= -kSteep) {
    if (line.y[last] < 2 || line.angle[last] > kSteep) return false;
    ++last;
  }
  return last < line.pieces && line.y[last] >= 2 && convex(line, first, last) && line.angle[last - 1] >= 21 &&
         line.y[last] < view.H >> 1;
}

/// The outline below the bowl must go on as far out as above it.
bool has_even_descender(const SIDE_PROFILE& left, const SIDE_PROFILE& right, int row, int width) {
  const auto step_in = [row](const SIDE_PROFILE& side) {
    const int nearest = prof_argmin_back(side.poly.y, first_from(side.poly, row), side.poly.pieces);
    return std::abs(side.values[row] - side.poly.y[nearest]);
  };
  const int inner = step_in(left);
  // With width 21, a left step of 4 is 20 percent and passes by itself. A left step of 10 needs a
  // similar one on the right: 3 there leaves 7, or 35 percent, which passes.
  return pct(inner, width - 1) <= 20 || pct(std::abs(inner - step_in(right)), width - 1) <= 40;
}

// z

bool judge_left_of_z(const GlyphView& view, SideBay& left) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!find_only_bay(L, left) || pct(left.row, H) > 65) return false;
  const int end = prof_last_le(L.poly.y, left.vertex, L.poly.pieces, frac(W, 51));
  for (int k = left.vertex; k < end; ++k)
    if (L.poly.x[k] > H / 2 && L.poly.turn[k] < -30) return false;
  // The depth serves as a column below and in judge_right_of_z, so it must stay inside the glyph.
  left.depth = std::min(left.depth, W - 1);
  // Gt is the transposed glyph, so the window names columns first: it covers the area from the top
  // left corner to the deepest point of the bay.
  return pct(L.poly_a.y[left.vertex], W) >= 25 && mean_slope(L.poly, left.vertex, left.last) >= -63 &&
         left.slope <= 0 && row_crossings_in_window(Gt, {0, 0, left.depth, left.row}).bin_share[2] <= 27;
}

bool judge_right_of_z(const GlyphView& view, const SideBay& left, SideBay& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!find_only_bay(R, right) || pct(right.row, H) < 35 || pct(R.poly_a.y[right.vertex], W) < 25 || right.slope < 0 ||
      mean_slope(R.poly, right.first, right.last) - mean_slope(L.poly, left.first, left.last) < 6)
    return false;
  // Bays at clearly different heights are accepted for a narrow glyph or a distinct slant on both
  // sides, without the walks below. With H = 40, rows 10 and 20 are 25 percent apart, so W must be
  // at most 20 or the slopes at least 10 either way.
  if (pct(std::abs(left.row - right.row), H) >= 15) return 2 * W <= H || (left.slope <= -10 && right.slope >= 10);
  // For bays at about the same height, the edge must lead at least 2 rows up from the left bay and
  // at least 2 rows down from the right one.
  return left.row - glyph_edge_walk(G, {left.row, left.depth - 1}, EdgeWalk::up_right).row >= 2 &&
         glyph_edge_walk(G, {right.row, W - right.depth}, EdgeWalk::down_left).row - right.row >= 2;
}

/// The slope of the bar on top; below 0 when it is hollow, 0 when there is none.
int slope_of_top_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch bar = within(T.poly, frac(H, 51));
  const PolylinePeaks dents = bays(T);
  if (pct(bar.length, W) < 50 || dents.count > 2 || (dents.count == 2 && dents.at[1] < bar.last)) return 0;
  const int dent = dents.at[0];
  // A dent inside the bar makes it hollow if it is shallow and in the right half; otherwise the
  // bar does not count.
  if (dents.count > 0 && dent < bar.last) return pct(T.poly.y[dent], H) > 20 || pct(T.poly.x[dent], W) < 50 ? 0 : -1;
  // At least 1, so that a level bar is not mistaken for the 0 that means no bar.
  return std::max(mean_abs_slope(T.poly, bar.first, bar.last), 1);
}

enum class BottomBar { none, plain, with_dent };
// Without a dent, a tall narrow glyph also needs a fairly level bar. One dent is allowed in the
// left half if the edge climbs no more than 2 rows from it.
BottomBar judge_bottom_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch bar = within(B.poly, frac(H, 51));
  const PolylinePeaks dents = bays(B);
  if (pct(bar.length, W) < 60 || dents.count > 1) return BottomBar::none;
  if (dents.count == 0)
    return 2 * W >= H || mean_abs_slope(B.poly, bar.first, bar.last) < 21 ? BottomBar::plain : BottomBar::none;
  const int dent = dents.at[0];
  if (pct(B.poly_a.y[dent], H) > 25 || pct(B.poly.x[dent], W) > 50) return BottomBar::none;
  // B measures upwards from the bottom, so this turns the distance into a row: with H = 40 and a
  // distance of 5 it is 35.
  const int row = H - B.poly.y[dent];
  const int end = glyph_edge_walk(G, {row, B.poly.x[dent]}, EdgeWalk::up_right).row;
  return row - end > 2 ? BottomBar::none : BottomBar::with_dent;
}

bool has_runs_of_z(const GlyphView& view) {
  if (view.G.share(0) != 0 || view.G.share(3) > 17) return false;
  const int third = frac(view.W, 42);
  // Rows with three runs are tolerated if few columns in the middle third have a single run; rows
  // of Gt are columns of the glyph.
  return view.G.share(3) == 0 || runs_of_rows(view.Gt, third, third).bin_share[1] <= 20;
}

bool has_middle_bar_only(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int top = last_up_to(ink, H >> 2);
  const int bar = prof_first_ge(ink.y, top, ink.pieces, frac(W, 96));
  const int place = pct(ink.x[bar], H);
  return bar > 0 && place >= 36 && place <= 64 && pct(ink.y[top], W) < 30 &&
         pct(ink.y[first_from(ink, H - (H >> 2))], W) < 30;
}

}  // namespace

int sisits_rule25(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_q(view) || !has_closed_ends(view)) return kRejected;
  const std::optional<Step> step = find_step(view);
  // find_stem has to run before the shear below, because it sets rule_slant.
  if (!step || find_stem(shape, view) < 0 || !has_closed_bowl(view, *step)) return kRejected;
  const std::optional<int> answer = tell_from_9(view);
  if (!answer || !has_triples_above(view, *step)) return kRejected;

  const SISITS_GLYPH* upright = &G;
  if (shape.rule_slant >= 4) {
    glyph_shear_64(shape.scratch_glyph, G, shape.rule_slant);
    if (shape.scratch_glyph.is_empty()) return kRejected;
    side_profiles_build(shape.scratch_glyph);
    upright = &shape.scratch_glyph;
  }
  // These outlines may belong to the sheared copy, while view and step still describe the glyph as
  // given. Widths therefore come from upright, and the copy must stay untouched until the return.
  const SIDE_PROFILE& left = upright->left_profile;
  const SIDE_PROFILE& right = upright->right_profile;
  if (frac(polyline_crossing_x_fwd(left.poly, 0, 0), 51) > polyline_crossing_x(left.poly, H - step->row - 1, 0)) {
    const PolylinePeaks dents = bays(R);
    const int dent = dents.at[0];
    if (!has_foot(view) || (dents.count > 0 && R.poly_a.y[dent] > 1 && R.poly_a.x[dent] < step->row)) return kRejected;
  }
  if (!has_even_descender(left, right, step->row, upright->width)) return kRejected;
  // A step near mid-height beside a straight, almost upright right side stays ambiguous, even when
  // tell_from_9 answered 'q'.
  const int place = pct(step->row, H);
  if (place >= 40 && place <= 60 && pct(left.poly_a.y[step->first], upright->width) < 10 &&
      mean_abs_slope(right.poly) < 15 && std::abs(mean_slope(right.poly)) < 10)
    return kQOr9;
  return *answer;
}

int sisits_rule26(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SideBay left;
  SideBay right;
  // judge_right_of_z compares its bay with the left one, so left must be filled first.
  if (!has_runs_of_z(view) || !judge_left_of_z(view, left) || !judge_right_of_z(view, left, right)) return kRejected;
  const int top = slope_of_top_bar(view);
  const BottomBar bottom = judge_bottom_bar(view);
  if (top == 0 || top > 20 || bottom == BottomBar::none || Gt.share(4) > 5) return kRejected;

  bool like_2 = false;
  if (R.poly.y[0] > 0) {
    const int upper = prof_first_ge(R.poly.angle, 0, right.vertex - 1, 15);
    const int lower = prof_last_le(L.poly.angle, left.vertex, L.poly.vertices - 2, -15);
    // Weighs how far the upper corner reaches down against the room under the lower one. With H =
    // 40, rows 14 and 35 give 14 - 40 + 35 - 1 = 8, or 20 percent; a top slope of 1 makes 21 and
    // rejects.
    if (upper > 0 && lower > 0 && pct(R.poly.x[upper] - H + L.poly.x[lower + 1] - 1, H) + top > 20) return kRejected;
    // The farther along this crossing, the rounder the corner: with W = 20, over 600 rejects and
    // 461 to 600 adds '2' to the answer.
    const int corner = polyline_crossing_x_fwd(R.poly, 0, prof_min(R.poly.y, 0, right.vertex));
    if (corner > 30 * W) return kRejected;
    like_2 = corner > 23 * W;
  }
  if (bottom == BottomBar::with_dent && R.poly.angle[right.last - 1] > -70) {
    // The edge from the right bay must end short of the last column but not too far inside: with W
    // = 30 and a depth of 15, columns 20 to 28 pass.
    const int end = glyph_edge_walk(G, {right.row, W - right.depth}, EdgeWalk::down_right).col;
    if (end == W - 1 || end < W - 2 * right.depth / 3) return kRejected;
  }
  if (has_middle_bar_only(view)) return kRejected;
  // For very narrow glyphs this takes precedence over like_2.
  if (3 * W <= H) return any_of("lZ");
  return like_2 ? any_of("2zZ") : any_of("zZ");
}

}  // namespace tevk
