/*
 * Decides whether a glyph can be an 'f': a hook at the top, a cross bar in the upper part and a
 * single stem down to a narrow foot. judge_right does the central work and fills a RightOfF with
 * the hollows and the row of the bar, which the tests of the left side and the stem then measure
 * against. It also sets shape.rule_variant, and tell_form reads that at the end to choose between
 * the remaining forms. Functions that answer an optional use an empty one for rejection, so 0 can
 * still mean that there is no bay.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

bool has_runs_of_f(const GlyphView& view) {
  const int upper = frac(view.H, 42);
  const int lower = frac(view.H, 102);
  for (int row = 0; row < view.H; ++row) {
    const int runs = view.G.runs(row);
    // An empty row rejects the glyph at once, so the later tests can count on ink from top to
    // bottom.
    if (runs < 1 || runs > (row >= upper && row < lower ? 1 : 2)) return false;
  }
  return true;
}

/// The top falls off to the hook on the right.
bool has_hook(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int first = prof_first_le(T.poly.y, 0, T.poly.pieces, (H + 1) / 2);
  // Past the vertex where the top outline first reaches the upper half, no bay deeper than 1 may
  // follow, and on the whole the outline has to rise to the right.
  return pct(G.ink(1), W) <= 80 && prof_max(T.poly_a.y, first, T.poly_a.pieces) <= 1 &&
         pct(T.poly.x[lowest(T.poly)], W) >= 25 && mean_slope(T.poly, first, T.poly.pieces) <= -1 &&
         mean_abs_slope(T.poly, first, T.poly.pieces) >= 8;
}

/// A narrow foot; answers its last bay, 0 for none.
std::optional<int> find_foot_bay(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks gaps = bays(B);
  if (pct(depth_of_bays(B), H) >= 26 || gaps.count >= 4 || (gaps.count == 2 && B.poly_a.y[gaps.at[0]] > 1)) return {};
  const PolylineStretch foot = within(B.poly, frac(H, 38));
  // The sum compares twice the middle of the foot with the width. With width 20, a foot from
  // column 6 to 16 gives 2, or 10 percent, and passes; one from 10 to 16 gives 6, or 30 percent,
  // and lies too far right.
  if (pct(B.poly.x[foot.first] + B.poly.x[foot.last] - W, W) > 20 || pct(foot.length, H) >= 74) return {};
  return gaps.count == 0 ? 0 : gaps.at[gaps.count - 1];
}

/// A hollow on the right: between hook and bar, or between bar and foot.
struct Hollow {
  int vertex = 0;
  int row = 0;
  int first = 0;  // vertices
  int last = 0;
  int end = 0;    // row
  int depth = 0;  // of the bay there
};
Hollow hollow_at(const SIDE_PROFILE& side, int vertex) {
  const PolylineStretch around = valley(side.poly, vertex);
  // The values are matched to the fields of Hollow by position, so the order here and there has to
  // stay the same.
  return {vertex, side.poly.x[vertex], around.first, around.last, side.poly.x[around.last], side.poly_a.y[vertex]};
}

/// The right side and the cross bar.
struct RightOfF {
  Hollow upper;
  std::optional<Hollow> lower;
  int bar = 0;  // row
};

bool judge_lower_hollow(const GlyphView& view, const Hollow& upper, const Hollow& lower) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  if (pct(lower.depth, H - 1) > 40 || line.y[upper.first] - line.y[upper.last] > frac(W, 19)) return false;
  // Tells how much further right the foot reaches than the bar. With width 21, a bar 8 from the
  // right edge and a foot 3 from it give 5, or 25 percent, which is too much.
  const int overhang = prof_min(line.y, upper.vertex, lower.vertex) - prof_min(line.y, lower.vertex, line.pieces);
  if (pct(overhang, W - 1) > 20) return false;
  if (lower.depth <= 1) return true;
  const int length = pct(lower.end - line.x[lower.first], H - 1);
  if (length >= 49) return true;
  return length >= 39 && mean_slope(line, lower.first, lower.last) <= 12 &&
         (line.angle[lower.vertex] >= -60 || line.angle[lower.vertex - 1] <= 15);
}

/// Finds the bar where the ink widens below the hook.
bool find_bar_by_ink(const GlyphView& view, RightOfF& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int steepest = prof_argmax(R.poly.angle, 0, first_from(R.poly, H / 2));
  if (R.poly.angle[steepest] < 40 || !convex(R.poly, 0, steepest + 1)) return false;
  // Only these three fields of upper are replaced. Its last, end and depth stay as they were,
  // which is 0 if the side has no hollow.
  right.upper.vertex = steepest + 1;
  right.upper.first = steepest;
  right.upper.row = R.poly.x[steepest + 1];

  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  int found = 0;
  right.bar = right.upper.row;
  for (int i = wide.count - 1; i >= 0 && ink.x[wide.at[i]] > right.upper.row; --i) {
    const int fall = prof_first_le(ink.angle, wide.at[i], ink.vertices - 2, -20);
    // Counts a peak of the ink only if the fall after it ends above 66 percent of the height. At
    // height 40, row 25 counts and row 27 does not. A second such peak rejects the glyph, as the
    // bar would be ambiguous.
    if (fall < 0 || pct(ink.x[fall + 1], H) >= 66) continue;
    if (++found > 1) return false;
    right.bar = ink.x[wide.at[i]];
  }
  return found != 0 || row_crossings_in_window(Gt, {0, 0, W - 1, right.upper.row}).bin_share[2] >= 15;
}

/// The bar seen in the right side has to be one of the ink as well.
bool has_bar_in_ink(const GlyphView& view, const Hollow& upper) {
  const POLYLINE& ink = view.G.ink_poly();
  const int rise = prof_first_ge(ink.angle, last_up_to(ink, upper.row), ink.vertices - 2, 20);
  // A rise in the very first piece counts as none, just like a search without result. The bar
  // needs a rise below the hollow and then a fall.
  const int fall = rise < 1 ? -1 : prof_first_le(ink.angle, rise, ink.vertices - 2, -20);
  return fall >= 0 && pct(ink.x[fall], view.H) <= 65;
}

/// A long neck without a bar is that of another letter.
bool has_thin_neck(const GlyphView& view, const Hollow& upper) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int neck = prof_argmin(ink.y, 1, ink.pieces);
  // The neck is compared with the row halfway between it and the bottom, which stands for the
  // normal thickness of the stem.
  const int below = G.ink((ink.x[neck] + H) / 2);
  const bool is_thin = below >= 3 && ink.y[neck] < 4 && pct(ink.y[neck], below) < 60 &&
                       std::abs(upper.row - ink.x[neck]) < 3 && G.share(1) == 100 && ink.turn[neck] >= 76;
  return is_thin && L.poly.angle[0] < -30 && pct(L.poly_c.dx[0], H) >= 16 && ink.angle[neck] >= 50 &&
         pct(ink.y[neck + 1], H) < 32;
}

bool judge_right(ShapeContext& shape, const GlyphView& view, RightOfF& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const PolylinePeaks all = bays(R);
  if (all.count > 2) return false;
  if (all.count > 0) {
    right.upper = hollow_at(R, all.at[0]);
    right.bar = right.upper.end;
  }
  if (all.count == 2) {
    right.lower = hollow_at(R, all.at[1]);
    if (!judge_lower_hollow(view, right.upper, *right.lower)) return false;
    // A nonzero variant makes tell_form skip its own choice of form.
    if (right.lower->depth > 1) shape.rule_variant = 1;
  }
  bool is_low = false;  // the only hollow is the one below the bar
  if (all.count > 0 && pct(right.bar, H) < 56) {
    // The lower lip reaches out nearly as far as the upper one or further, so it must be the bar,
    // and the outline has to step back again below it.
    if (line.y[right.upper.last] - line.y[right.upper.first] < frac(W, 19)) {
      const int step = prof_first_ge(line.angle, right.upper.last, line.vertices - 2, 20);
      if (step < 0 || pct(line.x[step], H) > 65) return false;
    }
  } else if (all.count > 0) {
    if (pct(line.y[right.upper.first] - line.y[right.upper.last], W) > 15) return false;
    shape.rule_variant = 1;
    // Copied before find_bar_by_ink overwrites parts of upper with the place it finds under the
    // hook.
    right.lower = right.upper;
    is_low = true;
  }
  const POLYLINE& ink = G.ink_poly();
  if (ink.angle[0] < -50 && ink.turn[1] >= 101 && pct(ink.dy[1], W) > 40) return false;
  if (all.count > 0 && has_thin_neck(view, right.upper)) return false;
  // The || binds before the ?:, so without a hollow, or with just the low one, the bar is searched
  // in the ink; otherwise the bar already found is confirmed there.
  if (all.count == 0 || is_low ? !find_bar_by_ink(view, right) : !has_bar_in_ink(view, right.upper)) return false;
  return pct(line.x[right.upper.first], H) <= 30 && pct(right.bar, H) <= 55 &&
         (!right.lower || pct(right.lower->end, H) >= 80) && prof_max(line.angle, 0, right.upper.vertex) >= 20;
}

/// The left side may have one bay, above the bar. Answers the vertex where it begins, 0 for none.
std::optional<int> judge_left(const GlyphView& view, const RightOfF& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (line.angle[0] > 0) return {};
  if (pct(Gt.ink(1), H) > 80) {
    const int near = prof_first_le(line.y, 0, line.pieces, 1);
    if ((near > 0 && mean_slope(line, 0, near) > -24) || (line.turn[1] > 70 && pct(line.x[1], H) < 15)) return {};
  }
  const PolylinePeaks all = bays(L);
  int found = 0;
  int start = 0;
  for (int i = 0; i < all.count; ++i) {
    const int k = all.at[i];
    if (L.poly_a.y[k] <= 1) continue;
    const PolylineStretch lips = valley(line, k);
    // Left and right hollow together may not use up the width: at width 20, distances of 9 and 11
    // leave no column for the stem. The increment comes last, so it is reached only by a bay that
    // passed the other tests.
    if (pct(L.poly_a.y[k], W) > 45 || line.y[k] + R.poly.y[right.upper.vertex] >= W ||
        pct(right.bar - line.x[lips.first], H) > 10 || pct(line.x[lips.first], H) < 20 ||
        mean_slope(line, lips.first, lips.last) > 10 || ++found > 1)
      return {};
    start = lips.first;
  }
  return start;
}

/// The least angle of the left side near the foot.
int foot_angle(const GlyphView& view) {
  const POLYLINE& line = view.L.poly;
  return prof_min(line.angle, last_up_to(line, frac(view.H, 102)), line.pieces);
}

bool has_straight_stem(const GlyphView& view, const RightOfF& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (right.lower) {
    const int depth = pct(right.lower->depth, W);
    // A deep lower hollow is accepted only over a slanting foot: at 40 percent an angle of -10
    // will do, at 55 percent it has to be -30 or less.
    if (depth > 30 && foot_angle(view) > (depth < 51 ? -5 : -30)) return false;
  }
  const int low = last_up_to(L.poly, frac(H, 83));
  if (mean_slope(L.poly, low, L.poly.pieces) > 10) return false;
  if (2 * W < H) return true;
  if (L.poly_c.vertices == 2 && pct(right.upper.depth, W) > 20) return false;
  return pct(right.bar - L.poly.x[low], H) <= 10 || (pct(L.poly.x[low], H) >= 10 && mean_slope(L.poly, 0, low) <= -20);
}

/// Without a bay below, the stem must not thin out to the left.
bool tapers(const GlyphView& view, const RightOfF& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int last = last_up_to(ink, frac(H, 90));
  int first = first_from(ink, right.upper.row);
  while (first > 0 && ink.y[first - 1] < ink.y[first]) --first;
  const int widest = prof_argmax(ink.y, first, last);
  if (pct(ink.x[first], H) < 11 || widest <= first || widest >= last) return false;
  const int upper = ink.x[widest];
  const int lower = ink.x[last];
  if (vector_angle(upper, L.values[upper], lower, L.values[lower]) <= 5) return false;
  const int from_right = R.values[lower] - R.values[upper];
  // True if the left edge retreats more than half as much again as the right one follows. 9
  // against 4 leaves 5, more than 2, and tapers; 9 against 7 leaves 2, not more than 3.
  return L.values[lower] - L.values[upper] - from_right > from_right / 2;
}

int slant_of(const GlyphView& view, int left_bay) {
  const POLYLINE& line = view.L.poly;
  if (left_bay == 0) return -line.angle[prof_argmax(line.dx, first_from(line, frac(view.H, 13)), line.pieces)];
  const int longest = prof_argmax(line.dx, left_bay, line.pieces);
  int first = longest;
  int last = longest + 1;
  // The longest piece is joined with one nearly straight neighbour, the one before it first, so
  // that a small kink does not shorten the measured stem.
  if (longest > 0 && std::abs(line.turn[longest]) < 15) {
    --first;
  } else if (last < line.pieces && std::abs(line.turn[last]) < 15) {
    ++last;
  }
  // A stretch below 21 percent of the height is too short to tell a slant, so it counts as 0.
  return pct(line.x[last] - line.x[first], view.H) >= 21 ? -angle(line, first, last) : 0;
}

void tell_form(ShapeContext& shape, const GlyphView& view, int bar, int slant) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const bool is_italic = shape.rule_variant == 0 && foot_angle(view) < -27 &&
                         pct(B.poly.x[prof_argmin_back(B.poly.y, 0, B.poly.pieces)], W) < 40 &&
                         R.poly.angle[R.poly.pieces - 1] > 0;
  if (is_italic) {
    shape.rule_variant = 4;
    if (slant >= 6) shape.rule_slant = slant;
    return;
  }
  shape.rule_slant = slant;
  if (shape.rule_variant != 0) return;
  const int stem = H - frac(H - bar, 96);
  // Keeps the second row range behind the first even when the bar lies low.
  const int foot = frac(H, 96) > stem ? frac(H, 96) : stem + 2;
  shape.rule_variant = profile_plateau_test(G, {stem, foot, foot, H - 1, 1}) ? 1 : 2;
}

}  // namespace

int sisits_rule16(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!has_runs_of_f(view) || !has_hook(view)) return kRejected;
  const std::optional<int> foot_bay = find_foot_bay(view);
  RightOfF right;
  // foot_bay is tested first and judge_right fills right, so the two uses below may rely on both.
  if (!foot_bay || !judge_right(shape, view, right)) return kRejected;
  const std::optional<int> left_bay = judge_left(view, right);
  if (!left_bay || !has_straight_stem(view, right)) return kRejected;
  if (*foot_bay == 0 && view.G.share(2) == 0 && tapers(view, right)) return kRejected;
  tell_form(shape, view, right.bar, slant_of(view, *left_bay));
  return 'f';
}

}  // namespace tevk
