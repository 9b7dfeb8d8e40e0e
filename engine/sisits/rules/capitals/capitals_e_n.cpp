/*
 * Decides whether a glyph is an 'E' or an 'N' from its four side outlines, its ink per row and
 * column, and the number of runs in them. Both rules are chains of tests that give up with
 * kRejected at the first failure. For 'E' the stem comes first, because its lean loosens the test
 * of the arms and its slant is compared with the hollows on the right. For 'N' the stems must be
 * judged before the diagonal, which reads the slant and variant they leave in the shape. Those two
 * fields may therefore be set even when the letter is rejected.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// E

/// Judges the left edge and tells its slant. Answers whether the letter leans; none when it has no stem.
std::optional<bool> judge_stem(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& columns = Gt.ink_poly();
  // The fullest column of the left half, in percent of the height. It stands for the stem even
  // when serifs break up the left edge.
  const int stem = pct(prof_max(columns.y, 0, last_up_to(columns, W >> 1)), H);
  const PolylineStretch edge = profile_jump_scan(L.poly, kOwnSlope, 15, true);
  const int length = pct(edge.length, H);
  if (stem < 80 && length < 45) return {};
  const int slope = angle(L.poly, edge.first, edge.last);
  // Without a nearly full column the stem must be a leaning one, so a slope outside -25 to -5 ends
  // the search.
  if (stem < 80 && (slope < -25 || slope > -5)) return {};
  const bool leans = stem < 80 || (length >= 61 && slope <= -5);
  // The outline's slope has the opposite sign of the slant: an edge of -12 is stored as 12.
  // find_hollows relies on this sign.
  shape.rule_slant = -slope;

  const int quarter = H >> 2;
  // The middle half of the left edge may not step back sharply, as it would below an upper bowl or
  // arm.
  if (prof_first_ge(L.poly.angle, first_from(L.poly, quarter), last_up_to(L.poly, H - quarter), 21) >= 0) return {};
  // An upright letter must come within two pixels of the left early: with 40 rows, row 3 passes
  // and row 4, at 10 percent, is too late. A leaning one may start farther in.
  const int first = prof_first_le(L.values, 0, H >> 1, 2);
  if (!leans && first > 0 && pct(first, H) > 9) return {};
  if (pct(depth_of_bays(L), W) >= 26 || pct(area(R.poly_a), H * W) < 3) return {};
  return leans;
}

/// The width of an arm in percent; 0 when it is too short. What the ink doesn't tell, the outline must.
int width_of_arm(const GlyphView& view, int from, int to, const SIDE_PROFILE& side, bool leans, bool is_tall) {
  const POLYLINE& ink = view.G.ink_poly();
  const int widest = prof_argmax(ink.y, from, to);
  const int width = pct(ink.y[widest], view.W);
  // Narrow ink rules out an upright letter at once. In a leaning one the arm is spread over
  // several rows, so the outline gets a second say.
  if (widest < 0 || (!leans && width < 65)) return 0;
  // A tall letter has to show a straight outline as well, however wide its ink is.
  if (width >= 70 && !is_tall) return width;
  const int straight = pct(profile_jump_scan(side.poly_b, 0, 20, true).length, view.W);
  return straight < 55 ? 0 : straight;
}

bool has_arms(const GlyphView& view, bool leans) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int quarter = H >> 2;
  // The height counts as tall from 241 percent of the width, such as 25 rows on 10 columns. That
  // stricter test is for the top arm alone; the bottom arm is passed false.
  const int top = width_of_arm(view, 0, last_up_to(ink, quarter), T, leans, pct(H, W) >= 241);
  if (top == 0 || pct(depth_of_bays(T), H) >= 21 || mean_abs_slope(T.poly) >= 34) return false;
  const int dent = highest(B.poly_a);
  const int depth = B.poly_a.y[dent];
  // A dent in the bottom edge is harmless at the first vertex or when less than two pixels deep.
  // Any other must lie where the outline is at least 60 percent of the height away from the
  // bottom.
  if (pct(depth, H) >= 27 || (dent != 0 && depth >= 2 && pct(B.poly.y[dent], H) < 60)) return false;
  const int bottom = width_of_arm(view, first_from(ink, H - quarter), ink.pieces, B, leans, false);
  // The comparison is one-sided: a top of 95 over a bottom of 65 fails, while a bottom arm may
  // outdo the top by any amount.
  if (bottom == 0 || top - bottom > 25) return false;
  const int middle = prof_argmax(ink.y, first_from(ink, quarter), last_up_to(ink, H - quarter));
  // A middle row almost as wide as the box is believed only between two arms that are wide
  // themselves.
  return middle >= 0 && (pct(ink.y[middle], W) < 91 || (top >= 85 && bottom >= 85));
}

/// Both hollows on the right, which may have run into one. Answers the row of the lower one's end; none when they
/// aren't those of an 'E'.
std::optional<int> find_hollows(const GlyphView& view, int slant) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int level = W < 15 ? 40 : 60;
  const PolylineStretch upper = profile_find_bump(line, {0, level, 2, 95 * H / 100});
  if (upper.length == 0) return {};
  int first = upper.first;
  int last = upper.last;
  // A hollow of some height must follow the slant. With a slant of 12, slopes from -13 to 27 pass.
  if (first < last && line.x[last] - line.x[first] > frac(H, 26)) {
    const int slope = mean_slope(line, first, last);
    if (slope > 27 || std::abs(slant - slope) > 25) return {};
  }
  // Compares the rows above the first hollow with those below the given end: 40 rows, a start at 6
  // and an end at 33 differ by one row. The two hollows of an 'E' leave about the same at both
  // ends.
  const auto imbalance = [&](int end) { return pct(std::abs(H - line.x[end] - line.x[first]), H); };
  const PolylineStretch lower = profile_find_bump(line, {last + 1, level, 2, 60 * H / 100});
  if (lower.length != 0) {
    if (imbalance(lower.last) > 15) return {};
    return line.x[lower.last];
  }
  // Here a single hollow was found. If it is lopsided, the other may have been cut off by a short
  // middle arm, so the stretch is widened past that arm, down or up but not both. The index
  // conditions keep the new vertices inside the line.
  if (imbalance(last) >= 16) {
    if (line.x[first] < H >> 1 && last < line.pieces - 2 && line.angle[last + 2] < (W < 12 ? -50 : -60)) {
      last += 2;
    } else if (line.x[last] > H >> 1 && first >= 4 && line.angle[first - 3] > (W < 12 ? 47 : 52)) {
      first -= 3;
    }
    if (imbalance(last) > 15) return {};
  }
  // With so few vertices the outline can't show the middle arm, so the pixels are followed upwards
  // from the hollow's first row. The scan has to climb three rows without running too far right.
  if (last - first < 2) {
    if (pct(depth_of_bays(R), W) > 60) return {};
    const int row = line.x[first];
    const GlyphPoint end = glyph_edge_scan(G, {row, W - line.y[first] + 1}, EdgeScan::up);
    if (row - end.row < 3 || end.col > frac(W, 115)) return {};
  }
  return line.x[last];
}

// N

/// The straight parts of both sides.
struct Stems {
  int left = 0;  // slopes
  int right = 0;
};

bool has_runs_of_n(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Two-run rows must centre between 36 and 70 percent of the height, and one-run columns between
  // 41 and 75 percent of the width. Stems with a diagonal between them give both.
  return G.share(0) == 0 && Gt.share(0) == 0 && G.share(4) == 0 && Gt.share(4) == 0 && G.share(1) < 51 &&
         Gt.share(3) <= 15 && G.share(2) >= 20 && std::abs(G.mean(2) - 53) <= 17 && Gt.share(1) >= 25 &&
         std::abs(Gt.mean(1) - 58) <= 17;
}

bool find_stems(ShapeContext& shape, const GlyphView& view, Stems& stems) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto farthest_inside = [W](const POLYLINE& line) {
    // The end vertices are left out so that serifs and corners don't count as dents. A line of two
    // vertices has nothing else, so there they are taken.
    const bool has_inner = line.vertices >= 3;
    return pct(prof_max(line.y, has_inner ? 1 : 0, has_inner ? line.vertices - 2 : line.pieces), W - 1);
  };
  if (farthest_inside(L.poly) > 38 || farthest_inside(R.poly) > 35) return false;
  const PolylineStretch left = profile_jump_scan(L.poly, kOwnSlope, 10, true);
  const PolylineStretch right = profile_jump_scan(R.poly, kOwnSlope, 10, true);
  const int left_length = pct(left.length, H - 1);
  const int right_length = pct(right.length, H - 1);
  // One straight side is enough, as a serif or a worn edge may spoil the other.
  if ((left_length < 50 && right_length < 50) || !has_parallel_sides(view)) return false;
  stems = {angle(L.poly, left.first, left.last), angle(R.poly, right.first, right.last)};
  // The sides are measured from opposite edges, so parallel stems have slopes of opposite sign.
  // Left -10 and right 12 give a slant of 11, and their sum of 2 shows that they agree.
  shape.rule_slant = (stems.right - stems.left) >> 1;
  if (left_length >= 71 && right_length >= 71 && std::abs(stems.right + stems.left) > 10) return false;

  // A left side almost without bays marks variant 2, for which has_diagonal adds a test of its
  // own.
  if (pct(area(L.poly_a), H * W) < 1) shape.rule_variant = 2;
  const int start = prof_first_le(L.values, 0, H - 1, 2);
  const int place = pct(start, H);
  // When the left edge is reached only some way down, the part above must still follow the stem's
  // slope.
  if (place >= 11 && place <= 49 && mean_slope_dev(L.poly, 0, first_from(L.poly, start), stems.left) > 25) return false;
  const int left_slope = mean_slope(L.poly);
  const int right_slope = mean_slope(R.poly);
  return left_slope >= -20 && left_slope <= 15 && mean_abs_slope(L.poly) <= 30 && right_slope >= -5 &&
         right_slope <= 25 && mean_abs_slope(R.poly) <= 25;
}

/// The only bay deeper than two pixels.
std::optional<int> only_deep_bay(const SIDE_PROFILE& side) {
  const PolylinePeaks all = bays(side);
  std::optional<int> found;
  for (int i = 0; i < all.count; ++i) {
    if (side.poly_a.y[all.at[i]] <= 2) continue;
    // A second deep bay gives the same empty answer as no bay at all; has_diagonal rejects both.
    if (found) return {};
    found = all.at[i];
  }
  return found;
}

/// The white above or below the diagonal: the vertices where it begins, is deepest and ends.
struct Triangle {
  int first;
  int tip;
  int last;
};
Triangle triangle_at(const SIDE_PROFILE& side, int tip) {
  const POLYLINE& depths = side.poly_a;
  // The limit of two pixels matches only_deep_bay, so a tip from there lies deeper than both ends.
  return {prof_last_le(depths.y, 0, tip, 2), tip, prof_first_le(depths.y, tip, depths.vertices, 2)};
}

/// Whether less than half of it lies flat.
bool is_steep(const POLYLINE& depths, const Triangle& triangle) {
  int flat = 0;
  for (int k = triangle.first; k < triangle.last; ++k)
    if (std::abs(depths.angle[k]) < 31) flat += depths.dx[k];
  // On a triangle 40 columns wide, 16 flat columns still pass and 17 don't.
  return pct(flat, depths.x[triangle.last] - depths.x[triangle.first]) <= 40;
}

bool has_diagonal(const ShapeContext& shape, const GlyphView& view, const PolylinePeaks& strokes) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const std::optional<int> i = only_deep_bay(B);
  const std::optional<int> j = only_deep_bay(T);
  if (!i || !j) return false;
  const int lower_depth = pct(B.poly_a.y[*i], H - 1);
  const int upper_depth = pct(T.poly_a.y[*j], H - 1);
  const int ratio = pct(upper_depth, lower_depth);
  const int lower_column = B.poly_a.x[*i];
  const int upper_column = T.poly_a.x[*j];
  // The diagonal falls from left to right, so the white below it has to be deepest left of the
  // white above it, or in the same column.
  if (lower_depth < 23 || upper_depth < 26 || ratio < 30 || ratio > 170 || lower_column > upper_column) return false;
  if (strokes.count == 3) {
    const POLYLINE& ink = Gt.ink_poly();
    const int middle = strokes.at[1];
    const int column = ink.x[middle];
    // A strong middle stroke is the diagonal itself and must stand between the two tips.
    if (ink.y[middle] > H / 2 && column > W / 3 && column < 2 * W / 3 &&
        (column < lower_column || column > upper_column))
      return false;
  }
  // When both whites together exceed the height, some rows must cut both stems and the diagonal.
  // With 30 rows, depths of 18 and 17 overlap by 5, so rows of three runs are required.
  if (B.poly.y[*i] + T.poly.y[*j] - H > 3 && G.share(3) < 1) return false;

  const Triangle upper = triangle_at(T, *j);
  const Triangle lower = triangle_at(B, *i);
  if (upper.first == *j || upper.last == *j || lower.first == *i || lower.last == *i) return false;
  const int upper_width = T.poly_a.x[upper.last] - T.poly_a.x[upper.first];
  const int lower_width = B.poly_a.x[lower.last] - B.poly_a.x[lower.first];
  if ((upper.first > 0 && pct(T.poly.dx[upper.first - 1], W - 1) > 47) ||
      std::abs(upper_width - lower_width) > (W >> 2) + 1)
    return false;

  // These two slopes are the lower and upper edge of the diagonal. Seen from opposite sides they
  // have opposite signs, so -62 and 55 add up to -7 and count as parallel.
  const int lower_slope = angle(B.poly, *i, lower.last);
  const int upper_slope = angle(T.poly, upper.first, *j);
  if ((B.poly.angle[*i] > -20 && B.poly.dx[*i] >= std::min(frac(W, 26), 4)) || std::abs(lower_slope + 60) > 22 ||
      !is_steep(B.poly_a, lower) || !is_steep(T.poly_a, upper))
    return false;
  // The other flank of each triangle is the inside of a stem and must be steep. A flat piece as
  // wide as the triangle beside the tip would make it a box.
  if ((B.poly.angle[*i - 1] < 20 && B.poly.dx[*i - 1] >= upper_width) || angle(B.poly, lower.first, *i) < 60 ||
      (T.poly.angle[*j - 1] < 20 && T.poly.dx[*j - 1] >= upper_width) || std::abs(upper_slope - 60) > 23)
    return false;
  if ((T.poly.angle[*j] > -20 && T.poly.dx[*j] >= upper_width) || angle(T.poly, *j, upper.last) > -60 ||
      std::abs(lower_slope + upper_slope) > 18)
    return false;
  // An upright variant 2 must also show that both triangles tilt as a whole, not just along the
  // diagonal.
  if (shape.rule_variant != 2 || std::abs(shape.rule_slant) >= 4) return true;
  return mean_slope(T.poly, upper.first, upper.last) >= 10 && mean_slope(B.poly, lower.first, lower.last) <= -10;
}

bool has_full_columns(const GlyphView& view, const PolylinePeaks& strokes) {
  int full = 0;
  for (int i = 0; i < strokes.count; ++i) full += view.H - view.Gt.ink_poly().y[strokes.at[i]] < 3;
  // Three strokes of nearly full height are three stems if many rows also cut three runs. Neither
  // sign is enough alone.
  return full > 2 && view.G.share(3) > 35;
}

bool has_cross_bar(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  const int first = first_from(ink, (view.H + 2) >> 2);
  const int last = last_up_to(ink, frac(view.H, 96));
  if (first >= last) return false;
  const int widest = prof_argmax(ink.y, first, last);
  const int step = frac(view.H, 26);
  // A bar shows as a sharp peak in the ink per row: it rises before, falls after, and turns by
  // more than 120. A broad swelling from the diagonal doesn't.
  return -ink.dy[widest] > step && ink.turn[widest] < -120 && ink.dy[widest - 1] > step;
}

/// The right half seen from within must not have the shoulder of an 'h'.
bool has_shoulder(ShapeContext& shape, const GlyphView& view) {
  SISITS_GLYPH& half = shape.scratch_glyph;
  glyph_crop(half, view.G, {0, view.W >> 1, view.H - 1, view.W - 1});
  side_profile_build(half, GlyphSide::left);
  const POLYLINE& line = half.left_profile.poly;
  // The last place where the ink still touches the cut. A steep retreat right after it is the arch
  // of a shoulder.
  const int last = prof_last_le(line.y, 0, line.pieces, 1);
  const int place = pct(line.x[last], view.W);
  return place >= 56 && place <= 69 && line.angle[last] > 70;
}

}  // namespace

int sisits_rule41(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(H, W) < 78 || Gt.share(3) < 20 || Gt.share(4) > 5) return kRejected;
  const std::optional<bool> leans = judge_stem(shape, view);
  if (!leans || !has_arms(view, *leans)) return kRejected;
  const std::optional<int> end = find_hollows(view, shape.rule_slant);
  // Below the lower hollow nothing but the bottom arm should be left, so its columns should mostly
  // have one run.
  if (!end || row_crossings_in_window(Gt, {0, *end, W - 1, H - 1}).bin_share[2] > 30) return kRejected;
  if (G.share(2) >= 5) {
    shape.rule_variant = 1;
  } else if (pct(Gt.ink(1), H) > 90) {
    shape.rule_variant = 2;
  }
  return 'E';
}

int sisits_rule42(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  Stems stems;
  // find_stems has to come before has_diagonal, which reads the slant and variant it stores.
  if (!has_runs_of_n(view) || !find_stems(shape, view, stems)) return kRejected;
  const PolylinePeaks strokes = polyline_prominent_peaks(view.Gt.ink_poly(), 2);
  if (has_full_columns(view, strokes) || !has_diagonal(shape, view, strokes)) return kRejected;
  return has_cross_bar(view) || has_shoulder(shape, view) ? kRejected : 'N';
}

}  // namespace tevk
