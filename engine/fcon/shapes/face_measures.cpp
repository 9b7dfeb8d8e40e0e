/*
 * Measures stems and feet for the character rules and writes what they show into the shape.
 * find_left_stem builds on stem_edge, and judge_form on has_plain_stem. Both leave the slant or
 * form untouched when the glyph doesn't show it, so a rule can answer yes with the form still
 * unset.
 */
#include "engine/fcon/shapes/face_measures.h"

namespace tevk {

StemEdge stem_edge(const POLYLINE& line, int height, int tolerance) {
  const PolylineStretch stretch = profile_jump_scan(line, kOwnSlope, tolerance, true);
  return {stretch, pct(stretch.length, height), angle(line, stretch.first, stretch.last)};
}

void set_form(ShapeContext& shape, FaceForm form) { shape.rule_variant = static_cast<int>(form); }

// Of 20 rows, 19 must have ink in that column; 18 are just 90 percent and fail.
bool has_plain_stem(const GlyphView& view) { return pct(view.Gt.ink(1), view.H) > 90; }

void judge_form(ShapeContext& shape, const GlyphView& view, bool has_serifs, bool leans) {
  if (has_serifs) {
    set_form(shape, FaceForm::serif);
  } else if (leans || has_plain_stem(view)) {
    set_form(shape, FaceForm::sans_serif);
  }
}

bool has_wider_foot(const GlyphView& view, int first, int foot, int mode) {
  return profile_plateau_test(view.G, {first, foot, foot, view.H - 1, mode});
}

bool find_left_stem(ShapeContext& shape, const GlyphView& view, const StemLimits& limits) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (L.poly.pieces == 0) return false;
  const POLYLINE& columns = Gt.ink_poly();
  constexpr int kUpright = 80;  // percent of the height in one column
  // A column in the left half with ink in 16 of 20 rows is enough; the edge's length and angle
  // then don't matter.
  const bool is_upright = pct(prof_max(columns.y, 0, last_up_to(columns, W / 2)), H) >= kUpright;
  const StemEdge edge = stem_edge(L.poly, H, limits.tolerance);
  if (!is_upright && (edge.length < 45 || !is_within(edge.angle, limits.least, limits.most))) return false;
  const bool by_longest = is_upright && limits.by_longest_piece;
  // In a letter leaning right, the left edge comes nearer to the side downwards, so an angle of
  // -12 is a slant of 12.
  shape.rule_slant = -(by_longest ? L.poly.angle[polyline_longest_piece(L.poly)] : edge.angle);
  return true;
}

}  // namespace tevk
