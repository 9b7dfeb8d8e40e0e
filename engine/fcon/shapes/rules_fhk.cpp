/*
 * Judges the three letters by the stem's left edge, the white on the right side and the feet. 'h'
 * and 'k' need both a stem and a shoulder, the place where the white beside the ascender ends; 'f'
 * needs a bar instead. The tests for the form run in a fixed order and the first that holds
 * decides, so later ones may count on what earlier ones ruled out. A leaning 'k' is set upright
 * before its feet are looked at.
 */
#include "engine/fcon/shapes/character_rules.h"
#include "engine/fcon/shapes/face_measures.h"
#include "engine/sisits/letter_parts.h"
#include "engine/sisits/side_profile.h"

namespace tevk {
namespace {

/// The left edge of an ascender, or else its coarse form.
std::optional<StemEdge> find_stem(const GlyphView& view) {
  // The fine outline goes first; the coarse one is asked when no straight run there reaches 40
  // percent of the height.
  for (const POLYLINE* line : {&view.L.poly, &view.L.poly_c})
    if (const StemEdge edge = stem_edge(*line, view.H); edge.length >= 40) return edge;
  return {};
}

/// Where the white beside the ascender ends on the right, when it does so between two rows; 0 for nowhere.
int find_shoulder(const POLYLINE& line, int first_row, int last_row) {
  // The answer is a vertex of the line, not a row: callers look its row up in `x`. A recess that
  // ends at vertex 0 reads as nowhere too.
  const std::optional<Recess> recess = find_recess(line);
  return recess && is_within(line.x[recess->last], first_row, last_row) ? recess->last : 0;
}

// f

/// The row of the bar of an 'f' without a hollow below its arm; 0 when there is none, or two.
int find_bar_of_f(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  // The row where the right side recedes most steeply, taken as the end of the arm; the bar must
  // lie below it.
  const int from = R.poly.x[prof_argmax(R.poly.angle, 0, R.poly.pieces - 1)];
  const PolylinePeaks all = peaks(ink);
  int row = 0;
  for (int i = 0; i < all.count; ++i) {
    const int k = all.at[i];
    // A bar is a peak of ink above 66 percent of the height, with the ink falling off sharply
    // after it.
    if (ink.x[k] <= from || pct(ink.x[k], H) >= 66 || ink.angle[k] >= -20) continue;
    if (row != 0) return 0;
    row = ink.x[k];
  }
  if (row != 0) return row;
  const int half = H / 2;
  const CROSSING_PROFILE upper = runs_of_rows(G, 0, half);
  // Without a peak, rows of two strokes in the upper half show the bar. Their mean place is in
  // percent of that half: at height 40, a mean of 60 is row 60 * 20 / 100 = 12.
  return upper.bin_share[2] >= 15 ? upper.bin_mean[2] * half / 100 : 0;
}

/// The stem runs out to the left below the line.
bool descends(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return prof_first_le(L.poly.angle, last_up_to(L.poly, 4 * H / 5), L.poly.pieces - 1, -28) >= 0 &&
         pct(B.poly.x[lowest(B.poly)], W) <= 40 && R.poly.angle[R.poly.pieces - 1] > 0;
}

// h

bool is_italic_h(const GlyphView& view, int shoulder, int stem_angle) {
  const POLYLINE& right = view.R.poly;
  const POLYLINE& bottom = view.B.poly;
  if (shoulder > 1) {
    if (right.turn[shoulder] < -120) return true;
    const int bend = prof_first_le(right.turn, 1, shoulder - 1, -51);
    // The stem's angle is negative for a lean to the right, so adding it takes the lean off: 45 on
    // the right and -10 at the stem leave 35, enough for an italic arch.
    if (bend > 0 && right.angle[bend - 1] + stem_angle > 30) return true;
  }
  const int foot = prof_last_le(bottom.y, 0, bottom.pieces, 1);
  // Past its last low point the bottom rises at 31 to 49 degrees over 3 columns or more: the
  // out-stroke of an italic.
  return foot >= 0 && bottom.dx[foot] >= 3 && is_within(bottom.angle[foot], 31, 49);
}

FaceForm form_of_h(const GlyphView& view, int shoulder, int slant) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch gap = profile_find_bump(B.poly_a, {.level = 40, .min_length = 1, .max_length = W});
  // The white between the legs must reach up a good part of the way to the shoulder, at both its
  // ends, or no form is told.
  const int least = frac(H - R.poly.x[shoulder], 42);
  if (gap.length == 0 || B.poly_a.y[gap.first] <= least || B.poly_a.y[gap.last] <= least) return FaceForm::none;
  if (G.share(3) >= 16) return FaceForm::italic;
  const int notch = prof_argmin(R.poly.turn, shoulder + 1, R.poly.pieces - 1);
  if (notch >= 0 && R.poly.turn[notch] < -25 && R.poly.x[notch] > (H + shoulder) / 2) return FaceForm::serif;
  if (has_wider_foot(view, frac(H, 77), frac(H, 96), 2)) return FaceForm::serif;
  // A leaning stem can't fill one column, so from 5 degrees on the missing serifs alone are
  // enough.
  return has_plain_stem(view) || slant >= 5 ? FaceForm::sans_serif : FaceForm::none;
}

// k

GlyphView set_upright(ShapeContext& shape, const GlyphView& view, int slant) {
  SISITS_GLYPH& upright = shape.scratch_glyph;
  glyph_shear_64(upright, view.G, slant);
  if (upright.is_empty()) return view;
  glyph_transpose(shape.scratch_glyph2, upright);
  glyph_features_build(upright);
  glyph_features_build(shape.scratch_glyph2);
  return view_of(upright, shape.scratch_glyph2);
}

}  // namespace

