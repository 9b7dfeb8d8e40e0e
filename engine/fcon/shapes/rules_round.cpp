/*
 * Judges round letters by their bowl or arc and by the stem beside it. A glyph without that bowl
 * or arc is turned down. 'b', 'd' and 'P' take their slant from the stem's side. Serifs are looked
 * for where the stem stands free of the bowl, above it for 'd' and below it for 'P', while 'b'
 * tells no form but italic.
 */
#include "engine/fcon/shapes/character_rules.h"
#include "engine/fcon/shapes/face_measures.h"
#include "engine/sisits/letter_parts.h"

namespace tevk {

bool fcon_rule_b(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const std::optional<Recess> recess = find_recess(R.poly);
  if (!recess || recess->last == 0 || pct(area(B.poly_a), W * H) >= 11) return false;
  shape.rule_slant = -stem_edge(L.poly, H).angle;

  const PolylinePeaks gaps = bays(B);
  if (gaps.count == 0) return true;
  const int first = gaps.at[0];
  // A spur is a shallow first gap in the left quarter, at the foot of the stem. It alone excuses a
  // second gap.
  const bool has_spur = B.poly_a.y[first] < 2 && B.poly_a.y[first] < B.poly.y[first] - 1 && B.poly_a.x[first] < W / 4;
  if (gaps.count > 2 || (gaps.count == 2 && !has_spur)) return false;
  // From the gap a walk stays below the bowl, unless the bowl is open there.
  const int gap = gaps.at[gaps.count - 1];
  // The row of the lowest ink above the gap: at height 30 and depth 3, row 26.
  const GlyphPoint start{H - B.poly_a.y[gap] - 1, B.poly_a.x[gap]};
  const GlyphPoint end = glyph_edge_walk(G, start, EdgeWalk::up_right);
  if (end.row >= H - frac(start.row - R.poly.x[recess->last], 90) || end.col <= start.col) return true;
  // The walk has climbed into the bowl, so the bowl is open. That fits an italic only, which must
  // lean by more than 15 degrees.
  if (shape.rule_slant <= 15) return false;
  set_form(shape, FaceForm::italic);
  return true;
}

bool fcon_rule_Cc(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  // Both ends must end in a beak; the top is tested first, and nothing is told unless both pass.
  if (prof_first_le(view.B.poly.y, 0, view.B.poly.pieces, view.H / 2) < 0 || !is_arc_with_beak(shape, view, view.T) ||
      !is_arc_with_beak(shape, view, view.B))
    return false;
  tell_slant_of_c(shape, view);
  tell_contrast_of_c(shape, view);
  sisits_rule12_aux3(shape, false);
  return true;
}

bool fcon_rule_d(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& line = view.R.poly;
  const int slope = line.angle[polyline_longest_piece(line)];
  BowlOfD bowl;
  if (!find_bowl_of_d(view, bowl) || !is_within(slope, -13, 30)) return false;
  shape.rule_slant = slope;
  // The rows above the bowl are split: with the bowl at row 20, rows up to 5 may hold the serif
  // and the rest show the bare stem.
  const int serif_end = bowl.row - frac(bowl.row, 77);
  judge_form(shape, view, profile_plateau_test(view.G, {serif_end, bowl.row, 0, serif_end, 1}), slope >= 5);
  return true;
}

bool fcon_rule_Pp(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  std::optional<BowlOfP> bowl = find_bowl_on(shape, view, R.poly);
  // Both bowl and stem fall back on the coarse outline when the fine one doesn't show them.
  if (!bowl) bowl = find_bowl_on(shape, view, R.poly_c);
  StemEdge stem = stem_edge(L.poly, H);
  if (stem.length < 40) stem = stem_edge(L.poly_c, H);
  if (!bowl || stem.length < 40) return false;
  shape.rule_slant = -stem.angle;
  // The form was unset at the start, so an italic here comes from the search for the bowl and must
  // not be overwritten.
  if (static_cast<FaceForm>(shape.rule_variant) == FaceForm::italic) return true;
  const bool has_serifs = profile_plateau_test(G, {bowl->row, bowl->row + 1, bowl->row + 1, H - 1, 1});
  set_form(shape, has_serifs ? FaceForm::serif : FaceForm::sans_serif);
  return true;
}

}  // namespace tevk
