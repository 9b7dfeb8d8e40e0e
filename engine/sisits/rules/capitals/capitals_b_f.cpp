/*
 * Recognises 'B' and 'F' by run counts and by the polylines of a glyph's four sides. Both rules
 * start with cheap counts, then find the stem, whose kind sets how strict some later tests are,
 * and reject at the first test that fails. For 'B' the waist on the right is the pivot, from which
 * the lower bowl is cropped and judged. For 'F' the undersides of the two bars are found first,
 * and what lies between them decides how rough the top may be. Only 'B' can also be answered as a
 * class of look-alikes.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// B

enum class StemOfB { upright, inset, leaning };

bool has_plain_left(const GlyphView& view, StemOfB stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int steepest = steepest_inside(view);
  const int slope = L.poly.angle[steepest];
  // A slanted piece is forgiven only in a glyph of 26 rows or more, if it is at most 65 steep and
  // shorter than 3 rows; in smaller ones a slope of 21 already rejects.
  if (steepest >= 0 && slope >= 21 && (H < 26 || slope > 65 || L.poly.dx[steepest] >= 3)) return false;
  const int bay = highest(L.poly_a);
  const int depth = pct(L.poly_a.y[bay], W);
  if (depth > 25) return false;
  if (depth == 0 || stem != StemOfB::upright || L.poly_a.x[bay] <= H >> 2 || L.poly_a.x[bay] >= H - (H >> 2))
    return true;
  const PolylineStretch around = valley(L.poly_a, bay);
  return around.last - around.first != 2 || pct(around.length, H) >= 80;
}

/// Up to a column, the end has no step.
bool has_flat_start(const SIDE_PROFILE& side, int column) {
  const POLYLINE& line = side.poly;
  const int steepest = prof_argmax(line.angle, 0, last_up_to(line, column));
  return steepest < 0 || steepest == line.pieces - 1 || line.angle[steepest] < 51 ||
         (line.dx[steepest] <= 1 && line.angle[steepest] < 66);
}

/// The vertex between two bulges of a side; 0 when it hasn't got them.
int waist_of(const POLYLINE& line, int height) {
  // Angles are negative while the side swells outward and positive while it draws in. The angles
  // -60, -10, 15, 40, -45, -5, 30 pass: the upper bulge turns at piece 2, the waist is vertex 4,
  // where 40 jumps to -45, and the lower bulge closes with 30.
  const int last = line.pieces - 1;
  if (line.pieces < 4 || line.angle[0] >= 0) return 0;
  int k = 1;
  while (k < last && line.angle[k] < 0) ++k;
  if (k >= last) return 0;
  for (int before = -1; line.angle[k] >= 0; before = line.angle[k++]) {
    const int slope = line.angle[k];
    if (k == last || slope > 75) return 0;
    // Going into the waist the angles may not fall back, except for a short piece of at most 20
    // right before it.
    if (slope < before && (slope > 20 || line.angle[k + 1] >= 0 || line.dx[k] > frac(height, 19))) return 0;
  }
  const int waist = k;
  if (line.turn[waist] > -10) return 0;
  for (int before = -90; line.angle[k] < 1; before = line.angle[k++])
    if (k == last || line.angle[k] < -75 || line.angle[k] < before) return 0;
  for (; k <= last; ++k)
    if (line.angle[k] < 1) return 0;
  return waist;
}

/// Answers the right side's waist; 0 when it isn't that of a 'B'.
int find_waist(const GlyphView& view, StemOfB stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int longest = polyline_longest_piece(line);
  if (line.turn[1] > 90 || (line.dx[longest] > (H + 2) >> 2 && line.angle[longest] > 35)) return 0;
  int waist = waist_of(line, H);
  const int place = pct(line.x[waist], H);
  if (waist == 0 || place < 30 || place > 65) return 0;
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax(ink.y, first_from(ink, frac(H, 38)), last_up_to(ink, frac(H, 83)));
  // The row with the most ink in the middle part is taken for the bar, and has to lie within 17
  // percent of the height from the waist.
  if (widest >= 0 && std::abs(place - pct(ink.x[widest], H)) > 17) return 0;
  int key = place;
  if (Gt.share(3) < 60) {
    // Goes up past the stretch of equal distance, so that the window takes in the whole waist:
    // rows 19 and 20 give `row` 18 and a window from 19.
    int row = line.x[waist];
    while (row > 0 && R.values[row] == line.y[waist]) --row;
    if (row_crossings_in_window(Gt, {0, row + 1, W - 1, H - 1}).bin_share[2] < 15) return 0;
    key = line.y[waist];
  }
  if (stem == StemOfB::upright && key > 40 && line.turn[1] > 75) {
    // The waist may move up by one vertex here, to the upper end of a stretch of equal distance,
    // and callers get the moved one.
    if (line.y[waist] == line.y[waist - 1]) --waist;
    if (mean_slope(line, 0, waist) > 0) return 0;
  }
  return waist;
}

/// Whether the lower bowl is closed above, seen from within.
bool has_closed_bowl(ShapeContext& shape, const GlyphView& view, int waist_row) {
  // Overwrites the scratch glyph. With H = 40 and the waist at row 18 it gets rows 29 to 39,
  // transposed, so that their left side is the view down into the bowl.
  SISITS_GLYPH& lower = shape.scratch_glyph;
  glyph_crop(lower, view.Gt, {0, waist_row + ((view.H - waist_row) >> 1), view.W - 1, view.H - 1});
  side_profile_build(lower, GlyphSide::left);
  const POLYLINE& depths = lower.left_profile.poly_a;
  const int dent = highest(depths);
  if (depths.y[dent] <= 1) return true;
  const int first = prof_last_le(depths.y, 0, dent, 1);
  const int last = prof_first_le(depths.y, dent, depths.pieces, 1);
  if (depths.turn[dent] < -110) return false;
  int k = first + 1;
  while (k < last && depths.turn[k] < 0) ++k;
  return k >= last || depths.turn[k] < 36 || depths.angle[k] < 21 ||
         pct(depths.x[k] - depths.x[first], depths.x[last] - depths.x[first]) <= 25;
}

/// Rows with one run between rows with two: the bar, where the bowls meet.
struct BarRows {
  int rows = 0;
  int end = 0;
};
BarRows find_bar_rows(const SISITS_GLYPH& glyph) {
  const auto next_with = [&](int row, int runs) {
    while (row < glyph.height && glyph.runs(row) != runs) ++row;
    return row;
  };
  // Starts at row 1 and looks for two runs, then one, then two. One run in rows 16 to 18 with two
  // around them gives 3 rows and an end of 19; a search that runs out gives 0 rows.
  const int start = next_with(next_with(1, 2), 1);
  const int end = next_with(start, 2);
  return end < glyph.height ? BarRows{end - start, end} : BarRows{};
}

/// Without a waist to speak of, the corners and the bar decide. None when they settle nothing.
std::optional<int> judge_corners(const GlyphView& view, int left_depth) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left_top = polyline_crossing_x_fwd(L.poly, 0, 0);
  const int left_bottom = polyline_crossing_x(L.poly, 0, 0);
  const int cut = polyline_crossing_x_fwd(R.poly, 0, 0) + polyline_crossing_x(R.poly, 0, 0) - (left_top + left_bottom);
  if (cut < 200) return kRejected;
  const BarRows bar = find_bar_rows(G);
  const int rows = pct(bar.rows, H);
  if (rows != 0) {
    if (pct(bar.end, H) > 65 || rows > 20) return kRejected;
    if (cut < 600 && L.poly.dx[polyline_longest_piece(L.poly)] <= frac(H, 109)) return any_of("gB8s");
  }
  if (left_depth < 7 && pct(left_top - left_bottom, 256 * H) > 4) return any_of("B\226");
  return {};
}

// F

bool has_runs_of_f(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return Gt.share(2) >= 5 && Gt.share(3) <= 50 && Gt.share(2) + Gt.share(3) >= 20 && Gt.share(4) <= 5 &&
         G.share(3) <= 22 && G.share(4) == 0;
}

/// A wide top and a narrow foot.
bool has_widths_of_f(const GlyphView& view, bool leans) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int quarter = H >> 2;
  const int widest = prof_argmax(ink.y, 0, last_up_to(ink, quarter));
  int top = pct(ink.y[widest], W);
  if (widest < 0 || (!leans && top < 65)) return false;
  if (top < 70) top = pct(profile_jump_scan(T.poly_b, 0, 20, true).length, W);
  if (top < 50 || pct(depth_of_bays(T), H) > 8) return false;
  const int foot = pct(prof_max(ink.y, first_from(ink, H - quarter), ink.pieces), W);
  // In percent of the width, a top of 90 over a foot of 40 passes, while a top of 80 over a foot
  // of 70 fails, as they differ by only 10.
  return foot <= 75 && top - foot >= 15;
}

bool has_open_bottom(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int rise = prof_max(B.poly_b.y, last_up_to(B.poly_b, W >> 1), B.poly_b.pieces - 1);
  const int gap = pct(depth_of_bays(B), H - 1);
  return B.poly_b.vertices >= 3 && pct(rise, H) >= 25 && gap <= 36 && (G.share(3) == 0 || G.share(3) <= gap);
}

// In a narrow glyph a bar's underside spans few columns, so a lower angle has to do.
int steep_angle(int width) { return width < 12 ? 50 : 60; }

/// The undersides of both bars: pieces of the right side.
struct Undersides {
  int upper = 0;
  int lower = 0;
};

std::optional<Undersides> find_undersides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  if (line.vertices < 5 || (R.values[0] != 0 && pct(R.values[1], W - 1) > 16) ||
      pct(prof_max(line.y, first_from(line, 2 * (H >> 2)), line.pieces), W) < 50)
    return {};
  const int steep = steep_angle(W);
  int upper = prof_first_ge(line.angle, 0, line.pieces - 3, steep);
  if (upper < 0) return {};
  if (line.angle[upper + 1] > line.angle[upper]) ++upper;
  const int dent = highest(T.poly_a);
  if (T.poly.y[dent] > line.x[upper + 1] && line.y[upper + 1] > W - T.poly_a.x[dent]) return {};
  // Starting two pieces on leaves at least one between both undersides, for the side of the white
  // and the second bar.
  const int lower = prof_first_ge(line.angle, upper + 2, line.pieces - 1, steep);
  if (lower < 0) return {};
  return Undersides{upper, lower};
}

/// Between both undersides lies white, then the second bar. Answers whether that bar is a short one; none when there is
/// something else.
std::optional<bool> judge_middle(const GlyphView& view, const Undersides& sides) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  // With hardly any hollow after the upper bar there is nothing to measure, so the second bar
  // counts as not short, unless bay and underside lie in different halves.
  if (R.poly_a.y[sides.upper + 1] < 3) {
    if (line.x[sides.lower] > H >> 1 && R.poly_a.x[highest(R.poly_a)] < H >> 1) return {};
    return false;
  }
  const PolylineStretch hollow = valley(R.poly_a, prof_argmax(R.poly_a.y, sides.upper, sides.lower));
  const int first = line.x[hollow.first + 1];
  const int last = line.x[hollow.last - 1];
  if (hollow.first < hollow.last - 2 && first < last - 1) {
    const CROSSING_PROFILE white = runs_of_rows(G, first, last - first + 1, 4);
    if (white.bin_share[2] + white.bin_share[3] > 20) return {};
  }
  const int bar_end = line.x[sides.lower];
  const int bar_start = line.x[hollow.last];
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax(ink.y, first_from(ink, line.x[sides.upper + 1]), last_up_to(ink, bar_end));
  if (widest < 0 || pct(bar_end + bar_start, 2 * H) > 75) return {};
  int row = bar_start;
  while (row <= bar_end && W - R.values[row] - L.values[row] > frac(ink.y[widest], 141)) ++row;
  if (row > bar_end) return {};

  const int span = bar_end - bar_start;
  if (hollow.last >= sides.lower || span <= frac(H, 19)) return false;
  const PolylinePeaks wide = peaks(ink);
  bool is_peak = false;
  for (int i = 0; i < wide.count; ++i) is_peak |= wide.at[i] == widest;
  const CROSSING_PROFILE bar = runs_of_rows(G, bar_start, span, 4);
  if (!is_peak || bar.bin_share[3] > 10) return {};
  if (bar.bin_share[2] > 30) {
    const bool is_level = ink.y[widest - 1] >= ink.y[widest] - 1 && ink.x[widest - 1] > bar_start;
    // Two vertices with nearly equal ink form a level top, of which the middle counts: rows 21 and
    // 23 give 22, which is 50 percent down a bar from 18 to 26.
    const int place = is_level ? (ink.x[widest] + ink.x[widest - 1]) >> 1 : ink.x[widest];
    if (pct(place - bar_start, span) > 72) return {};
  }
  return true;
}

bool has_two_undersides(const GlyphView& view) {
  const POLYLINE& line = view.R.poly;
  const int steep = steep_angle(view.W);
  int count = 0;
  // -2 keeps piece 0 from looking like the neighbour of one already counted.
  int last = -2;
  for (int k = 0; k <= line.pieces - 2; ++k) {
    if (line.angle[k] <= steep || line.dy[k] <= frac(view.W, 19) || k == last + 1) continue;
    // A steep piece close below the last, starting at least as far in, continues the same
    // underside. `count` guards the index while `last` is still -2.
    if (count > 0 && line.y[k] >= line.y[last + 1] && line.x[k] - line.x[last] <= frac(view.H, 26)) continue;
    last = k;
    ++count;
  }
  return count == 2;
}

bool has_flat_top(const GlyphView& view, bool leans, bool has_short_bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  int roughness = W < 12 ? 25 : 20;
  if (!has_short_bar && R.poly_a.x[prof_last_ge(R.poly_a.y, 0, R.poly_a.pieces, 2)] > 2 * H / 3) roughness >>= 1;
  const PolylineStretch top = within(T.poly, frac(H, 19));
  if (top.first <= 0 && top.last >= T.poly.pieces) return true;
  if (top.first == top.last || mean_abs_slope(T.poly, top.first, top.last) > roughness) return false;
  // A top that starts further right has to be reached by a nearly vertical climb. The index before
  // `first` exists here, since a stretch from column 0 passes the test of the width.
  return leans || pct(T.poly.x[top.first], W) < 21 || T.poly.angle[top.first - 1] <= -80;
}

}  // namespace

int sisits_rule49(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(2) < 35 || G.mean(2) < 40 || G.mean(2) > 60 || Gt.share(3) < 15 || Gt.share(4) > 15) return kRejected;
  const std::optional<CapitalStem> edge = find_capital_stem(shape, view, {30, -30, -5});
  if (!edge) return kRejected;
  StemOfB stem = edge->is_full ? StemOfB::upright : StemOfB::leaning;
  // A full stem that leans right while the upper half of its side keeps off the edge is inset,
  // which spares it the tests meant for upright ones.
  if (edge->is_full && edge->slope < -5 && prof_min(L.poly.y, 0, last_up_to(L.poly, H >> 1)) > frac(W, 13))
    stem = StemOfB::inset;
  if (!has_plain_left(view, stem) || !has_flat_start(T, 2 * (W >> 2)) || depth_of_bays(T) > 2 ||
      !has_flat_start(B, stem == StemOfB::upright ? 2 * W / 3 : W >> 1) || depth_of_bays(B) > 1)
    return kRejected;

  const int waist = find_waist(view, stem);
  if (waist == 0) return kRejected;
  const int dent = highest(R.poly_a);
  const int right_depth = pct(R.poly_a.y[dent], W);
  const int left_depth = pct(depth_of_bays(L), W);
  const int left_waist = waist_of(L.poly, H);
  const int place = pct(L.poly.x[left_waist], H);
  // A waist in the middle of the left side too is the shape of an '8', unless the right side is
  // deeper by 15 percent of the width.
  if (left_waist != 0 && place >= 36 && place <= 64 && right_depth - left_depth < 15) return kRejected;
  const bool has_convex_left = convex(L.poly);
  if (has_convex_left && mean_abs_slope(L.poly) > (stem == StemOfB::upright ? 20 : 25)) return kRejected;
  if (!has_closed_bowl(shape, view, R.poly.x[waist])) return kRejected;
  if (stem == StemOfB::upright && right_depth < 20 && has_convex_left) {
    // A shallow dent is weak evidence, so the corners are asked. Their answer may be a rejection
    // or a class; with none, the tests go on.
    if (const std::optional<int> answer = judge_corners(view, left_depth)) return *answer;
  }
  if (right_depth >= 16) {
    const GlyphPoint start{R.poly.x[dent], W - R.poly.y[dent]};
    const GlyphPoint end = glyph_edge_walk(G, start, EdgeWalk::up_left);
    // From a deep dent the edge must not run on up and to the left by more than one step each way:
    // in a 'B' the notch ends at the bar.
    if (end.col < start.col - 1 && end.row < start.row - 1) return kRejected;
  }
  if (pct(Gt.ink(1), H) > 90) shape.rule_variant = 2;
  return 'B';
}

int sisits_rule48(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_f(view)) return kRejected;
  const std::optional<CapitalStem> stem = find_capital_stem(shape, view, {15, -25, 5});
  if (!stem) return kRejected;
  const int steepest = steepest_inside(view);
  const int slope = L.poly.angle[steepest];
  const int length = L.poly.dx[steepest];
  // The longer the piece, the less it may slant: up to 65 for one row, 50 for two and 20 for more.
  if (steepest >= 0 && ((slope >= 21 && length > 2) || slope > 65 || (length == 2 && slope > 50))) return kRejected;
  if (pct(depth_of_bays(L), W) > 25 || !has_widths_of_f(view, stem->leans()) || !has_open_bottom(view))
    return kRejected;

  const std::optional<Undersides> sides = find_undersides(view);
  // A held false is a valid answer, a bar that isn't short; only an empty optional rejects the
  // glyph below.
  const std::optional<bool> has_short_bar = sides ? judge_middle(view, *sides) : std::nullopt;
  if (!has_short_bar || !has_two_undersides(view) || !has_flat_top(view, stem->leans(), *has_short_bar))
    return kRejected;
  if (G.share(2) >= 5) {
    shape.rule_variant = 1;
  } else if (pct(Gt.ink(1), H) >= 91) {
    shape.rule_variant = 2;
  }
  return 'F';
}

}  // namespace tevk
