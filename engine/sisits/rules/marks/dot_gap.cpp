/*
 * Finds the white rows that part a glyph in two by widening a first guess up and down, then
 * measures the height and ink width of the two parts.
 */
#include "engine/sisits/rules/marks/dot_gap.h"

namespace tevk {

bool find_dot_gap(const GlyphView& view, DotGap& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  int top = H * G.mean(0) / 100;
  int bottom = top;
  const int first = prof_first_ge(L.poly.y, 0, L.poly.pieces, W);
  if (first >= 1) {
    top = L.poly.x[first];
    bottom = L.poly.x[prof_last_ge(L.poly.y, 0, L.poly.pieces, W)];
  } else if (G.share(0) == 0) {
    return false;
  }
  while (top > 0 && L.values[top] == W) --top;
  while (bottom < H && L.values[bottom] == W) ++bottom;
  // The walk up ends on an inked row or at row 0, so one more gives the rows above the gap; a lone
  // inked start row gives rows() = -1.
  gap.upper = top + 1;
  gap.lower_row = bottom;
  gap.lower = H - bottom;

  const auto nearest_above = [top](const POLYLINE& line) { return prof_min(line.y, 0, last_up_to(line, top)); };
  const auto nearest_below = [bottom](const POLYLINE& line) {
    return prof_min(line.y, first_from(line, bottom), line.pieces);
  };
  gap.upper_width = W - nearest_above(L.poly) - nearest_above(R.poly);
  gap.lower_width = W - nearest_below(L.poly) - nearest_below(R.poly);
  return gap.rows() >= 1;
}

}  // namespace tevk