bool fcon_rule_f(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks hollows = bays(R);
  int deep = 0;
  for (int i = 0; i < hollows.count; ++i) deep += R.poly_a.y[hollows.at[i]] >= 2;
  int bar = 0;
  // The first hollow lies under the arm, and the bar is where it ends. Without hollows there is no
  // index to read.
  if (hollows.count != 0) bar = R.poly.x[valley(R.poly_a, hollows.at[0]).last];
  // A second deep hollow, or a first one that reaches down to 56 percent of the height, comes from
  // a serif at the foot.
  if (deep > 1 || pct(bar, H) >= 56) {
    set_form(shape, FaceForm::serif);
    return true;
  }
  if (hollows.count == 0 || hollows.count == 3) bar = find_bar_of_f(view);
  if (bar == 0) return false;

  const int slant = -stem_edge(L.poly, H).angle;
  if (descends(view)) {
    set_form(shape, FaceForm::italic);
    // A smaller slant isn't stored, and the field stays as the caller set it.
    if (slant >= 6) shape.rule_slant = slant;
    return true;
  }
  // A quarter of the way down from the bar: at height 40 and bar 16, row 40 - 18 = 22. This keeps
  // the bar out of the comparison with the foot.
  const int start = H - 3 * (H - bar) / 4;
  const int low = frac(H, 96);
  if (start < low ? has_wider_foot(view, start, low, 1)
                  : profile_plateau_test(G, {start, start + 2, start + 2, H - 1, 1})) {
    set_form(shape, FaceForm::serif);
  } else {
    set_form(shape, FaceForm::sans_serif);
    shape.rule_slant = slant;
  }
  return true;
}

bool fcon_rule_h(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const int shoulder = find_shoulder(view.R.poly, frac(view.H, 26), frac(view.H, 79));
  const std::optional<StemEdge> stem = find_stem(view);
  if (shoulder == 0 || !stem) return false;
  // Set before the form, since form_of_h is given this slant.
  shape.rule_slant = -stem->angle;
  set_form(shape,
           is_italic_h(view, shoulder, stem->angle) ? FaceForm::italic : form_of_h(view, shoulder, shape.rule_slant));
  return true;
}

bool fcon_rule_k(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  // In 64ths: a 'k' 30 high and 20 wide has 96. One much wider than high is turned down, and
  // sooner when it has a loop.
  const int ratio = 64 * source.H / source.W;
  const bool has_loop = source.L.poly.angle[0] < -30 && source.L.poly.dx[0] > frac(source.H, 15);
  if (ratio < 50 || (has_loop && ratio < 85)) return false;
  // Without a shoulder this reads the row of vertex 0, and a row of 0 is turned down below.
  const int arm_row = source.R.poly.x[find_shoulder(source.R.poly, source.H / 5, frac(source.H, 83))];
  const std::optional<StemEdge> stem = find_stem(source);
  if (arm_row == 0 || !stem) return false;
  shape.rule_slant = -stem->angle;

  const bool leans = shape.rule_slant > 5;
  // The shear moves dots along their rows, so `arm_row` holds for the upright glyph too.
  const GlyphView view = leans ? set_upright(shape, source, shape.rule_slant) : source;
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks hollows = bays(R);
  int i = 0;
  while (i < hollows.count && (R.poly.x[hollows.at[i]] <= arm_row || R.poly_a.y[hollows.at[i]] <= 1)) ++i;
  // Without a hollow more than 1 deep below the arm, the leg doesn't stand apart.
  if (i == hollows.count) return false;
  const int row = R.poly.x[hollows.at[i]];
  if (has_loop || runs_of_rows(G, row, H - row).bin_share[3] > 17) {
    set_form(shape, FaceForm::italic);
    return true;
  }
  // No open gap at the bottom: the serifs of stem and leg meet.
  if (profile_find_bump(B.poly_a, {.level = 20, .min_length = 1, .max_length = W}).length == 0) {
    set_form(shape, FaceForm::serif);
    return true;
  }
  // The slant is known, but the feet of a sheared glyph aren't used to tell the form.
  if (leans) return true;
  // Just below the top of the gap between the feet: at height 40 and depth 25, row 40 - 24 = 16.
  const int foot = H - frac(B.poly.y[last_deepest_bay(B)], 96);
  judge_form(shape, view, profile_plateau_test(G, {foot, foot + 1, foot, H - 1, 2}));
  return true;
}

}  // namespace tevk
