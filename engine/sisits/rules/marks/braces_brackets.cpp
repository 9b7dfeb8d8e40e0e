/*
 * Recognises braces and square brackets by the outlines of their sides. A brace needs a tip on one
 * side and a hollow between two arms on the other; a bracket needs a straight stem, two bars and a
 * single bay on the open side. The rules give up with kRejected at the first failed test. Opening
 * and closing signs share the helpers by passing opposite side profiles, so a changed limit in a
 * helper affects both. Profiles are measured inward from their own edge, which gives parallel
 * edges slopes of opposite sign.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// { }

bool has_brace_rows(const GlyphView& view) {
  const SISITS_GLYPH& G = view.G;
  return G.share(0) == 0 && G.share(1) == 100 && is_near(G.mean(1), 50, 4);
}

/// The side with the tip: two hollows, with the tip from `first` to `last` between them.
bool has_tip(const POLYLINE& line, int height, int first, int last) {
  // A negative angle runs towards the edge and a positive one away from it, so the tip is entered
  // by a fall and left by a rise. With first < last - 1 there are at least two pieces between the
  // vertices, enough for both flanks. For a height of 20, `first` may lie no lower than row 15 and
  // `last` no higher than row 5.
  return line.x[first] <= 3 * height >> 2 && line.x[last] >= height >> 2 && first < last - 1 &&
         line.angle[first] <= -10 && line.angle[last - 1] >= 10 && convex(line, first, last);
}

/// The other side: both arms reach out, and the hollow between them begins and ends at these vertices.
struct Hollow {
  int first;
  int last;
  int upper_arm;  // lengths
  int lower_arm;
};
std::optional<Hollow> find_hollow(const POLYLINE& line, int height) {
  const int upper = prof_argmin(line.y, 0, first_from(line, height >> 2));
  const int lower = prof_argmin_back(line.y, last_up_to(line, 3 * height >> 2), line.pieces);
  const int first = next_flat(line, 1);
  // A search without a hit gives a negative index. It is clamped to vertex 0, which lies too high
  // for the row test on `last` below, so such a side is rejected without a read before the array.
  const int last = std::max(0, prof_last_le(line.turn, 1, line.pieces - 1, 0));
  if (line.x[upper] > frac(height, 26) || line.x[lower] < frac(height, 102) || line.x[first] > height >> 2 ||
      line.x[last] < 3 * height >> 2)
    return {};
  const Hollow hollow{first, last, line.y[first] - line.y[upper], line.y[last] - line.y[lower]};
  const int both = hollow.upper_arm + hollow.lower_arm;
  // The arms may differ by about a fifth of their sum: 6 and 4 pass with a difference of 2, 7 and
  // 3 don't. Two arms of length 0 pass as well; the rule for '}' excludes them itself.
  if (std::abs(hollow.upper_arm - hollow.lower_arm) > frac(both, 26)) return {};
  return hollow;
}

/// Behind the tip the hollow may bend outwards, but not inwards.
bool has_tip_behind(const POLYLINE& line, const Hollow& hollow) {
  // Order matters here: a steep fall with a steep rise somewhere after it is rejected, while a
  // rise followed by a fall passes, as does a hollow with just one of them.
  const int fall = prof_first_le(line.angle, hollow.first, hollow.last - 2, -46);
  return fall < 0 || prof_first_ge(line.angle, fall, hollow.last - 2, 46) < 0;
}

// [ ]

bool has_bracket_runs(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(0) == 0 && G.share(2) == 0 && G.share(3) == 0 && G.share(4) == 0 && Gt.share(0) == 0 &&
         Gt.share(3) == 0 && Gt.share(4) == 0 && Gt.share(1) >= 20;
}

struct Stem {
  int left_length;  // in percent
  int right_length;
  int left_slope;
  int right_slope;
};
// Lengths are taken against H - 1, the distance between the first and the last row, so that an
// unbroken side can reach 100 percent.
Stem stem_of(const GlyphView& view) {
  const PolylineStretch left = profile_jump_scan(view.L.poly, kOwnSlope, 18, true);
  const PolylineStretch right = profile_jump_scan(view.R.poly, kOwnSlope, 18, true);
  return {pct(left.length, view.H - 1), pct(right.length, view.H - 1), mean_slope(view.L.poly, left.first, left.last),
          mean_slope(view.R.poly, right.first, right.last)};
}

/// Where the open side turns into the hollow and out of it.
struct InnerCorners {
  int upper_row;
  int upper_slope;
  int lower_row;
  int lower_slope;
};
// The corners are the steepest rise and the steepest fall of the open side. Both rows are those of
// the vertex where the steep piece starts, not where it ends.
InnerCorners inner_corners_of(const POLYLINE& line) {
  const int upper = prof_argmax(line.angle, 0, line.pieces - 2);
  const int lower = prof_argmin(line.angle, 1, line.pieces);
  return {line.x[upper], line.angle[upper], line.x[lower], line.angle[lower]};
}

/// Ink is thick in both bars and in the stem's column, and thin between the bars.
bool has_bars(const GlyphView& view, int least_stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int middle = (H + 1) / 2;
  const int top = prof_argmax_back(ink.y, 0, last_up_to(ink, middle));
  const int bottom = prof_argmax(ink.y, first_from(ink, middle), ink.pieces);
  const int width = ink.y[top];
  if (ink.x[top] > frac(H, 13) || ink.x[bottom] < frac(H, 106) || width < frac(W, 51) ||
      std::abs(ink.y[bottom] - width) > 2 || prof_max(Gt.ink_poly().y, 0, Gt.ink_poly().pieces) < frac(H, least_stem))
    return false;
  // The bars' own flanks are left out by starting behind the upper one and stopping before the
  // lower one. With bars 9 wide, a row between them may hold up to (9 >> 1) + 1 = 5.
  const int from = valley(ink, top).last;
  const int thickest = std::max(ink.y[from], prof_max(ink.y, from, valley(ink, bottom).first));
  return thickest <= (width >> 1) + 1;
}

/// Bays that are more than dents.
PolylinePeaks clear_bays(const SIDE_PROFILE& side, int length) {
  // The limit is a 32nd of the length, rounded, but at least 1: it stays 1 up to a length of 47
  // and becomes 2 at 48. A bay has to be deeper than that, so a depth of 1 is always dropped.
  const int most = length < 16 ? 1 : (length + 16) / 32;
  const PolylinePeaks all = bays(side);
  PolylinePeaks found;
  for (int i = 0; i < all.count; ++i)
    if (side.poly_a.y[all.at[i]] > most) found.at.set(found.count++, all.at[i]);
  return found;
}

/// The bay of the open side when no other side has one.
std::optional<int> only_bay(const GlyphView& view, const SIDE_PROFILE& open, const SIDE_PROFILE& closed) {
  const PolylinePeaks found = clear_bays(open, view.W);
  if (found.count != 1 || clear_bays(closed, view.W).count != 0 || clear_bays(view.T, view.H).count != 0 ||
      clear_bays(view.B, view.H).count != 0)
    return {};
  return found.at[0];
}

/// A ']' with short bars may as well be an 'l' or a '1'.
int tell_short_bars(const GlyphView& view, int depth, int longest_column) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  constexpr int kStrokeOrBracket = any_of("l1]");
  if (pct(longest_column, H) < 90 || depth > 4) return ']';
  const int full = frac(H, 102);
  int full_columns = 0;
  for (int col = 0; col < W; ++col) full_columns += Gt.ink(col) >= full;
  // The depth is 2 to 4 here, since clear_bays drops smaller bays and larger ones have returned
  // above. The bay must be at least half as deep as the stem is thick: a depth of 2 goes on with
  // four full columns but fails with five.
  if (2 * depth < full_columns) return kRejected;
  if (Gt.ink(W - 1) > (H + 2) >> 2) return ']';
  const int short_column = prof_last_le(T.values, 0, W - 1, full - 1);
  if (short_column < W - 2) return kRejected;
  if (short_column == W - 2 || Gt.ink(W - 2) <= frac(H, 115)) return kStrokeOrBracket;
  return B.values[W - 1] > H >> 1 ? ']' : kStrokeOrBracket;
}

}  // namespace

int sisits_rule68(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int first = first_from(line, H >> 2);
  const int last = last_up_to(line, 3 * H >> 2);
  if (!has_brace_rows(view) || !has_tip(line, H, first, last) ||
      pct(line.x[prof_argmin_back(line.y, first, last)], H) < 39 || !convex(line, 0, first) ||
      !convex(line, last, line.pieces) || pct(prof_max(L.poly_a.y, 0, first), W) > 20)
    return kRejected;
  const std::optional<Hollow> hollow = find_hollow(R.poly, H);
  return hollow && has_tip_behind(R.poly, *hollow) ? '{' : kRejected;
}

int sisits_rule69(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int upper = first_from(line, H >> 2);
  const int lower = last_up_to(line, 3 * H >> 2);
  // A flat piece at the quarter line would fail the demand for a fall of at least 10 in has_tip,
  // so one such piece is stepped over, and likewise at the lower end. The index checks keep the
  // neighbour inside the line. The outer arcs are still tested up to `upper` and from `lower`,
  // flat pieces included.
  const int first = upper != line.pieces && line.y[upper + 1] == line.y[upper] ? upper + 1 : upper;
  const int last = lower != 0 && line.y[lower - 1] == line.y[lower] ? lower - 1 : lower;
  if (!has_brace_rows(view) || !has_tip(line, H, first, last) || line.turn[first] > 0 || line.turn[last] > 0 ||
      !convex(line, 0, upper) || !convex(line, lower, line.pieces))
    return kRejected;
  const std::optional<Hollow> hollow = find_hollow(L.poly, H);
  return hollow && hollow->upper_arm != 0 && hollow->lower_arm != 0 && has_tip_behind(L.poly, *hollow) ? '}'
                                                                                                       : kRejected;
}

int sisits_rule70(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_bracket_runs(view) || !convex(L.poly)) return kRejected;
  const Stem stem = stem_of(view);
  const int slope = stem.left_slope;
  // For parallel edges the two slopes cancel out: -8 and 12 leave 4 and pass, -8 and -8 leave -16
  // and fail.
  if (stem.left_length < 75 || stem.right_length < 55 || std::abs(slope + stem.right_slope) > 10 ||
      !is_within(slope, -25, 5))
    return kRejected;
  const InnerCorners corners = inner_corners_of(R.poly);
  if (corners.upper_row > frac(H, 13) || corners.upper_slope < 30 || corners.lower_row < frac(H, 90) ||
      corners.lower_slope > (slope < -5 ? -14 : -27))
    return kRejected;
  // The optional is tested for presence, not for its value, so a bay at vertex 0 would count as
  // found.
  return has_bars(view, 45) && only_bay(view, R, L) ? '[' : kRejected;
}

int sisits_rule71(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_bracket_runs(view)) return kRejected;
  const Stem stem = stem_of(view);
  const int slope = stem.right_slope;
  if (stem.left_length < 54 || stem.right_length < 75 || std::abs(slope + stem.left_slope) > 10 ||
      !is_within(slope, -5, 25))
    return kRejected;
  const InnerCorners corners = inner_corners_of(L.poly);
  // A leaning stem weakens the fall into the lower bar, so -14 is enough from a slope of 6 on,
  // while an upright one needs -27. This mirrors the limit in the rule for '['.
  if (corners.upper_row > frac(H, 19) || corners.upper_slope < 24 || corners.lower_row < frac(H, 90) ||
      corners.lower_slope > (slope < 6 ? -27 : -14) || !has_bars(view, 38))
    return kRejected;
  const int longest_column = prof_max(Gt.ink_poly().y, 0, Gt.ink_poly().pieces);
  // A column of nearly full height means an upright sign with a mean slope around 0; otherwise a
  // lean around 10 is expected. A slope of 5 fits neither case, as the distance has to stay below
  // 5.
  if (std::abs(mean_slope(R.poly) - (H - longest_column < 4 ? 0 : 10)) >= 5) return kRejected;
  const std::optional<int> bay = only_bay(view, L, R);
  if (!bay) return kRejected;
  const int depth = L.poly_a.y[*bay];
  // A closed side that isn't convex is tolerated for a leaning sign with a bay at least 5 deep. At
  // that depth tell_short_bars answers ']' at once, so the doubtful cases below it don't arise.
  if (!convex(R.poly) && (slope < 5 || !convex(R.poly_c) || depth < 5)) return kRejected;
  return tell_short_bars(view, depth, longest_column);
}

}  // namespace tevk
