/*
 * Judges characters that each need a test of their own, and passes others on to the classifier's
 * rules. '2', '4' and 'm' are looked at for serifs only and get no slant; '$', '0', 'O', 'o' and
 * 'q' get a slant but no form. Where no serifs show, the glyph still fits and its form stays
 * unset.
 */
#include "engine/fcon/shapes/character_rules.h"
#include "engine/fcon/shapes/face_measures.h"
#include "engine/sisits/rules.h"

namespace tevk {
namespace {

bool tell_slant_by_centres(ShapeContext& shape) {
  shape.rule_slant = -mid_line_angle(view_of(shape));
  return true;
}

}  // namespace

bool fcon_rule_2(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const PolylinePeaks hollows = bays(view.L);
  if (hollows.count != 1) return false;
  // Below its hollow a '2' is one stroke per row; a second one is a serif that rises from the
  // foot.
  for (int row = view.L.poly.x[hollows.at[0]]; row < view.H; ++row)
    if (view.G.runs(row) == 2) set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_4(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& ink = view.G.ink_poly();
  // The stretch around the row with the most ink is taken for the bar, and `end` is where it
  // stops.
  const int end = valley(ink, highest(ink)).last;
  const int row = ink.x[end];
  // A bar that lasts to the bottom leaves no rows for a foot.
  if (end != ink.pieces && profile_plateau_test(view.G, {row, row + 1, row + 1, view.H - 1, 1}))
    set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_dollar(ShapeContext& shape) { return tell_slant_by_centres(shape); }
bool fcon_rule_0Oo(ShapeContext& shape) { return tell_slant_by_centres(shape); }

bool fcon_rule_m(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (has_wider_foot(view, frac(view.H, 70), frac(view.H, 90), 3)) set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_q(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& line = view.R.poly;
  const int stem = polyline_longest_piece(line);
  // At a height of 40 the piece has to span 14 rows.
  if (stem < 0 || pct(line.dx[stem], view.H) < 35 || !is_within(line.angle[stem], -13, 26)) return false;
  // An edge on the right recedes downwards when the letter leans right, so the sign stays as it
  // is, unlike on the left.
  shape.rule_slant = line.angle[stem];
  return true;
}

// To measure these, their whole form has to be understood: the classifier's rules leave slant and form.
bool fcon_rule_e(ShapeContext& shape) { return sisits_rule00(shape) > 0; }
// An answer of 0 or less counts as a shape that doesn't fit.
bool fcon_rule_n(ShapeContext& shape) { return sisits_rule05(shape) > 0; }
bool fcon_rule_5(ShapeContext& shape) { return sisits_rule34(shape) > 0; }
bool fcon_rule_1Il(ShapeContext& shape) { return sisits_rule10(shape) > 0; }
bool fcon_rule_ij(ShapeContext& shape) { return sisits_rule06(shape) > 0; }
bool fcon_rule_Ss(ShapeContext& shape) { return sisits_rule08(shape) > 0; }

}  // namespace tevk
