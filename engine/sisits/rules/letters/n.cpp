/*
 * Decides whether a glyph is an 'n', upright or leaning, and answers 'n', a choice of 'n' and a
 * quotation mark, or kRejected. Tests of the outline come first, on the glyph as it stands. A
 * letter that may lean is then sheared upright into scratch glyphs, and the legs, the gap and the
 * arch are judged on that copy, with the source still consulted for what shearing would blur. The
 * slope that was undone is reported as the slant, and the variant is written once everything has
 * passed.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

/// Peaks above a level; what lies lower, or below an earlier peak, parts none.
int count_peaks_above(const POLYLINE& line, int level) {
  // A peak opens above the level and closes when the line falls below it. With level 5, the
  // heights 0, 8, 6, 3, 9, 2 make two peaks, since 6 doesn't close the first; one still open at
  // the end counts too. Lines of fewer than three vertices have none.
  if (line.vertices < 3) return 0;
  int highest = 0;
  int count = 0;
  bool is_open = false;
  for (int k = 0; k < line.vertices; ++k) {
    const int y = line.y[k];
    if (y > std::max(highest, level)) {
      is_open = true;
    } else if (is_open && y < std::min(highest, level)) {
      is_open = false;
      ++count;
      highest = 0;
      continue;
    }
    highest = std::max(highest, y);
  }
  return count + is_open;
}

/// The sharpest turn towards the side; the end vertices aside.
int sharpest_notch(const POLYLINE& line) { return prof_argmin(line.turn, 1, std::max(line.pieces - 1, 1)); }

/// How far the vertices within `level` of the side reach.
int reach(const POLYLINE& line, int level) {
  // Vertices in between may lie deeper: for x 0, 4, 18, 20 with y 6, 1, 2, 7 and level 3 the
  // answer is 18 - 4 = 14.
  return line.x[prof_last_le(line.y, 0, line.pieces, level)] - line.x[prof_first_le(line.y, 0, line.pieces, level)];
}

bool has_runs_of_n(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int ratio = pct(H, W);
  if (ratio < 60 || ratio > 300 || G.share(1) > 40 || Gt.share(0) > 0) return false;
  // Beside a straight left stem, columns with two runs in the upper part would mean another stroke
  // under the arch.
  if (mean_abs_slope(L.poly) < 5 && row_crossings_in_window(Gt, {0, 0, W - 1, frac(H, 86)}).bin_share[2] > 10)
    return false;
  const POLYLINE& ink = G.ink_poly();
  const int widest = highest(ink);
  // A sudden rise and fall of the row ink away from top and foot is a crossbar, as in 'H'. The
  // check for vertex 0 comes first because the piece before it is read.
  const bool is_bar = widest != 0 && ink.angle[widest] < -60 && ink.angle[widest - 1] >= 61 && ink.x[widest] > H >> 2 &&
                      ink.x[widest] < frac(H, 96);
  return !is_bar;
}

/// Both sides are legs.
bool has_straight_sides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left = L.poly.angle[polyline_longest_piece(L.poly)];
  if (convex(L.poly) && mean_slope_dev(L.poly, left) > 20) return false;
  const int right = R.poly.angle[polyline_longest_piece(R.poly)];
  // Each side is measured from its own edge, so parallel legs have angles of opposite sign: 12 and
  // -12 add up to 0, while 12 and 12 give 24 and are turned down.
  if (convex(R.poly) && (right < -15 || (mean_slope_dev(R.poly, right) < 15 && std::abs(left + right) > 21)))
    return false;

  const int nearest = lowest(R.poly);
  if (R.poly.x[nearest] > H >> 1 && concave(R.poly, 0, nearest) && mean_slope(R.poly, 0, nearest) < -15) return false;

  const int low = frac(H, 70);
  const int left_foot = mean_slope(L.poly, last_up_to(L.poly, low), L.poly.pieces);
  const int right_foot = mean_slope(R.poly, last_up_to(R.poly, low), R.poly.pieces);
  // Positive slopes on both sides mean that the feet close in on each other. A clearer bend on the
  // left lowers the bound for the right: 12 with 6 is rejected, 10 with 6 is not.
  if ((left_foot >= 9 && right_foot > 8) || (left_foot >= 12 && right_foot > 5)) return false;
  for (const POLYLINE* line : {&L.poly, &R.poly})
    for (int k = 1; k <= line->pieces - 2; ++k)
      if (line->angle[k] < -70 && line->x[k + 1] > frac(H, 13) && std::abs(line->dy[k]) > W >> 1) return false;
  return true;
}

/// A notch high on the left goes with a stem that bends on the right, but not with one on the right as well.
bool has_low_notches(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int notch = sharpest_notch(L.poly);
  if (L.poly.turn[notch] >= -60 || L.poly.x[notch] >= H / 2) return true;
  // Measured from the outermost point above the notch: y 5 below a point at 1 is 20 percent of a
  // width of 20. That passes the first bound, and also the next one if the side doesn't return to
  // the edge right after it.
  const int depth = pct(L.poly.y[notch] - prof_min(L.poly.y, 0, notch), W);
  if (depth > 20 && mean_abs_slope(R.poly) < 7) return false;
  if (depth <= 15 || (depth <= 30 && L.poly.y[notch + 1] != 0)) return true;
  const int other = sharpest_notch(R.poly);
  return R.poly.turn[other] >= -40 || R.poly.x[other] <= W >> 1 ||
         pct(R.poly.y[other] - prof_min(R.poly.y, other, R.poly.pieces), W) <= 10;
}

bool has_shallow_dents(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left = highest(L.poly_a);
  if (L.poly_a.x[left] > H >> 2 && L.poly_a.x[left] < H - (H >> 2) && L.poly_a.y[left] > frac(W, 26)) {
    const PolylineStretch dent = valley(L.poly_a, left);
    // A dent in the middle half of the left side may be deep if it is drawn out over half the
    // height; a shorter one is a real notch.
    if (L.poly_a.x[dent.last] - L.poly_a.x[dent.first] < H >> 1) return false;
  }
  if (pct(area(T.poly_a), H * W) > 12) return false;
  const int top = highest(T.poly_a);
  const int depth = T.poly_a.y[top];
  if (T.poly_a.x[top] >= W >> 1 && (depth > frac(H, 42) || (T.poly_a.angle[top] < -30 && T.poly_a.angle[top - 1] > 30)))
    return false;
  // Tall letters get one row less: with H 30 and W 20 the bound is 5, so a dent of 4 is accepted
  // here and one of 5 goes on to the tests below.
  if (depth + (pct(H, W) >= 131) <= H / 6) return true;

  const int end = prof_last_le(T.poly.y, top, T.poly.pieces, H >> 1);
  const int rows = T.poly.y[top];
  // Adding a negative mean cancels what falls: a steady -25 gives 0 and passes, a steady 25 stays
  // 25 and leads to the ink test.
  if (mean_abs_slope(T.poly, top, end) + std::min(mean_slope(T.poly, top, end), 0) <= 20 || rows <= 1) return true;
  const auto& ink = G.row_ink.values;
  // The fullest row above the dent's floor needs five sixths of the ink of the fullest below it:
  // 10 against 12 is enough, 9 is not.
  return 6 * prof_max(ink, 0, rows - 1) >= 5 * prof_max(ink, rows + 1, H >> 1);
}

/// A foot that runs out to the left is rather the mark of a closing quotation.
bool is_like_quotation_mark(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!convex(R.poly) || depth_of_bays(L) == 0 || depth_of_bays(T) == 0) return false;
  // The angle of the piece that leads into the last two rows; positive means away from the right
  // edge. A match doesn't reject the glyph but makes the rule offer both characters.
  const int foot = R.poly.angle[first_from(R.poly, H - 2) - 1];
  return foot >= 31 && foot <= 54;
}

bool fills_its_box(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int level = frac(H, 42);
  if (pct(reach(T.poly, level), W) < 55 || pct(reach(B.poly, level), W) < 65) return false;
  // Somewhere in the upper half the right side must come within a quarter of the width of its
  // edge, or the arch is missing.
  if (pct(prof_min(R.poly.y, 0, last_up_to(R.poly, H >> 1)), W) > 25) return false;
  const PolylinePeaks gaps = bays(B);
  if (gaps.count == 2 && pct(B.poly_a.y[gaps.at[0]], H) > 23) return false;
  return prof_first_ge(R.poly.angle, 0, last_up_to(R.poly, W >> 1) - 1, 46) < 0;
}

/// Whether the letter may have to be set upright; none when it is no 'n'.
std::optional<bool> may_lean(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int right_dent = highest(R.poly_a);
  const bool has_clear_legs =
      H < 24 && (right_dent == 0 || R.poly_a.y[right_dent] >= 1) && count_peaks_above(Gt.ink_poly(), frac(H, 115)) == 2;
  bool leans = true;
  if (has_clear_legs || pct(area(L.poly_a), H * W) >= 9) {
    // Where the legs are clear already, or the left side has much white in it, a lean is assumed
    // only if that side has a sharp turn in its middle half.
    const int notch = prof_first_le(L.poly.turn, first_from(L.poly, H >> 2), last_up_to(L.poly, H - (H >> 2)), -71);
    leans = notch >= 0;
  }
  const int longest = polyline_longest_piece(R.poly);
  // A long right leg that doesn't draw in towards the foot contradicts a lean to the right.
  if (R.poly.dx[longest] > H >> 1 && R.poly.angle[longest] < 5) leans = false;
  // With no real gap below, the glyph can pass as a filled 'n' if few columns have three runs and
  // the right shoulder is rounded; it is then taken as upright.
  if (prof_max(B.poly_a.y, 1, B.poly_a.pieces - 1) < 2) {
    if (Gt.share(3) > 15 || R.poly.angle[0] > -20) return {};
    leans = false;
  }
  return leans;
}

/// The slope of the left leg.
int leg_slope(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int longest = polyline_longest_piece(line);
  const int low = frac(H, 90);
  // When the longest piece ends above the foot, the rest of the leg down to there is averaged in.
  if (longest < line.pieces && line.x[longest + 1] < low) return mean_slope(line, longest, first_from(line, low));
  if (pct(line.x[longest], W) >= 31 && line.turn[longest] < -15 && prof_last_ge(line.angle, 0, longest - 1, 55) < 0)
    return mean_slope(line, last_up_to(line, frac(H, 38)), longest + 1);
  return line.angle[longest];
}

/// Sets a leaning letter upright and cuts off what reaches over its legs. Answers the slope of the left leg, 0 for
/// letters that stand, none when it is no 'n'.
std::optional<int> set_upright(ShapeContext& shape, const GlyphView& view) {
  const int slope = leg_slope(view);
  // In small letters one pixel makes a large angle, so under 22 rows slopes up to 30 are allowed.
  // From -2 upwards the letter counts as standing and the scratch glyphs stay untouched.
  if (slope < -35 || slope > (view.H < 22 ? 30 : 15)) return {};
  if (slope >= -2) return 0;
  SISITS_GLYPH& sheared = shape.scratch_glyph2;
  glyph_shear_64(sheared, view.G, -slope);
  side_profiles_build(sheared);
  const SIDE_PROFILE& left = sheared.left_profile;
  const SIDE_PROFILE& right = sheared.right_profile;
  if (pct(depth_of_bays(right), sheared.width) > 20) return {};
  // Each leg keeps one white column beside it where there is room. With width 24 and 4 white
  // columns on the right, ink ends at column 19 and last is 20; with none, last is drawn back to
  // 23.
  int first = left.poly.y[last_up_to(left.poly, sheared.height >> 1)];
  if (first >= 1) --first;
  int last = sheared.width - right.poly.y[first_from(right.poly, frac(view.H, 51))];
  if (last == sheared.width) --last;
  if (first >= last) return {};

  SISITS_GLYPH& upright = shape.scratch_glyph;
  glyph_crop(upright, sheared, {0, first, sheared.height - 1, last});
  // Reuses the sheared glyph for the transposed copy, so `left` and `right` must not be read from
  // here on. Both glyphs need their features, because the caller builds its view from the pair.
  glyph_transpose(sheared, upright);
  glyph_features_build(upright);
  glyph_features_build(sheared);
  return slope;
}

bool has_two_legs(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (count_peaks_above(Gt.ink_poly(), frac(H, 77)) != 2 || Gt.share(3) > 25) return false;
  if (G.share(3) > 0 && G.mean(3) > 40) return false;
  if (G.share(4) > 10 || (G.share(4) >= 1 && G.mean(4) > 25)) return false;
  if (runs_of_rows(G, H >> 1, H - (H >> 1), 4).bin_share[2] < 60) return false;
  // Proportions are tested again because shearing and cropping may have changed the width.
  const int ratio = pct(W, H);
  return W >= 4 && ratio >= 35 && ratio <= 200;
}

bool has_plain_legs(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int right = highest(R.poly_a);
  if (right >= 1 && R.poly_a.y[right] >= 3 &&
      (pct(area(R.poly_a), H * W) > 5 || R.poly_a.x[valley(R.poly_a, right).last] < H >> 1))
    return false;
  // Below the top tenth, the right side may not stay half a width away within the upper half: in
  // 30 rows, row 3 is the last allowed.
  const int far = prof_last_ge(R.poly.y, 0, last_up_to(R.poly, H >> 1), W >> 1);
  if (far > 0 && pct(R.poly.x[far], H) > 10) return false;
  const int left = highest(L.poly_a);
  return left <= 0 || (pct(L.poly_a.y[left], W) <= 25 && pct(L.poly.y[left], W) <= 35);
}

/// The white between the legs; columns.
struct LegGap {
  int middle;
  int first;
  int end;
  int depth;

  // Both bounds are left out: 6 and 13 enclose 6 columns.
  int width() const { return end - first - 1; }
};
LegGap gap_of(const GlyphView& view) {
  const POLYLINE& depths = view.B.poly_a;
  const int deepest = highest(depths);
  const PolylineStretch around = valley(depths, deepest);
  // Without a dent `middle` is the last column, which later tests take as the sign that no gap was
  // found.
  return {depths.x[deepest == 0 ? depths.pieces : deepest], depths.x[around.first], depths.x[around.last],
          depths.y[deepest]};
}

bool is_open_below(const GlyphView& view, const GlyphView& source, const LegGap& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int high = H - (H >> 2);
  if (gap.depth >= H >> 1) {
    // The bound is a quarter of W + 2: 5 columns for W 18. In so narrow a gap, a right leg that
    // bends inwards and whose underside climbs towards the edge closes the letter.
    if (gap.width() <= ((W + 2) * 32) >> 7 && convex(source.R.poly_c) &&
        mean_slope(R.poly, last_up_to(R.poly, high), R.poly.pieces) >= 13) {
      const int foot = prof_argmin_back(B.poly.y, first_from(B.poly, W >> 1), B.poly.pieces);
      if (B.poly.x[foot] <= frac(W, 115) && mean_slope(B.poly, foot, B.poly.pieces) >= 20) return false;
    }
    const CROSSING_PROFILE inside = row_crossings_in_window(Gt, {gap.first, 0, gap.end - 1, high});
    if (inside.bin_share[2] + inside.bin_share[3] > 40) return false;
  } else {
    // A gap less than half as deep as the letter is accepted just where the underside is nearly
    // flat and the left side shows no bulge or filled notch.
    if (B.poly.vertices > 2 && prof_max(B.poly.y, last_up_to(B.poly, frac(W, 13)), B.poly.pieces) > 1) return false;
    if (convex(L.poly) || source.Gt.pass_flags.has(GlyphPass::left_notch_filled)) return false;
  }
  // Columns right of the gap, or a third of the width without one. The right side must still lie
  // within them near the foot: with H 30, row 25 is 86 percent and passes, row 24 does not.
  const int right_leg = gap.middle == W - 1 ? W / 3 : W - gap.middle - 1;
  return pct(prof_last_le(R.values, 0, H - 1, right_leg), H - 1) >= 86;
}

bool has_arch(const GlyphView& view, const GlyphView& source, const LegGap& gap, bool was_sheared) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = T.poly_a;
  if (count_peaks_above(depths, frac(H, 26)) > 1) return false;
  int dent = prof_argmax_back(depths.y, depths.pieces == 1 ? 0 : 1, depths.pieces - 1);
  // If the dent starts from a level more than half the height down, the white belongs to a low
  // part of the outline, and the deepest dent to its left is tried instead.
  if (T.poly.y[dent] - depths.y[dent] > H >> 1) dent = prof_argmax_back(depths.y, 1, dent - 1);
  if (dent > 0 && depths.y[dent] > 0) {
    const int column = depths.x[dent];
    const int rows = T.poly.y[dent];
    // Shearing moves the rows against each other, so deeper dents are allowed after it. The dent
    // must also lie where the stem meets the arch, not far to the right of the gap.
    if (depths.y[dent] > (was_sheared ? H >> 1 : frac(H, 38)) || column > frac(W, 77) ||
        column - gap.middle > frac(W, 13) || prof_min(depths.angle, 0, depths.pieces) < -80)
      return false;
    if (3 * rows > 2 * (W - column) && prof_max(source.G.row_crossings.values, 0, rows) < 3) return false;
  }
  if (convex(T.poly) && H < W) {
    const int level = source.H >> 1;
    const int first = prof_first_le(T.poly.y, 0, T.poly.pieces, level);
    if (mean_abs_slope(T.poly, first, prof_last_le(T.poly.y, 0, T.poly.pieces, level)) > 25) return false;
  }
  if (H <= W) return true;
  const POLYLINE& ink = G.ink_poly();
  // In tall letters, a jump of the ink between a quarter and half of the height shows an arch that
  // sets in below a long ascender, as in 'h'.
  const int step = prof_argmax(ink.angle, first_from(ink, H >> 2), last_up_to(ink, H >> 1));
  return step < 1 || ink.angle[step] < 46 || ink.dy[step] < frac(W, 26);
}

/// The underside of the arch is one bend between even legs, and lies above the gap below.
bool has_even_arch(ShapeContext& shape, const GlyphView& view, const LegGap& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SISITS_GLYPH& upper = shape.scratch_glyph3;
  glyph_crop(upper, Gt, {0, 0, W - 1, frac(H, 70)});
  // The crop is on its side, so its right profile is the underside of the upper part, with the
  // legs cut off level.
  side_profile_build(upper, GlyphSide::right);
  const POLYLINE& line = upper.right_profile.poly;
  const POLYLINE& depths = upper.right_profile.poly_a;
  const int deepest = highest(depths);
  const int first = prof_last_le(depths.y, 0, deepest, 2);
  const int last = prof_first_le(depths.y, deepest, depths.pieces, 2);
  int bend = 0;
  for (int k = first + 1; k < last; ++k) {
    // The largest sum of successive turns, starting afresh whenever the sum is negative: -30, 40,
    // -10, 25 gives -30, 40, 30, 55 and fails, though no single turn exceeds 50.
    bend = std::max(bend, 0) + depths.turn[k];
    if (bend > 50) return false;
  }
  const int left_end = prof_last_ge(line.y, 0, first - 1, 2) + 1;
  const int behind = prof_first_ge(line.y, last + 1, line.pieces, 2);
  // Without white beyond the leg, it reaches to the end of the line.
  const int right_end = behind < 0 ? line.pieces : behind - 1;
  if (right_end > last && left_end < first) {
    const int difference = std::abs((line.x[right_end] - line.x[last]) - (line.x[first] - line.x[left_end]));
    if (difference > 2 && pct(difference, W) > 21) return false;
  }
  if (gap.middle < W - 1 && gap.width() < W >> 2 && line.x[last] - line.x[first] > gap.width() &&
      pct(line.x[first] + line.x[last] - (gap.first + gap.end), W) > 25)
    return false;
  if (pct(gap.width(), W) >= 20) return true;
  glyph_row_crossings(upper);
  return upper.share(2) < 11 || upper.mean(2) <= 47;
}

/// 1 with serifs, 2 without, 4 with legs that run into the arch.
int form_of(const GlyphView& view, const GlyphView& source, bool was_sheared, int before) {
  const int H = view.H;
  if (runs_of_rows(source.G, H >> 1, source.H - (H >> 1)).bin_share[3] != 0) return 4;
  // The plateau test isn't made for a sheared letter, which keeps the variant it came with.
  if (was_sheared) return before;
  return profile_plateau_test(source.G, {frac(H, 70), frac(H, 90), frac(H, 90), H - 1, 2}) ? 1 : 2;
}

}  // namespace

int sisits_rule05(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  if (!has_runs_of_n(source) || !has_straight_sides(source) || !has_low_notches(source)) return kRejected;
  if (!has_shallow_dents(source) || !fills_its_box(source)) return kRejected;
  const std::optional<bool> leans = may_lean(source);
  // When may_lean answers none, the 0 here is a mere filler; the test of `leans` below still
  // rejects the glyph.
  const std::optional<int> slope = leans.value_or(false) ? set_upright(shape, source) : 0;
  if (!leans || !slope) return kRejected;

  // set_upright answers 0 for a standing letter and less than -2 after shearing, so the slope also
  // tells which glyph to view.
  const bool was_sheared = *slope != 0;
  const GlyphView view = was_sheared ? view_of(shape.scratch_glyph, shape.scratch_glyph2) : source;
  if (!has_two_legs(view) || !has_plain_legs(view)) return kRejected;
  const LegGap gap = gap_of(view);
  if (!is_open_below(view, source, gap) || !has_arch(view, source, gap, was_sheared) ||
      !has_even_arch(shape, view, gap))
    return kRejected;
  shape.rule_variant = form_of(view, source, was_sheared, shape.rule_variant);
  // Left legs that draw outwards going down have negative slopes, so a slope of -12 becomes a
  // slant of 12.
  shape.rule_slant = -*slope;
  return is_like_quotation_mark(source) ? any_of("n\"") : 'n';
}

}  // namespace tevk
