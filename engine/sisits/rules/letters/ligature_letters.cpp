/*
 * Recognises the joined letters of 'ae' and 'oe', small and capital, with one rule for each. A
 * rule begins with the shares of rows and columns by number of ink runs, then follows the four
 * sides and looks for an opening on the right, a notch or round on the left, and dents where the
 * two halves meet. The small letters share the test for the opening of the 'e', the capitals the
 * one for the arms of the 'E'. The answer is a letter code or kRejected; only sisits_rule76 writes
 * to a scratch glyph.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kSmallAe = 0x8d;
constexpr int kCapitalAe = 0x8e;
constexpr int kSmallOe = 0x8f;
constexpr int kCapitalOe = 0x95;

/// The opening of the 'e' on the right.
bool is_opening_of_e(const SIDE_PROFILE& side, int opening, int height) {
  const POLYLINE& line = side.poly;
  const PolylineStretch mouth = valley(side.poly_a, opening);
  // The mouth may be at most one and a half times as long as it is deep: a depth of 10 allows 15
  // rows. The edge above and below it must bulge outwards, and the upper lip may not sit too near
  // either end.
  return 2 * std::abs(line.x[mouth.first] - line.x[mouth.last]) <= 3 * side.poly_a.y[opening] &&
         convex(line, 0, mouth.first) && convex(line, mouth.last, line.pieces) &&
         is_within(pct(line.x[mouth.first], height), 13, 67) &&
         is_within(mean_abs_slope(line, 0, mouth.first), 7, 65) &&
         (line.x[mouth.last] >= frac(height, 102) || mouth.last >= line.pieces ||
          mean_abs_slope(line, mouth.first, line.pieces) <= 75);
}

/// Where a bay is so deep as a given level or less, on both sides of a vertex.
PolylineStretch shallows_around(const POLYLINE& depths, int vertex, int level) {
  const int first = prof_last_le(depths.y, 0, vertex, level);
  const int last = prof_first_le(depths.y, vertex, depths.pieces, level);
  // The ends are vertex numbers, the third value is their distance along the side.
  return {first, last, depths.x[last] - depths.x[first]};
}

// ae

std::optional<int> find_opening_of_ae(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  const int opening = all.at[0];
  // The count is tested first, so that the entry read above isn't used as an index when there is
  // no bay or more than one.
  if (all.count != 1 || !is_within(pct(R.poly_a.y[opening], W), 17, 57) ||
      !is_within(pct(R.poly.x[opening], H), 36, 76) || !is_opening_of_e(R, opening, H))
    return {};
  return opening;
}

/// The one between the arc of the 'a' and its bowl.
std::optional<int> find_notch_of_a(const GlyphView& view) {
  const POLYLINE& depths = view.L.poly_a;
  const PolylinePeaks all = bays(view.L);
  const int notch = all.at[0];
  // The last condition keeps out long, flat dents: a notch 5 deep may be 10 rows long at most.
  if (all.count != 1 || !is_within(pct(depths.y[notch], view.W), 10, 47) ||
      !is_within(pct(depths.x[notch], view.H), 8, 59) || valley(depths, notch).length > 2 * depths.y[notch])
    return {};
  return notch;
}

bool has_ends_of_ae(const GlyphView& view, const PolylinePeaks& below) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The bottom may have one bay no deeper than half the height, or none if it is nearly flat. It
  // must also come down to within 2 rows of the foot in the first 36 percent of the width.
  if (below.count > 1 || (below.count == 1 ? B.poly.y[below.at[0]] > H >> 1 : mean_abs_slope(B.poly) > 25) ||
      pct(B.poly.x[prof_first_le(B.poly.y, 0, B.poly.pieces, 2)], W) >= 36)
    return false;
  const PolylinePeaks above = bays(T);
  return above.count != 0 ? pct(T.poly_a.y[above.at[0]], H) < 26 : mean_abs_slope(T.poly) < 26;
}

// AE and OE

/// Between the outer arms of the 'E' the right side runs further in.
bool has_arms(const GlyphView& view, bool after_a) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  // In a narrow glyph the edges of the arms come out less steep. The lower bound always holds for
  // the falls, but for the first rise only after an 'A'.
  const int steep = W < 15 ? 40 : 60;
  const int first = prof_first_ge(line.angle, 0, line.pieces, after_a ? steep : 60);
  if (first < 0 || pct(line.x[first], H) > 40 || pct(line.y[first], W) > 36 ||
      (after_a && pct(line.y[first + 1], W) >= 71))
    return false;
  // Where the edge comes out again, to the middle arm if there is one, otherwise to the lower one.
  const int fall = prof_first_le(line.angle, first, line.pieces, -steep);
  const int start = line.x[first + 1];
  if (fall < 0 || (fall > first + 1 && line.x[fall] - start > H >> 1)) return false;
  const int last = prof_last_le(line.angle, fall, line.pieces, -steep);
  int gap = line.x[fall] - start;
  if (last != fall) {
    const int rise = prof_last_ge(line.angle, fall, last, steep);
    // Several falls mean a middle arm, and the gap then becomes the extent of that arm from its
    // fall to the end of its last rise.
    gap = line.x[rise < 0 ? last : rise + 1] - line.x[fall];
  }
  // Upper and lower arm must be about equally thick. With 40 rows, a lower arm from row 34 is 6
  // thick and an upper one that ends at row 5 is 5, which differs by 2 percent.
  return pct(gap, H) < 54 && pct(std::abs(H - line.x[last] - start), H) < 17;
}

bool has_left_leg(const GlyphView& view) {
  const POLYLINE& coarse = view.L.poly_c;
  const int longest = polyline_longest_piece(coarse);
  const int slope = coarse.angle[longest];
  // The coarse line must consist mainly of one long slanted piece, without much deviation from it.
  if (pct(coarse.dx[longest], view.H) < 40 || !is_within(slope, -45, -3) || mean_slope_dev(coarse, slope) > 22)
    return false;
  const POLYLINE& line = view.L.poly;
  const int notch = prof_argmin(line.turn, 1, line.pieces - 1);
  // A sharp inward turn halfway down would break the leg, while one near the top or the foot can
  // come from a serif. A negative index means that there is no inner vertex.
  return notch < 0 || line.turn[notch] >= -30 || !is_within(pct(line.x[notch], view.H), 31, 69);
}

bool has_top_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto [first, last, width] = within(T.poly, 2);
  // A bar that starts at vertex 0 leaves no slope of the 'A' before it, and that slope must be at
  // least 40 on average.
  if (first < 1 || pct(T.poly.x[first], W) > 60 || mean_abs_slope(T.poly, 0, first) < 40 ||
      mean_abs_slope(T.poly, first, last) > 15 || pct(width, W) < 26)
    return false;
  const PolylinePeaks dents = bays(T);
  const int dent = dents.at[0];
  // The only dent allowed is a shallow one at the far right, where the top side already drops past
  // the end of the bar.
  return dents.count == 0 || (dents.count == 1 && pct(T.poly_a.x[dent], W) >= 90 && pct(T.poly_a.y[dent], H) <= 13 &&
                              pct(T.poly.y[dent], H) >= 65);
}

/// The hollow under the 'A', and the foot of the 'E' beside it.
bool has_hollow_and_foot(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(B);
  if (all.count < 1 || all.count > 2) return false;
  const int hollow = all.at[0];
  const int depth = B.poly_a.y[hollow];
  const PolylineStretch edges = shallows_around(B.poly_a, hollow, 2);
  // The hollow must start from the foot line and be about 13 percent of the height deep, at least
  // 4 rows for a height of 30. Its middle has to lie in the left half, under the 'A'.
  if (depth < 3 || depth < (17 * H + 47) >> 7 || pct(depth, H) >= 61 || depth < B.poly.y[hollow] - 2 ||
      !is_within(pct((B.poly_a.x[edges.first] + B.poly_a.x[edges.last]) / 2, W), 20, 44))
    return false;
  int end;
  if (all.count == 1) {
    // With a single bay the foot of the 'E' ends at the last steep rise, or at the end of the side
    // when there is none.
    end = prof_last_ge(B.poly.angle, hollow, B.poly.pieces, 75);
    if (end < 0) end = B.poly_a.pieces;
  } else {
    const int second = all.at[1];
    // A second bay counts only as the space past the end of the foot: far up, and not open down to
    // the foot line.
    if (B.poly_a.y[second] >= B.poly.y[second] - 2 || pct(B.poly.y[second], H) < 75) return false;
    end = second - 1;
  }
  return pct(B.poly.x[end] - B.poly.x[edges.last], W) >= 33 && mean_abs_slope(B.poly, edges.last, end) < 17;
}

/// Top or bottom of the capital: an arc that goes over into a bar.
struct ArcAndBar {
  int least_start;  // where the ink begins
  int most_start;
  // Applies only to a dent in the last 15 percent of the width; the one at the seam has a fixed
  // limit of 20.
  int most_depth_at_end;
};
bool has_arc_and_bar(const SIDE_PROFILE& side, const GlyphView& view, const ArcAndBar& limits) {
  const POLYLINE& line = side.poly;
  if (pct(line.dx[polyline_longest_piece(line)], view.W) < 29 ||
      !is_within(pct(line.y[0], view.W), limits.least_start, limits.most_start))
    return false;
  const PolylinePeaks dents = bays(side);
  if (dents.count == 0) return true;
  const int dent = dents.at[0];
  const int place = pct(side.poly_a.x[dent], view.W);
  // A dent at the seam makes up at least half of its distance from the edge, such as 4 of 7.
  // Anything less is taken for the drop at the end of the bar, and each kind has its own place and
  // depth.
  const bool is_at_seam = side.poly_a.y[dent] >= (line.y[dent] + 1) / 2;
  const int depth = pct(side.poly_a.y[dent], view.H);
  return dents.count == 1 &&
         (is_at_seam ? is_within(place, 40, 70) && depth <= 20 : place >= 85 && depth <= limits.most_depth_at_end);
}

bool has_bottom_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(B);
  int start;
  if (dents.count != 0) {
    // Behind a dent the bar begins where the bay closes. Without one it begins where the side
    // first comes near the foot line, which must happen in the first 35 percent of the width.
    start = prof_first_le(B.poly_a.y, dents.at[0], B.poly_a.pieces, 1);
  } else {
    start = prof_first_le(B.poly.y, 0, B.poly.pieces, 2);
    if (pct(B.poly.x[start], W) > 35) return false;
  }
  const int end = prof_last_le(B.poly.y, 0, B.poly.pieces, H / 2);
  return end >= 0 && mean_abs_slope(B.poly, start, end) < 11;
}

// oe

/// Answers the row where the opening is deepest.
std::optional<int> find_opening_of_oe(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  const int opening = all.at[0];
  const POLYLINE& depths = R.poly_a;
  if (all.count != 1 || !is_within(pct(depths.y[opening], W), 25, 50) || !is_within(pct(R.poly.x[opening], H), 30, 75))
    return {};
  const int half = (depths.y[opening] + 1) / 2;
  // Without a vertex of half the depth on one side, the end of the line stands in for it.
  const int before = std::max(0, prof_last_le(depths.y, 0, opening - 1, half));
  const int found = prof_first_le(depths.y, opening + 1, depths.pieces, half);
  const int behind = found < 0 ? depths.pieces : found;
  const PolylineStretch mouth = valley(depths, opening);
  // At half its depth the opening must still span a quarter of the mouth, or it is a mere slit.
  if (4 * std::abs(R.poly.x[behind] - R.poly.x[before]) < std::abs(R.poly.x[mouth.last] - R.poly.x[mouth.first]) ||
      !is_opening_of_e(R, opening, H))
    return {};
  return R.poly.x[opening];
}

bool has_bottom_of_oe(const GlyphView& view) {
  const SIDE_PROFILE& B = view.B;
  const PolylinePeaks dents = bays(B);
  if (dents.count == 0) return mean_abs_slope(B.poly) <= 25;
  return dents.count == 1 && pct(B.poly_a.y[dents.at[0]], view.H) <= 30 && pct(B.poly_a.x[dents.at[0]], view.W) >= 35;
}

/// Answers how steep the top of the 'e' is; 0 when nothing parts it from the 'o'.
std::optional<int> steepness_of_top(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(T);
  // Not a failure: sisits_rule76 leaves out the comparison of slopes when it gets 0, while an
  // empty answer rejects the glyph.
  if (dents.count == 0) return 0;
  const int dent = dents.at[0];
  if (dents.count > 1 || pct(T.poly_a.y[dent], H) > 27 || pct(T.poly_a.x[dent], W) < 40 ||
      pct(glyph_edge_walk(G, {T.poly.y[dent] - 1, T.poly.x[dent]}, EdgeWalk::down_left).row, H) > 27 ||
      mean_slope(T.poly, 0, dent) > 5)
    return {};
  return mean_abs_slope(T.poly, dent, T.poly.pieces);
}

}  // namespace

int sisits_rule74(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(4) >= 34 || Gt.share(3) < 15) return kRejected;
  const std::optional<int> opening = find_opening_of_ae(view);
  const std::optional<int> notch = find_notch_of_a(view);
  const PolylinePeaks below = bays(B);
  if (!opening || !notch || !has_ends_of_ae(view, below)) return kRejected;

  const POLYLINE& depths = L.poly_a;
  const int row = depths.x[*notch];
  // The end of the bay that the notch belongs to, where its depth is back at 0.
  int end = prof_first_le(depths.y, *notch + 1, depths.pieces, 0);
  if (end < 0) end = depths.pieces;
  const int difference = std::max(0, row - R.poly_a.x[*opening]);
  // With the notch clearly lower than the opening, the left edge below it may not run outwards too
  // steeply.
  if (pct(difference, H) >= 5 && *notch >= 1 && mean_slope(L.poly, *notch, end) < -65) return kRejected;
  // A bowl that reaches its full width above 61 percent of the height is proof enough. Otherwise
  // the bottom must show the seam.
  if (pct(depths.x[end], H) < 61) return kSmallAe;
  if (below.count == 0) return kRejected;
  if (pct(B.poly_a.y[below.at[0]], H) >= 30) return kSmallAe;
  const int seam = B.poly_a.x[below.at[0]];
  // Looks at the part below the notch and left of the seam. Some rows or columns there must cross
  // two strokes, as those of a bowl do.
  return row_crossings_in_window(G, {row, 0, H - 1, seam}).bin_share[2] >= 10 ||
                 row_crossings_in_window(Gt, {0, row, seam, H - 1}).bin_share[2] >= 10
             ? kSmallAe
             : kRejected;
}

int sisits_rule75(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(H, W) >= 141 || G.share(0) != 0 || Gt.share(3) < 9 || Gt.share(4) >= 11) return kRejected;
  // The arms and the leg are tested before the bottom and the top, so most of the work is saved
  // when either is absent.
  return has_arms(view, true) && has_left_leg(view) && has_hollow_and_foot(view) && has_top_bar(view) ? kCapitalAe
                                                                                                      : kRejected;
}

int sisits_rule76(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(H, W) >= 156 || Gt.mean(3) < 60 || pct(Gt.share(3), Gt.share(2)) < 12 || G.share(4) + G.share(3) <= 5 ||
      Gt.share(2) < 10 || Gt.share(4) != 0 || G.share(2) < 10)
    return kRejected;
  const std::optional<int> opening_row = find_opening_of_oe(view);
  // The left side belongs to the 'o', so it must be round without a dent.
  if (!opening_row || bays(L).count != 0 || !convex(L.poly) || !has_bottom_of_oe(view)) return kRejected;
  const std::optional<int> steepness = steepness_of_top(view);
  if (!steepness) return kRejected;
  SISITS_GLYPH& upper = shape.scratch_glyph;
  // Cuts the glyph off at the row of the opening. As the crop is transposed, its right profile is
  // the lower side of the upper part, where one bay is expected: the round of the 'o', with the
  // other closed by the bar of the 'e'.
  glyph_crop(upper, Gt, {0, 0, W - 1, *opening_row});
  side_profile_build(upper, GlyphSide::right);
  // The top of the 'e' has to curve much like the left side of the 'o', within 18.
  return bays(upper.right_profile).count == 1 && (*steepness == 0 || std::abs(*steepness - mean_abs_slope(L.poly)) < 18)
             ? kSmallOe
             : kRejected;
}

int sisits_rule79(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(3) < 9 || Gt.share(2) < 12 || G.share(3) + G.share(2) < 30 || pct(depth_of_bays(R), W) > 40 ||
      !has_arms(view, false) || !convex(L.poly) || pct(L.poly.dx[polyline_longest_piece(L.poly)], H) > 70 ||
      L.poly.vertices < 4 || !has_arc_and_bar(B, view, {21, 50, 20}) || !has_bottom_bar(view) ||
      !has_arc_and_bar(T, view, {19, 55, 10}))
    return kRejected;
  int first = 0;
  while (first < W && Gt.runs(first) != 2) ++first;
  // The first unbroken stretch of columns with two runs is the hollow of the round. In 50 columns,
  // a stretch from 12 to 28 is 17 wide, or 34 percent, and passes.
  int last = first;
  while (last + 1 < W && Gt.runs(last + 1) == 2) ++last;
  if (first == W || pct(first, W) > 37 || pct(last, W) > 70 || pct(last - first + 1, W) > 60) return kRejected;
  // Right of the hollow enough columns must cut all three arms of the 'E'.
  return runs_of_rows(Gt, last, W - last).bin_share[3] >= 17 ? kCapitalOe : kRejected;
}

}  // namespace tevk
