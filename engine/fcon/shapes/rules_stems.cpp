/*
 * Decides from outline profiles whether a shape can be a given letter and which face form it
 * shows. Each rule takes one view of the shape, with the ink of its rows and the edges seen from
 * its sides, and returns false as soon as the profiles contradict the letter. Otherwise it passes
 * a form to set_form or judge_form. Several rules can also accept a letter without setting a form,
 * so true doesn't mean that the face was told.
 */
#include "engine/fcon/shapes/character_rules.h"
#include "engine/fcon/shapes/face_measures.h"
#include "engine/sisits/letter_parts.h"

namespace tevk {
namespace {

/// Serifs at the upper ends of the legs widen the rows there.
bool has_wider_top(const GlyphView& view) {
  const int end = frac(view.H, 42);
  return profile_plateau_test(view.G, {end, frac(view.H, 70), 0, end, 2});
}

// A negative step, which stands for none, fails the lower bound of 0.
bool has_serif_near_top(const GlyphView& view) { return is_within(step_below_serif(view), 0, frac(view.H, 19)); }

/// The row-ink peak that is the crossbar of a 't'; -1 for none.
int find_crossbar(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  // Starts from the row with the most ink. When that lies in the lowest tenth it is the foot, so
  // the first listed peak with more than 96 percent of its ink takes over. If none has that much,
  // the foot stays chosen and fails the test of 10 to 50 percent of the height.
  int bar = highest(ink);
  if (ink.x[bar] >= frac(view.H, 90)) {
    const PolylinePeaks all = peaks(ink);
    for (int i = 0; i < all.count; ++i) {
      if (ink.y[all.at[i]] <= frac(ink.y[bar], 96)) continue;
      bar = all.at[i];
      break;
    }
  }
  return is_within(pct(ink.x[bar], view.H), 10, 50) ? bar : -1;
}

}  // namespace

bool fcon_rule_H(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& ink = view.G.ink_poly();
  const ProminentPeaks wide = polyline_prominent_peaks(ink, 4);
  int bars = 0;
  // Exactly one wide peak has to lie about 30 to 70 percent down; none or two there reject the
  // shape. It also makes sure that there is a first peak to read below.
  for (int i = 0; i < wide.count; ++i) bars += is_near(pct(ink.x[wide.at[i]], view.H - 1), 50, 20);
  if (bars != 1 || wide.count > 4) return false;

  const auto slope = [&](const POLYLINE& line) {
    const PolylineStretch stem = stem_edge(line, view.H, 21).stretch;
    return mean_slope(line, stem.first, stem.last);
  };
  // A lean enters the two edges with opposite signs, so the difference adds it up and equal slopes
  // cancel: 12 and -8 give 10, 6 and 6 give 0.
  shape.rule_slant = (slope(view.R.poly) - slope(view.L.poly)) / 2;
  const int upper = ink.x[valley(ink, wide.at[0]).last];
  const int lower = ink.x[valley(ink, wide.at[1]).first];
  judge_form(shape, view, wide.count == 3 && profile_plateau_test(view.G, {upper, lower, 0, upper, 2}),
             shape.rule_slant >= 5);
  return true;
}

bool fcon_rule_r(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  DentsOfR dents{.top = depth_of_bays(view.T)};
  if (find_arm_of_r(view, dents) == 0) return false;
  if (dents.top == 0) return true;
  const POLYLINE& ink = view.G.ink_poly();
  // About two thirds down, where the row's ink stands for the bare stem: a height of 40 gives row
  // 26.
  const int row = (86 * view.H - 22) >> 7;
  const int stem = view.G.ink(row);
  const int foot = prof_max(ink.y, first_from(ink, row), ink.pieces);
  // Both limits must hold. A stem of 10 needs a foot of at least 13; a stem of 20 with a foot of
  // 23 fails, as it has over 82 percent of it.
  if (foot > stem + 2 && pct(stem, foot) < 82) set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_t(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& ink = view.G.ink_poly();
  const POLYLINE& line = view.R.poly;
  const int bar = find_crossbar(view);
  if (bar < 0) return false;
  // Begins below the crossbar, then goes back over pieces with a negative angle, so that a slope
  // already under way is taken from its start.
  int stem = first_from(line, ink.x[peak_end(ink, bar, 1)]);
  while (stem > 0 && line.angle[stem - 1] < 0) --stem;
  if (stem < 0 || stem == line.pieces) return false;
  if (start_of_hook(line, stem) == 0) set_form(shape, FaceForm::sans_serif);
  return true;
}

bool fcon_rule_Uu(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  // These names bind by position and must follow the order of GlyphView's members.
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!left_leg_of_u(view) || !right_leg_of_u(view) || bays(B).count > 2) return false;
  const int notch = next_flat(L.poly, 1);
  const int row = L.poly.x[notch];
  if (is_within(row, frac(H, 38), frac(H, 70)) && L.poly.turn[notch] < -120) return false;
  // Without a wider top, a notch lower than 70 percent of the height sets no form, yet the letter
  // is accepted.
  if (has_wider_top(view)) {
    set_form(shape, FaceForm::serif);
  } else if (row <= frac(H, 70)) {
    const int step = L.poly.y[notch] - prof_min(L.poly.y, 0, notch);
    // A serif makes a high, shallow step: in a width of 40 it may be 12 deep at most.
    const bool is_serif =
        row < frac(H, 38) && step > 0 && pct(step, W) <= 30 && convex(R.poly) && depth_of_bays(B) <= frac(H, 13);
    set_form(shape, is_serif ? FaceForm::serif : FaceForm::sans_serif);
  }
  return true;
}

bool fcon_rule_Ww(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const TopNotches notches = find_notches_of_w(shape, view);
  if (notches == TopNotches::none) return false;
  if (notches == TopNotches::mended || has_serif_near_top(view)) set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_Yy(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& right = view.R.poly;
  const TopNotches notch = find_notch_of_y(shape, view);
  // On a fork, only a step near the top counts as a serif, since the arms make steps of their own
  // further down; on other shapes a step at any height does.
  const bool is_fork = notch != TopNotches::none && mean_slope(right, last_up_to(right, view.H / 2), right.pieces) > 0;
  const bool has_serifs =
      is_fork ? notch == TopNotches::mended || has_serif_near_top(view) : step_below_serif(view) >= 0;
  if (has_serifs) set_form(shape, FaceForm::serif);
  return true;
}

bool fcon_rule_sharp_s(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const POLYLINE& line = view.R.poly;
  shape.rule_slant = -stem_edge(view.L.poly, view.H).angle;
  const int fall = prof_first_le(line.angle, 0, line.pieces - 1, -1);
  // -1 is carried on when the right edge never falls, and keeps the next line from reading an
  // angle.
  const int steepest = fall < 0 ? -1 : prof_argmax(line.angle, fall + 1, line.pieces - 1);
  const bool ends_in_hook = steepest >= 0 && line.angle[steepest] > 70 && pct(line.x[steepest], view.H) > 85;
  const bool has_serifs = has_wider_foot(view, frac(view.H, 77), frac(view.H, 90), 2);
  // The hook is asked first, so a shape with both hook and wide foot becomes italic.
  set_form(shape, ends_in_hook ? FaceForm::italic : has_serifs ? FaceForm::serif : FaceForm::sans_serif);
  return true;
}

bool fcon_rule_legs(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const bool has_serifs = has_wider_foot(view, frac(view.H, 77), frac(view.H, 90), 3);
  set_form(shape, has_serifs ? FaceForm::serif : FaceForm::sans_serif);
  return true;
}

}  // namespace tevk
