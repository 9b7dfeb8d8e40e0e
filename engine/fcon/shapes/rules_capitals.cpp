/*
 * Judges capitals by their left stem, feet and bays, and leaves slant and form in the shape. Rules
 * that need a certain build, such as one gap between the legs, first turn other glyphs down. A yes
 * doesn't promise a form: it stays unset when neither serifs nor a plain stem show. Some rules
 * store the slant before their last test, so the results count after a yes only.
 */
#include "engine/fcon/shapes/character_rules.h"
#include "engine/fcon/shapes/face_measures.h"
#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

/// Serifs on its arms make rows of two strokes.
bool has_serifs_on_arms(const GlyphView& view) { return view.G.share(2) >= 5; }

/// The first step out below the bar of a 'T'; narrow letters show it less steep.
int step_below_bar(const POLYLINE& line, int width) {
  // A 'T' 14 wide needs a piece of 40 degrees, one 18 wide a piece of 60. A negative answer means
  // that there is none.
  const int steep = width < 12 ? 30 : width < 15 ? 40 : width < 18 ? 50 : 60;
  return prof_first_ge(line.angle, 0, line.pieces - 1, steep);
}

}  // namespace

bool fcon_rule_A(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const PolylinePeaks gaps = bays(view.B);
  if (gaps.count != 1) return false;
  // Two rows below the top of the gap between the legs: at height 20 and depth 8, row 14. From
  // there on the rows are tested for wider feet.
  const int row = view.H - view.B.poly.y[gaps.at[0]] + 2;
  if (row < view.H && profile_plateau_test(view.G, {row - 1, row, row, view.H - 1, 2}))
    set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_B(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!find_left_stem(shape, view, {.least = -30, .most = -5, .tolerance = 30, .by_longest_piece = true})) return false;
  if (has_plain_stem(view)) set_form(shape, FaceForm::sans_serif);
  return true;
}

bool fcon_rule_D(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& line = view.L.poly;
  if (line.pieces == 0) return false;
  const int first = line.pieces > 1 && line.angle[0] < -55 ? 1 : 0;
  // Steep corner pieces at the ends would spoil the mean: of 4 pieces with both ends steep,
  // vertices 1 to 3 remain. The first test makes sure that a piece is left.
  const int last = line.pieces - 1 > first && line.angle[line.pieces - 1] >= 56 ? line.pieces - 1 : line.pieces;
  shape.rule_slant = -mean_slope(line, first, last);
  if (line.vertices > 2) {
    const int notch = prof_argmin(line.turn, 1, line.pieces - 1);
    // An edge that goes in and out again by more than 2 around a sharp turn is no stem of a 'D'.
    if (line.turn[notch] < -89 && line.dy[notch] < -2 && line.dy[notch - 1] > 2) return false;
    if (line.turn[notch] < -30 && line.angle[polyline_longest_piece(line)] > -5) set_form(shape, FaceForm::serif);
  }
  // The form is 0 until a rule sets it, so serifs found above are kept.
  if (shape.rule_variant == 0 && has_plain_stem(view)) set_form(shape, FaceForm::sans_serif);
  return true;
}

bool fcon_rule_E(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!find_left_stem(shape, view, {.least = -25, .most = -5})) return false;
  judge_form(shape, view, has_serifs_on_arms(view));
  return true;
}

bool fcon_rule_F(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!find_left_stem(shape, view, {.least = -25, .most = 5, .by_longest_piece = true})) return false;
  judge_form(shape, view, has_serifs_on_arms(view));
  return true;
}

bool fcon_rule_K(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(B);
  int gap = -1;
  for (int i = 0; i < all.count; ++i) {
    // Gaps up to 1 deep don't count; exactly one deeper gap, the one between the legs, must
    // remain.
    if (B.poly_a.y[all.at[i]] <= 1) continue;
    if (gap >= 0) return false;
    gap = all.at[i];
  }
  if (gap < 0) return false;

  const PolylineStretch stem = stem_edge(L.poly, H).stretch;
  const int slope = mean_slope(L.poly, stem.first, stem.last);
  const POLYLINE& columns = Gt.ink_poly();
  // A slope out of range is let through when a column near the left has ink in all but 2 rows or
  // more.
  if (!is_within(slope, -25, 10) && prof_max(columns.y, 0, last_up_to(columns, frac(W, 26))) < H - 2) return false;
  shape.rule_slant = -slope;

  // The height of the foot, read at the vertex after the last one before the gap that still lies
  // at the bottom.
  const int foot = B.poly.y[prof_last_le(B.poly.y, 0, gap, H < 15 ? 1 : 2) + 1];
  if (foot < 3) return false;
  judge_form(shape, view, profile_plateau_test(G, {H - foot, H - 1, H - foot, H - 1, 2}));
  return true;
}

bool fcon_rule_L(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!find_left_stem(shape, view, {.least = -25, .most = -5})) return false;
  // find_left_stem has to come first, as it writes the slant read here.
  judge_form(shape, view, has_serifs_on_arms(view), shape.rule_slant >= 5);
  return true;
}

bool fcon_rule_M(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto slope = [&](const POLYLINE& line) {
    const PolylineStretch stem = stem_edge(line, view.H, 10).stretch;
    return mean_slope(line, stem.first, stem.last);
  };
  // A lean has opposite signs on the two sides, spreading legs the same: -10 left and 10 right
  // give 10, but -4 and -4 give 0.
  shape.rule_slant = (slope(view.R.poly) - slope(view.L.poly)) / 2;
  if (has_plain_stem(view)) set_form(shape, FaceForm::sans_serif);
  return true;
}

bool fcon_rule_N(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!has_parallel_sides(view)) return false;
  shape.rule_slant = (stem_edge(view.R.poly, view.H, 10).angle - stem_edge(view.L.poly, view.H, 10).angle) / 2;
  SIDE_PROFILE both = sum_of_sides(view);
  split_bays_from_envelope(both);
  // In a box of 20 by 30, bays of 6 dots are 1 percent, already too much for a plain letter.
  if (pct(area(both.poly_a), view.W * view.H) < 1) set_form(shape, FaceForm::sans_serif);
  return true;
}

bool fcon_rule_R(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const int slope = stem_edge(view.L.poly, view.H).angle;
  shape.rule_slant = -slope;
  // Bays tell serifs on a nearly upright edge only; with W - 1 = 23, a depth of 3 is enough.
  judge_form(shape, view, slope >= -5 && pct(depth_of_bays(view.L), view.W - 1) >= 13);
  return true;
}

bool fcon_rule_T(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& line = view.L.poly;
  const int step = step_below_bar(line, view.W);
  if (step < 0) return false;
  int stem = prof_argmax(line.dx, step, line.pieces - 1);
  // A longer piece above the step is taken instead. With the step at 0 that range is empty, hence
  // the test for a negative index.
  if (const int before = prof_argmax(line.dx, 0, step - 1); before >= 0 && line.dx[before] > line.dx[stem])
    stem = before;
  if (!is_within(line.angle[stem], -25, 10)) return false;
  shape.rule_slant = -line.angle[stem];
  // Starting at half the height keeps the bar of the 'T' out of the comparison.
  if (has_wider_foot(view, view.H / 2, frac(view.H, 96), 1)) set_form(shape, FaceForm::serif);
  return true;
}

}  // namespace tevk
