/*
 * Tells ampersand, pound, cent and section signs apart by measuring the outlines of a glyph's four
 * sides and counting ink runs. Each rule builds a view of the shape, finds landmarks such as a
 * waist, bar or bay, and hands their rows or vertex numbers to later helpers, so the order of the
 * steps matters. A landmark that can't be found ends the rule with kRejected. Along an outline, x
 * runs with the side and y is the distance from it; poly_a holds bay depths and shares its vertex
 * numbers with poly.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// These codes lie above 0x7f, outside ASCII, so the rules answer them as plain integers where the
// ampersand rule can answer a character literal.
constexpr int kPound = 0x8c;
constexpr int kCent = 0x91;
constexpr int kSection = 0xaf;

// &

/// The left of the upper bowl; answers the row of the waist.
std::optional<int> find_waist(const GlyphView& view) {
  // The names bind by position, so their order has to match the members of GlyphView. The same
  // holds wherever a view is unpacked.
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (line.pieces < 4 || !is_within(line.y[0], frac(W, 17), frac(W, 96))) return {};
  int waist = next_flat(line, 1);
  const int row = line.x[waist];
  if (!is_within(pct(row, H), 25, 55) || !is_within(mean_abs_slope(line, 0, waist), 6, 39) ||
      pct(L.poly_a.y[waist], W) > 23)
    return {};
  // A second inward turn right after the waist means its ground is a short piece, not a point. The
  // waist then moves to the far end of that piece, so that the convex test below starts on the
  // lower bowl. The answered row stays that of the first vertex.
  if (waist < line.pieces && line.turn[waist + 1] < 0) {
    if (line.dx[waist] >= frac(H, 19)) return {};
    ++waist;
  }
  if (!convex(line, waist, line.pieces) || !is_within(mean_abs_slope(line, waist, line.pieces), 10, 43)) return {};
  if (pct(glyph_edge_walk(G, {line.x[waist], 0}, EdgeWalk::down_right).row, H) >= 76) return {};
  return row;
}

/// The deepest bay below the arm must end before the bottom, and not among three strokes.
bool has_plain_lower_right(const GlyphView& view, int arm) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The backward search takes the last of equally deep vertices, so the walk below starts from the
  // lower end of a flat bay.
  const int bay = prof_argmax_back(R.poly_a.y, arm, R.poly_a.pieces);
  if (R.poly_a.y[bay] < 2) return true;
  if (R.poly.y[bay] > W / 2 && pct(R.poly.x[bay], H) > 75) return false;
  // Distances on the right side count white pixels from the right edge, so W minus the distance is
  // the first white column behind the ink: with W = 30 and a distance of 8 it is column 22.
  const GlyphPoint end = glyph_edge_walk(G, {R.poly.x[bay], W - R.poly.y[bay]}, EdgeWalk::down_left);
  return end.row < H - 1 && row_crossings_in_window(G, {end.row - 1, 0, end.row + 1, end.col}).bin_share[3] == 0;
}

/// The vertex on the right where the arm below the upper bowl begins; 0 for none.
int find_arm(const GlyphView& view, int waist_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  if (line.pieces < 4 || !is_within(line.y[0], frac(W, 17), frac(W, 90))) return 0;
  const int notch = next_flat(line, 1);
  const int row = line.x[notch];
  if (pct(row, H) >= 61) return 0;
  // The arm starts after the notch, and further inward turns still belong to the notch. If the
  // notch is already the last vertex, notch + 1 is past the end, hence the clamp before the index
  // is used. The result is at least 1, which leaves 0 free to mean none.
  int arm = notch + 1;
  while (arm < line.pieces && line.turn[arm] < 0) ++arm;
  arm = std::min(arm, line.pieces);
  // The piece leading to the arm must run steeply outwards, and its reach is a share of the width:
  // for W = 50, 12 pixels give 24 percent and pass, 11 give 22 and fail.
  if (!is_within(pct(line.x[arm], H), 14, 70) || line.angle[arm - 1] >= -64 || pct(-line.dy[arm - 1], W) < 23 ||
      !has_plain_lower_right(view, arm))
    return 0;
  // A notch in the top quarter leaves too few rows above it to show the hole of the bowl. Here the
  // rows from the notch down to the waist or the arm must all hold a single run instead.
  if (pct(row, H) < 25 && line.angle[notch - 1] > 45) {
    const bool is_one_stroke =
        row < waist_row - 2 && runs_of_rows(G, row, std::min(waist_row, line.x[arm - 1]) - row).bin_share[1] == 100;
    return is_one_stroke ? arm : 0;
  }
  // With a lower notch the upper bowl must show its hole, either as rows of two runs above the
  // notch or as rows of three runs above the waist.
  return runs_of_rows(G, 0, row).bin_share[2] >= 15 || runs_of_rows(G, 0, waist_row).bin_share[3] >= 40 ? arm : 0;
}

// Counts the part of the top no deeper than level as the bowl. Dents are accepted only to the
// right of it, where the arm may make them, and a second one may not be deeper than the first.
bool has_round_top(const GlyphView& view, int level) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch top = within(T.poly, level);
  if (top.first < 0 || !is_within(pct(top.length, W), 16, 84) || pct(depth_of_bays(T), H) > 50) return false;
  const PolylinePeaks dents = bays(T);
  if (dents.count == 0) return true;
  return dents.count <= 2 && dents.at[0] > top.last &&
         (dents.count == 1 || T.poly_a.y[dents.at[1]] <= T.poly_a.y[dents.at[0]]);
}

/// The row where the tail leaves the bowl; 0 for none.
int row_of_tail(const GlyphView& view, int arm) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The search for the sharpest inward turn leaves out both the arm and the last vertex, so at
  // least one vertex must lie between them.
  if (arm > R.poly.pieces - 2) return 0;
  const int notch = prof_argmin(R.poly.turn, arm + 1, R.poly.pieces - 1);
  const int row = R.poly.x[notch];
  return R.poly.turn[notch] <= -20 && is_within(pct(row, H), 30, 93) && pct(R.poly_a.y[notch], W) < 41 ? row : 0;
}

bool has_straight_lower_right(const GlyphView& view, int arm) {
  const POLYLINE& line = view.R.poly;
  const int last = first_from(line, view.H - 2);
  return std::abs(mean_slope(line, arm, last)) <= 4 && mean_abs_slope(line, arm, last) < 5;
}

/// The bottom up to the tail. Answers the column between bowl and tail, 0 when they don't part.
std::optional<int> find_tail_column(const GlyphView& view, int level) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = B.poly;
  // The level is a height above the bottom. The last vertex within it is taken as the end of the
  // tail, and what lies beyond is not tested for shape.
  const int end = prof_last_le(line.y, 0, line.pieces, level);
  if (end < 0) return {};
  const int column = line.x[end];
  if (pct(column, W - 1) < 80 && runs_of_rows(Gt, column, W - column).bin_share[2] < 40) return {};
  const PolylinePeaks dents = bays(B);
  if (dents.count == 0 && convex(line, 0, end)) return 0;
  // This also rejects a bottom without dents that isn't convex up to the end, since only the
  // convex one was answered above.
  if (dents.count != 1) return {};

  const int dent = dents.at[0];
  const int first = B.poly_a.x[dent];
  // The floor of the dent may be flat, so its middle is used as the column. A floor over columns
  // 20 to 25 leaves behind at 26, and (20 + 26) / 2 gives 23.
  int behind = first;
  while (behind < W && B.values[behind] == line.y[dent]) ++behind;
  const int middle = (first + behind) >> 1;
  if (pct(B.poly_a.y[dent], H) > 25 || pct(middle, W) < 40) return {};
  int bowl_end = dent;
  int tail_start = dent;
  // A floor of two inward turns would fail both convex tests, so a short piece between them is
  // left out, on the side where the second turn lies. Narrow glyphs get a larger share because a
  // few pixels weigh more there: 3 of 20 columns are 15 percent and pass under 17, while 5 of 40
  // are 12 and fail under 12.
  const int most = W < 20 ? 20 : W < 25 ? 17 : 12;
  if (line.turn[dent + 1] < 0 && pct(line.dx[dent], W) < most) {
    ++tail_start;
  } else if (line.turn[dent - 1] < 0 && line.dx[dent - 1] < frac(W, 15)) {
    --bowl_end;
  }
  if (!convex(line, 0, bowl_end) || !convex(line, tail_start, end)) return {};
  return middle;
}

/// Seen from the waist, the lower bowl's ground lies above the column where the tail parts from it.
bool has_open_lower_bowl(ShapeContext& shape, const GlyphView& view, int first_row, int tail_column) {
  SISITS_GLYPH& lower = shape.scratch_glyph;
  // In the transposed glyph rows are columns, so this keeps all columns from first_row down. The
  // left profile of the crop is then the view down from first_row, and its x values can be
  // compared with tail_column. The former contents of the scratch glyph are lost.
  glyph_crop(lower, view.Gt, {0, first_row, view.W - 1, view.H - 1});
  side_profile_build(lower, GlyphSide::left);
  const SIDE_PROFILE& top = lower.left_profile;
  const PolylinePeaks dents = bays(top);
  if (dents.count < 1 || dents.count > 3) return false;
  if (tail_column == 0) return true;
  int dent = dents.at[0];
  // The second dent replaces the first only if it is at least as deep and nearly all of its
  // distance from the edge, up to 3 pixels, is depth.
  if (dents.count > 1) {
    const int second = dents.at[1];
    if (top.poly.y[second] <= top.poly_a.y[second] + 3 && top.poly_a.y[dent] <= top.poly_a.y[second]) dent = second;
  }
  // The two columns may differ by less than 28 percent of the width: for W = 50, 13 columns pass
  // and 14 don't.
  return pct(std::abs(top.poly_a.x[dent] - tail_column), view.W) < 28;
}

// Pound

/// The bay under the hook and the one above the foot.
struct PoundBays {
  int upper_row;
  // Also the upper edge of the bar, from which the rule counts the runs of the lower part.
  int upper_end;  // row
  int lower_row;
  int step;  // how much further right the foot goes than the bar, in percent
};
std::optional<PoundBays> find_bays_of_pound(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const PolylinePeaks all = bays(R);
  if (all.count != 2 && all.count != 3) return {};
  const int upper = all.at[0];
  const int lower = all.at[1];
  // Slant changes the distances on the left and right in opposite directions, so adding the left
  // slope to the right angle cancels it, and slanted signs meet the same limit as upright ones.
  const int lean = mean_slope(L.poly);
  if (!is_within(pct(R.poly_a.x[upper], H), 17, 63) || pct(line.y[lower], W) < 35 ||
      angle(line, upper, lower) + lean >= 26)
    return {};
  // The bar is what lies between the two bays: it starts where the upper one ends and stops where
  // the lower one begins. With edges at rows 18 and 22 and H = 40, its middle is at 40 / 80 = 50
  // percent and its thickness is 10 percent.
  const int bar = valley(line, upper).last;
  const PolylineStretch hollow = valley(line, lower);
  const POLYLINE& depths = R.poly_a;
  const int thickness = depths.x[hollow.first] - depths.x[bar];
  if (pct(depths.x[hollow.first] + depths.x[bar], 2 * H) < 30 || pct(thickness, H) >= 21 ||
      pct(thickness, depths.x[hollow.last] - depths.x[hollow.first]) >= 181 || (line.y[bar] == 0 && lean > -18))
    return {};
  // The smallest distance along the bar is its furthest reach to the right. The lower bay must cut
  // in clearly deeper than that. For W = 41, a bar ending 14 pixels from the edge and a foot
  // ending 4 from it give a step of 10 / 40 = 25 percent.
  const int bar_end = prof_min(line.y, bar, hollow.first);
  if (pct(line.y[lower] - bar_end, W - 1) < 12) return {};
  return PoundBays{line.x[upper], line.x[bar], line.x[lower], pct(bar_end - line.y[hollow.last], W - 1)};
}

bool has_left_of_pound(const GlyphView& view, int bar_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int notch = L.poly.pieces < 2 ? 1 : next_flat(L.poly, 1);
  const PolylinePeaks all = bays(L);
  if (pct(L.poly.x[notch], H - 1) < 28 || all.count < 1 || all.count > 2) return false;
  // With two bays on the left, the upper one must be shallow and near the row of the bar. The last
  // bay is the one judged for depth and height.
  if (all.count == 2 &&
      (pct(L.poly_a.y[all.at[0]], W - 1) > 23 || pct(std::abs(bar_row - L.poly_a.x[all.at[0]]), H) > 15))
    return false;
  const int bay = all.at[all.count - 1];
  return pct(L.poly_a.x[bay], H - 1) >= 47 && pct(L.poly.y[bay], W - 1) < 50;
}

struct Foot {
  int width;
  int dent;  // its depth; 0 for none
};
std::optional<Foot> find_foot(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch foot = within(B.poly, frac(H, 38));
  const PolylinePeaks dents = bays(B);
  if (pct(foot.length, W) < 68 || pct(foot.length, H) < 33 || dents.count > 2) return {};
  if (dents.count == 0) {
    if (mean_abs_slope(B.poly, foot.first, foot.last) > 24) return {};
    return Foot{foot.length, 0};
  }
  const int dent = dents.at[0];
  const int depth = B.poly_a.y[dent];
  const int place = pct(B.poly_a.x[dent], W);
  if (pct(depth, H) > 16) return {};
  // A dent belongs to the foot if hardly any of its distance from the bottom is left besides its
  // depth. With H = 40 the allowance is 4: depth 5 at distance 7 is in the foot, at distance 12 it
  // isn't. The first kind must lie left of the middle or close to it, the second far right, and
  // only the first is reported.
  const bool is_in_foot = depth >= B.poly.y[dent] - frac(H, 13);
  if (is_in_foot ? place > 55 : place < 75) return {};
  return Foot{foot.length, is_in_foot ? depth : 0};
}

bool has_top_of_pound(const GlyphView& view) {
  return is_within(mean_slope(view.T.poly), -35, 9) && mean_abs_slope(view.T.poly) >= 14 &&
         pct(depth_of_bays(view.T), view.H) <= 9;
}

bool has_runs_of_pound(const GlyphView& view, const PoundBays& hooks) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Rows of the transposed glyph are columns, so these windows count runs down each column, once
  // above the upper bay and once from the lower bay to the bottom.
  const CROSSING_PROFILE upper = row_crossings_in_window(Gt, {0, 0, W - 1, hooks.upper_row});
  const CROSSING_PROFILE lower = row_crossings_in_window(Gt, {0, hooks.lower_row, W - 1, H - 1});
  return upper.bin_share[1] >= 50 && upper.bin_share[2] < 18 && upper.bin_share[3] == 0 && upper.bin_share[4] == 0 &&
         lower.bin_share[2] < 46 && lower.bin_share[3] < 13 && lower.bin_share[4] == 0;
}

/// What a bar without free ends must show besides.
bool has_clear_bar(const GlyphView& view, const PoundBays& hooks, int foot_width) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks all = peaks(ink);
  for (int i = 0; i < all.count; ++i) {
    const int bar = all.at[i];
    // Only the first ink peak from the upper bay down is judged, as the likely bar. If it has more
    // than 90 percent of the greatest ink below it, say 28 pixels against 30, bar and foot look
    // alike and only a strong slant is accepted.
    if (ink.x[bar] < hooks.upper_row) continue;
    if (bar < ink.pieces && pct(ink.y[bar], prof_max(ink.y, bar + 1, ink.pieces)) > 90)
      return mean_slope(L.poly) <= -18;
    break;
  }
  return hooks.step >= 20 || pct(foot_width, H - 1) >= 73 ||
         pct(L.values[hooks.lower_row], R.values[hooks.lower_row]) <= 38;
}

// Cent

bool has_left_of_cent(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (pct(line.y[0], W) < 35 || line.angle[0] > 0) return false;
  const int lean = vector_angle(0, line.y[0], line.x[line.pieces], line.y[line.pieces]);
  if (!is_within(lean, -32, 4)) return false;
  // A smooth bowl is judged by its curvature alone. Otherwise the stroke may break the outline at
  // the first vertex, which is then skipped, and the next notch must lie in the lower third or so.
  if (convex(line)) return is_within(mean_slope_dev(line, lean), 20, 35);
  const bool bends_at_once = line.turn[1] < 0;
  return line.pieces >= 4 && (!bends_at_once || is_within(line.turn[1], -65, -20)) &&
         pct(line.x[next_flat(line, bends_at_once ? 2 : 1)], H) >= 65;
}

/// The stroke sticks out of the bowl, above or below it.
bool has_stroke_end(const GlyphView& view, bool is_top) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = (is_top ? T : B).poly;
  // Unpacked by position, so this depends on the stretch listing first, last and length in that
  // order.
  const auto [first, last, width] = within(line, 2);
  const int middle = (line.x[first] + line.x[last]) / 2;
  // The limits are 128ths of the width and lie further right at the top than at the bottom, which
  // suits an upright stroke or one leaning right.
  if (is_top ? !is_within(middle, frac(W, 45), frac(W, 102)) : !is_within(middle, frac(W, 26), frac(W, 70)))
    return false;
  if (first > 1 && last + 1 < line.pieces &&
      (is_top ? mean_slope(line, 0, first - 1) > 5 : mean_slope(line, last + 1, line.pieces) < 10))
    return false;
  const int row = is_top ? 2 : H - 3;
  return width <= frac(W, 26) && line.angle[first - 1] <= -40 && line.angle[last] >= -30 &&
         W - L.values[row] - R.values[row] <= frac(W, is_top ? 54 : 41);
}

// Section

/// The bay under the upper hook; answers its row.
std::optional<int> find_upper_bay(const GlyphView& view, bool& is_single_above) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  if (all.count < 1 || all.count > 2) return {};
  const int bay = all.at[0];
  const int row = R.poly_a.x[bay];
  if (!is_within(pct(R.poly_a.y[bay], W), 25, 75) || !is_within(pct(row, H), 9, 32) || !convex(R.poly, 0, bay))
    return {};
  // Set only once the bay has passed the first tests; the caller reads it only when a row is
  // answered.
  is_single_above = runs_of_rows(G, 0, row).bin_share[2] == 0;
  // A short piece with a second inward turn is the ground of the same bay, so the search for the
  // next notch starts one vertex later.
  const bool is_wide_ground = R.poly.turn[bay + 1] < 0 && (pct(R.poly.dx[bay], H) < 12 || R.poly.dx[bay] < 3);
  const int end = next_flat(R.poly, bay + (is_wide_ground ? 2 : 1));
  // Without a further notch on the right, enough columns of four runs must prove the stacked
  // strokes; otherwise that notch has to be low and shallow.
  if (end == R.poly.pieces ? Gt.share(4) < 20
                           : !is_within(pct(R.poly.x[end], H), 55, 80) || pct(R.poly_a.y[end], W) >= 26)
    return {};
  return row;
}

/// The bay above the lower hook.
std::optional<int> find_lower_bay(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int notch = next_flat(line, 1);
  const int place = pct(line.x[notch], H);
  const int depth = pct(L.poly_a.y[notch], W);
  if (line.vertices < 6 || place < 17 || mean_slope(line, 0, notch) > 15) return {};
  int start = 0;
  int bay = notch;
  // A first notch above 41 percent of the height must be shallow, and the bay is then the next
  // notch. A lower one is itself the bay and must be deep. The height test below measures from the
  // notch in the first case, from the top in the second.
  if (place < 41) {
    start = notch;
    bay = next_flat(line, notch + 1);
    if (depth > 23 || pct(L.poly_a.y[bay], W) < 30) return {};
  } else if (depth < 34 || pct(line.x[prof_argmin(line.y, notch, line.pieces)], H) < 71) {
    return {};
  }
  if (pct(line.x[bay], H) > 85 || mean_abs_slope(line, start, bay) < 20 || pct(line.x[bay] - line.x[start], H) < 32)
    return {};
  return line.x[bay];
}

}  // namespace

// Works from the top down: waist, arm, upper bowl, tail, lower bowl. The waist row and the arm
// vertex found first set the limits of all later tests.
int sisits_rule72(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(2) < 16) return kRejected;
  const std::optional<int> waist = find_waist(view);
  const int arm = waist ? find_arm(view, *waist) : 0;
  if (arm == 0) return kRejected;
  const int arm_row = R.poly.x[arm];
  // Keeps the level above both waist and arm, so that only the upper bowl counts as top. With the
  // waist at 18, an arm at row 20 gives level 16 and one at row 15 gives 11.
  if (!has_round_top(view, (arm_row >= *waist ? *waist : arm_row - 2) - 2)) return kRejected;
  const int tail_row = row_of_tail(view, arm);
  if (tail_row == 0 && !has_straight_lower_right(view, arm)) return kRejected;
  // Turns the row of the tail into a height above the bottom: H = 40 and row 28 give 11. Without a
  // tail the row is 0 and the level H - 1 takes in the whole height.
  const std::optional<int> tail_column = find_tail_column(view, H - tail_row - 1);
  if (!tail_column) return kRejected;
  const int middle = (R.poly.x[arm - 1] + arm_row) >> 1;
  if (!has_open_lower_bowl(shape, view, middle >= *waist ? *waist + 1 : middle, *tail_column)) return kRejected;
  if (*tail_column == 0) return '&';
  const bool is_open = row_crossings_in_window(Gt, {*tail_column, *waist, W - 1, H - 1}).bin_share[3] < 26 &&
                       row_crossings_in_window(Gt, {0, *waist, *tail_column, H - 1}).bin_share[3] < 21;
  return is_open ? '&' : kRejected;
}

int sisits_rule73(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const std::optional<PoundBays> hooks = find_bays_of_pound(view);
  if (!hooks || !has_left_of_pound(view, hooks->upper_end)) return kRejected;
  const std::optional<Foot> foot = find_foot(view);
  if (!foot || !has_top_of_pound(view) || (pct(foot->width, W) < 80 && pct(T.poly.x[lowest(T.poly)], W) < 43))
    return kRejected;
  const POLYLINE& columns = Gt.ink_poly();
  const int stem = highest(columns);
  // The column with the most ink may not be a nearly full-height stem at the left edge.
  if ((pct(columns.y[stem], H) > 85 && pct(columns.x[stem], W) < 16) || !has_runs_of_pound(view, *hooks))
    return kRejected;
  const CROSSING_PROFILE rows = runs_of_rows(G, hooks->upper_end, H - hooks->upper_end);
  if (rows.bin_share[3] >= 31 || rows.bin_share[2] >= 71 || rows.bin_share[4] != 0 || rows.bin_share[1] < 20)
    return kRejected;
  // Enough rows of two runs decide by their mean alone. With fewer, a dent in the foot or a clear
  // bar has to make up for them.
  if (rows.bin_share[2] >= 10) return rows.bin_mean[2] < 30 ? kRejected : kPound;
  return foot->dent != 0 || has_clear_bar(view, *hooks, foot->width) ? kPound : kRejected;
}

int sisits_rule77(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(4) != 0 || Gt.share(3) >= 36 || !has_left_of_cent(view) || depth_of_bays(B) > 1 || depth_of_bays(T) > 1)
    return kRejected;
  const PolylinePeaks openings = bays(R);
  if (openings.count < 1 || openings.count > 2) return kRejected;
  // The last bay is taken because the end of the stroke may make another one above it.
  const int opening = openings.at[openings.count - 1];
  const POLYLINE& depths = R.poly_a;
  const int first = prof_last_le(depths.y, 0, opening, 1);
  const int last = prof_first_le(depths.y, opening, depths.pieces, 1);
  // At least two vertices must lie between the ends, since first + 1 and last - 1 bound the rows
  // counted below. Ends 2 and 5 leave 3 and 4, while 2 and 4 are rejected.
  if (first >= last - 2 || !is_within(pct((depths.x[first] + depths.x[last]) / 2, H), 38, 58) ||
      pct(R.poly.y[opening], W) < 30)
    return kRejected;
  const int from = depths.x[first + 1];
  // Two runs in most rows of the opening show the stroke inside the bowl. Where they are missing,
  // the stroke must stick out at both ends.
  if (runs_of_rows(G, from, depths.x[last - 1] - from + 1).bin_share[2] < 75 &&
      (!has_stroke_end(view, false) || !has_stroke_end(view, true)))
    return kRejected;
  return pct(G.ink(H - 1), W) < 24 ? kCent : kRejected;
}

int sisits_rule84(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || G.share(3) != 0 || G.share(4) != 0 || G.share(2) > 80) return kRejected;
  bool is_single_above = false;
  const std::optional<int> upper = find_upper_bay(view, is_single_above);
  const std::optional<int> lower = find_lower_bay(view);
  if (!upper || !lower || (is_single_above && mean_abs_slope(B.poly) > 25) || depth_of_bays(B) != 0 ||
      depth_of_bays(T) != 0)
    return kRejected;
  const int length = *lower - *upper;
  // If the lower bay lies above the upper one, the length is negative and the first test fails
  // before any runs are counted.
  return pct(length, H) >= 35 && runs_of_rows(G, *upper, length).bin_share[2] >= 20 ? kSection : kRejected;
}

}  // namespace tevk
