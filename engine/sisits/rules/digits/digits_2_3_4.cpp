/*
 * Tells '2', '3' and '4' by the hollows, slopes and runs of ink of a glyph, and answers with a set
 * of characters where a '2' can't be told from a 'Z'. The three rules are separate chains that
 * leave with kRejected when a test fails. Early tests store vertices and rows in HollowsOf2,
 * SidesOf3 or BarOf4, and later ones index the same polylines with them, so the order of calls is
 * fixed. The comparison with 'Z' overwrites scratch_glyph and scratch_glyph2; rule_variant marks a
 * form of an accepted '2' or '4'.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kLike2 = any_of("2zZ");

// 2

/// What the arc on top of a '2' is like.
struct TopArc {
  int width = 0;
  int slope = 0;
  bool is_bar = false;  // straight for nearly all of its width
};

/// The hollows of a '2': on the left below the arc, on the right above the foot.
struct HollowsOf2 {
  int left = 0;  // vertices
  int right = 0;
};

bool find_hollows(const GlyphView& view, HollowsOf2& hollows) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks left = bays(L);
  const PolylinePeaks right = bays(R);
  if (left.count != 1 || right.count != 1) return false;
  const int p = left.at[0];
  const int q = right.at[0];
  const PolylineStretch below_arc = valley(L.poly, p);
  if (pct(L.poly.x[p], H) > 65 || pct(L.poly.x[below_arc.last], H) < 42 ||
      pct(L.poly.y[p] - L.poly.y[below_arc.first], W) < 30 ||
      polyline_mean_slope_ext(L.poly, below_arc.first, below_arc.last) > 20)
    return false;
  for (int k = p + 1; k < below_arc.last; ++k)
    if (L.poly.turn[k] < -35 && pct(L.poly.x[k], H - 1) > 70) return false;

  // The left hollow must lie above the right one; a '5' has them the other way round.
  if (L.poly.x[p] >= R.poly.x[q] || pct(R.poly.x[q], H) < 50) return false;
  const PolylineStretch above_foot = valley(R.poly_a, q);
  // The depth is taken from the lip that lies farther in, so one long lip can't make a hollow look
  // deep. With W 20, a hollow at 12 and lips at 2 and 6, it is 6 columns, 30 percent, and passes
  // the 18 asked for.
  const int edge = std::max(R.poly.y[above_foot.first], R.poly.y[above_foot.last]);
  if (!convex(R.poly, 0, above_foot.first + 1) || pct(R.poly.y[q] - edge, W) < 18 ||
      polyline_mean_slope_ext(R.poly, above_foot.first, above_foot.last) < -5)
    return false;
  const int foot = prof_argmin(R.poly.y, q + 1, R.poly.pieces);
  if (foot < R.poly.pieces - 1 && pct(prof_max(R.poly.y, foot, R.poly.pieces - 1), W) > 33) return false;
  hollows = {p, q};
  return true;
}

std::optional<TopArc> find_top_arc(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch arc = within(T.poly, frac(H, 51));
  if (pct(prof_first_le(T.values, 0, W - 1, 1), W) > 60 || pct(T.poly.x[arc.last], W) < 72 || pct(arc.length, W) < 50 ||
      !convex(T.poly, arc.first, arc.last))
    return {};
  // In an arc of 20 columns a longest piece of 19 makes 95 percent and counts as a bar; 18 makes
  // 90 and doesn't.
  const int longest = T.poly.dx[polyline_longest_piece(T.poly)];
  return TopArc{arc.length, mean_abs_slope(T.poly, arc.first, arc.last), pct(longest, arc.length) > 90};
}

bool has_foot_of_2(const GlyphView& view, int hollow_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = B.poly_b;
  const PolylineStretch foot = within(line, frac(H, 51));
  if (pct(foot.length, W) < 60) return false;
  const PolylinePeaks dents = bays(B);
  if (dents.count == 0)
    return mean_slope(line, foot.first, foot.last) <= 15 && mean_abs_slope(line, foot.first, foot.last) <= 20;
  const int dent = dents.at[0];
  if (dents.count > 1 || pct(line.y[dent], H) > 20 || pct(line.x[dent], W) > 50) return false;
  // The bottom profile counts rows from below: at H 30 and a depth of 3, the walk starts in row
  // 27, the top one of the white. If it climbs past the right hollow, the dent is more than a wave
  // in the foot.
  return glyph_edge_walk(G, {H - B.poly.y[dent], B.poly_a.x[dent]}, EdgeWalk::up_right).row >= hollow_row;
}

bool has_slopes_of_2(const GlyphView& view, int right_hollow) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(4) >= 6 && (Gt.share(4) > 40 || Gt.mean(4) > 50)) return false;
  // A negative answer means that no piece bends in so strongly. 0 can't pass either, because the
  // first angle has to be 0 or less; other bends must start at least 12 percent down.
  const int bend = prof_first_ge(R.poly.angle, 0, right_hollow, 25);
  return R.poly.angle[0] <= 0 && (bend <= 0 || pct(R.poly.x[bend], H - 1) >= 12);
}

bool has_double_rows_below(const GlyphView& view) {
  for (int row = view.H / 2; row < view.H; ++row)
    if (view.G.runs(row) == 2) return true;
  return false;
}

/// The row, in eighths, where the line through a piece meets the side; 0 for one that runs along it.
int row_at_side(const POLYLINE& line, int piece) {
  if (line.dy[piece] == 0) return 0;
  // Eighths keep the fraction in whole numbers. A piece from row 4 at distance 6, with dx 10 and
  // dy -5, gives 32 + 96 = 128, which is row 16. A piece with dy 0 doesn't meet the side and is
  // answered before the division.
  return 8 * line.x[piece] - 8 * line.y[piece] * line.dx[piece] / line.dy[piece];
}

bool has_bar_in_middle(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int first = first_from(ink, H >> 2);
  const int last = last_up_to(ink, H - (H >> 2));
  return ink.y[first] < W / 3 && ink.y[last] < W / 3 && prof_max(ink.y, first, last) > 3 * W / 4;
}

/// A '2' with a flat top is like a 'Z'. None when the top settles nothing.
std::optional<int> tell_from_z(ShapeContext& shape, const GlyphView& view, const TopArc& arc, int votes) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The votes speak for a '2' and run from 0 to 2: one may come from the caller, one from a left
  // side with more white than the right. They decide between kLike2 and kRejected, while an empty
  // answer lets the caller go on.
  votes += pct(area(L.poly), W * H) > pct(area(R.poly), W * H);
  const int a = polyline_longest_piece(L.poly);
  const int b = polyline_longest_piece(R.poly);
  const int left = L.poly.angle[a];
  const int right = R.poly.angle[b];
  if ((std::abs(left) < 8 || std::abs(right) < 8) && has_bar_in_middle(view)) return kLike2;

  SISITS_GLYPH& columns = shape.scratch_glyph2;
  // Shearing by half the difference of the side angles sets the diagonal upright, and the
  // transposed copy then has the columns as rows. One column with ink over more than 88 percent of
  // the height refuses the shape. The shift brings the count from the copy's scale to that of H.
  glyph_shear_64(shape.scratch_glyph, G, (right - left) >> 1);
  glyph_transpose(columns, shape.scratch_glyph);
  glyph_row_ink_build(columns);
  if (pct(columns.ink_poly().y[highest(columns.ink_poly())] << (columns.scale - G.scale), H) > 88) return kRejected;

  const bool overlap = L.poly.x[a] <= R.poly.x[b + 1] && R.poly.x[b] <= L.poly.x[a + 1];
  // The angles are measured from opposite sides, so parallel edges have opposite signs: -40 and 44
  // add up to 4 and count as one diagonal stroke.
  if (overlap && right >= 26 && right <= 59 && std::abs(left + right) <= 7) {
    // This compares how far below the top the right edge meets its side with how far above the
    // bottom the left edge meets its own. At H 30, rows 5 and 28 give 2 * 40 = 80 against 3 * 16 =
    // 48, so the top settles nothing.
    if (2 * row_at_side(R.poly, b) > 3 * (8 * H - row_at_side(L.poly, a))) return {};
    return votes == 0 || arc.is_bar ? kRejected : kLike2;
  }
  const int last = T.poly.x[within(T.poly, frac(H, 51)).last];
  if (polyline_crossing_x_fwd(R.poly, 0, W - last - 1) < 20 * arc.width) return votes > 0 ? kLike2 : kRejected;
  return {};
}

// 3

struct SidesOf3 {
  int left_count = 0;  // hollows on the left
  int upper = 0;       // vertices
  int lower = 0;
  PolylineStretch around;  // the upper one
  bool has_right_notch = false;
};

bool judge_right_of_3(const GlyphView& view, SidesOf3& sides) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (R.poly.x[lowest(R.poly)] > frac(H, 104)) return false;
  sides.has_right_notch = !convex(R.poly);
  if (!sides.has_right_notch) return true;
  // The turns are searched at the inner vertices. A search without a result is raised to 0, so
  // that it can serve as an index and doesn't push the larger row up.
  const int first = std::max(prof_first_le(R.poly.turn, 1, R.poly.pieces - 1, 0), 0);
  const int last = std::max(prof_last_le(R.poly.turn, 1, R.poly.pieces - 1, 0), 0);
  if (std::max(R.poly.x[first], R.poly.x[last]) > frac(H, 77)) return false;
  const PolylinePeaks dents = bays(R);
  if (dents.count == 0) return true;
  const int dent = dents.at[0];
  const int place = pct(R.poly.x[dent], H);
  if (dents.count > 1 || place < 20 || place > 55 || pct(R.poly.y[dent], W) > 60) return false;
  const int below = valley(R.poly, dent).last;
  return R.poly.angle[below] < 36 || pct(R.poly.x[below], H) >= 58;
}

bool judge_left_of_3(const GlyphView& view, SidesOf3& sides) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks hollows = bays(L);
  if (hollows.count == 0 || hollows.count > 2) return false;
  sides.left_count = hollows.count;
  sides.upper = hollows.at[0];
  sides.around = valley(L.poly, sides.upper);
  const int place = pct(L.poly.x[sides.upper], H);
  if (hollows.count == 1) {
    // One hollow on the left is too little by itself. It takes a notch on the right, found by
    // judge_right_of_3, or a quarter of the columns with three runs, as the strokes of a '3' make.
    if (!sides.has_right_notch && Gt.share(3) < 25) return false;
    const int notch = prof_first_le(L.poly.turn, 1, L.poly.pieces - 1, 0);
    return pct(L.poly.x[notch < 0 ? L.poly.pieces : notch], H) >= 30 && place >= 30 && place <= 65;
  }
  const int p = sides.upper;
  const int q = sides.lower = hollows.at[1];
  // The last test limits how far the middle stroke may stand out beyond the top one. At W 20, a
  // middle at distance 2 and a top at 6 differ by -4, or -20 percent, and are refused.
  if (place > 40 || pct(L.poly.x[sides.around.last], H) > 60 || pct(L.poly.y[p], W) < 36 || pct(L.poly.x[q], H) < 40 ||
      pct(L.poly.y[q], W) < 50 || pct(prof_min(L.poly.y, p, q) - prof_min(L.poly.y, 0, p), W) < -15)
    return false;
  return runs_of_rows(G, L.poly.x[p], L.poly.x[q] - L.poly.x[p]).bin_share[3] == 0;
}

/// The width of the top or bottom, 0 when it isn't round.
int width_of_arc(const SIDE_PROFILE& side, int height) {
  const PolylineStretch arc = within(side.poly_c, frac(height, 51));
  return convex(side.poly_c, arc.first, arc.last) ? arc.length : 0;
}

/// The middle stroke of a '3' whose hollows have run together: white on both sides of it leads to the right.
bool has_hidden_middle(const GlyphView& view, const SidesOf3& sides) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const auto& [first, last, length] = sides.around;
  if (mean_slope(line, first, last) < -10 || pct(length, H) < 25) return false;
  const int triple = prof_first_ge(Gt.row_crossings.values, 0, W - 1, 3);
  const int columns = triple < 0 ? W : triple;
  // The walks start halfway into the columns before the first one with three runs. If that is
  // column 8, half is 4, and the hollow must be deeper than 4 for the start to lie in its white.
  const int half = columns >> 1;
  if (pct(columns, W) < 20 || half >= line.y[sides.upper]) return false;

  const int above = std::max(prof_last_le(line.y, 0, sides.upper, half), 0);
  if (pct(line.x[above], H) < 20) return false;
  const GlyphPoint up = glyph_edge_walk(G, {line.x[above + 1], half}, EdgeWalk::up_right);
  if (up.col < W >> 1 || L.values[up.row] >= up.col || pct(up.row, H) > 30 || up.row == 0 || up.col == W - 1)
    return false;
  const int behind = prof_first_le(line.y, sides.upper, line.pieces, half);
  // The vertex before the edge returns to that column is still beside the white, so the walk down
  // starts there. It has to sink by a row or more and end in the right half, short of the last
  // column.
  const int start = line.x[(behind < 0 ? line.pieces : behind) - 1];
  const GlyphPoint down = glyph_edge_walk(G, {start, half}, EdgeWalk::down_right);
  return down.col >= W >> 1 && down.row - start >= 1 && down.col != W - 1;
}

// 4

bool has_runs_of_4(const GlyphView& view) {
  const SISITS_GLYPH& G = view.G;
  return G.share(1) >= 31 && G.share(1) <= 92 && G.mean(1) >= 36 && G.mean(1) <= 80 && G.share(2) >= 8 &&
         G.share(2) <= 70 && G.mean(2) >= 26 && G.mean(2) <= 72 && G.share(0) == 0 && G.share(4) == 0 &&
         view.Gt.share(4) == 0;
}

bool has_hollow(const SIDE_PROFILE& side) { return depth_of_bays(side) != 0; }

/// One whose triangle has run full of ink.
bool is_solid_4(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  for (const SISITS_GLYPH* glyph : {&G, &Gt})
    if (glyph->share(1) < 91 || glyph->share(1) + glyph->share(2) < 99) return false;
  // The tip is where the left side comes out farthest. It must lie in the lower half, with an
  // almost straight edge of -45 to -25 leading to it, as on the outline of a filled triangle.
  const int tip = lowest(L.poly);
  const int slope = mean_slope(L.poly, 0, tip);
  if (has_hollow(L) || L.poly.x[tip] <= H >> 1 || L.poly.y[L.poly.pieces] == 0 || slope < -45 || slope > -25 ||
      mean_slope_dev(L.poly, 0, tip, slope) > 5)
    return false;
  if (has_hollow(R) || prof_max(R.poly.y, 0, R.poly.pieces) > W >> 2) return false;
  for (const SIDE_PROFILE* side : {&T, &B})
    if (has_hollow(*side) || side->poly.x[lowest(side->poly)] <= W >> 1 || side->poly.y[side->poly.pieces] == 0)
      return false;
  return true;
}

struct BarOf4 {
  int vertex = 0;   // of the ink
  int row = 0;      // where it is heaviest
  int end_row = 0;  // below its left part
  int stem = 0;     // the column where the stem comes out of it
  int left_dent = 0;
};

bool find_bar(const GlyphView& view, BarOf4& bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  bar.vertex = highest(ink);
  bar.row = ink.x[bar.vertex];
  const int place = pct(bar.row, H);
  if (place < 50 || place > 82 || G.mean(2) >= place || (G.share(3) > 5 && G.mean(3) < place - 15)) return false;

  const POLYLINE& line = B.poly;
  int stem = lowest(line);
  if (stem == 0) return false;
  // The search goes left from the foot of the stem to a steep piece, whose upper end is the corner
  // under the bar. If the piece before is steeper still, the corner is one vertex further on.
  while (line.angle[stem] >= -40)
    if (--stem < 1) return false;
  if (stem > 1 && line.angle[stem - 1] < line.angle[stem]) --stem;
  const int rows = line.y[stem];
  for (int k = stem - 1; k >= 0; --k)
    if ((line.angle[k] >= 31 && line.dy[k] > 1) || line.y[k] < frac(rows, 90)) return false;

  // Row H - rows is the first with white below the bar: at H 40 and 10 rows of white, it is row
  // 30. The bar is what lies above it.
  bar.end_row = H - rows;
  bar.stem = line.x[stem];
  if (G.ink(bar.end_row) < div_round_or_self(G.ink(H >> 2), 3) || bar.stem > frac(W, 115) || rows < frac(H, 13) ||
      rows > H >> 1)
    return false;
  // With fewer than 3 columns before the stem a slope says little, so the two heights are compared
  // directly.
  if (bar.stem >= 3) {
    const int slope = mean_slope(line, 0, stem);
    if (slope < -20 || slope > 25) return false;
  } else if (std::abs(rows - line.y[0]) > frac(line.y[0], 26)) {
    return false;
  }
  if (pct(prof_min(line.y, 0, stem), rows) < 70) return false;
  if (glyph_edge_walk(G, {bar.end_row, bar.stem}, EdgeWalk::up_right).row < bar.row) return false;
  const PolylinePeaks dents = bays(B);
  const int dent = dents.at[0];
  return dents.count == 0 ||
         (dents.count == 1 && (dent <= stem || B.poly_a.x[dent] >= frac(W, 77) || B.poly_a.y[dent] <= 1));
}

bool has_plain_left(const GlyphView& view, BarOf4& bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (row_crossings_in_window(Gt, {0, 0, W - 1, bar.end_row}).bin_share[3] > 15) return false;
  const PolylinePeaks dents = bays(L);
  // This completes the record begun by find_bar; opening_of_4 reads it, so it must be called after
  // this.
  bar.left_dent = dents.at[0];
  return dents.count == 0 ||
         (dents.count == 1 && (L.poly_a.x[bar.left_dent] >= bar.end_row || L.poly_a.y[bar.left_dent] <= 2));
}

/// Answers how deep the triangle is open to the right, in percent of the width; none when it is no '4'.
std::optional<int> opening_of_4(const GlyphView& view, const BarOf4& bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(R);
  int opening = 0;
  if (dents.count == 0) {
    const int dent = bar.left_dent;
    if (dent > 0 && L.poly_a.x[dent] > bar.end_row && L.poly_a.y[dent] > frac(W, 26)) return {};
    if (mean_slope(R.poly, 0, first_from(R.poly, bar.end_row)) < -15) return {};
  } else {
    const int dent = dents.at[0];
    if (depth_of_bays(R) > frac(W, 58)) return {};
    if (R.poly_a.x[dent] < bar.end_row) {
      const int row = R.poly_a.x[valley(R.poly_a, dent).last];
      // A triangle open at the top shows as one run down to the end of the dent and two runs from
      // there to the bar. Otherwise the opening stays 0, which is a valid answer, unlike none.
      if (runs_of_rows(G, 0, row).bin_share[1] >= 81 && runs_of_rows(G, row, bar.end_row - row).bin_share[2] >= 21)
        opening = pct(R.poly_a.y[dent], W - 1);
    }
    if (R.poly_a.angle[dent - 1] > 80) return {};
  }
  const int far = prof_last_ge(R.poly.y, 0, first_from(R.poly, bar.row), W >> 1);
  if (far > 0 && pct(R.poly.x[far], H) > 40 && mean_slope(R.poly, 0, far) < 15) return {};
  return opening;
}

/// The left edge of the triangle, down to its corner.
struct Diagonal {
  int corner = 0;  // vertex of the coarse left side
  int angle = 0;
  int slope = 0;  // of the finer side
};

std::optional<Diagonal> find_diagonal(const GlyphView& view, const BarOf4& bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int start = first_from(L.poly, bar.row);
  int far = prof_argmax(L.poly.y, start, L.poly.pieces);
  if (L.poly.angle[far] < -30) --far;
  // The sharpest turn from the bar's row to the farthest vertex is the tip. Stepping back may have
  // moved far before start, and the max keeps the range from running backwards.
  const int tip = prof_argmin(L.poly.turn, start, std::max(start, far));
  Diagonal diagonal{.slope = mean_slope(L.poly, 0, tip)};

  const POLYLINE& line = L.poly_c;
  // The coarse side numbers its vertices differently, so the tip is carried over by its row. From
  // there the corner moves up while it is more than a quarter of the width in.
  int corner = last_up_to(line, L.poly.x[tip]);
  while (corner > 0 && line.y[corner] > W >> 2) --corner;
  if (pct(line.x[corner], H) < 40) return {};
  diagonal.angle = line.angle[0];
  if (!concave(line, 0, corner) || corner == 1) {
    const int bend = prof_argmax(line.turn, 1, corner - 1);
    const int place = pct(line.x[bend], line.x[corner]);
    // A strong bend 31 to 69 percent of the way down splits the edge into two strokes when the
    // part below it doesn't lean in. The corner then moves to the bend, and the piece before it
    // gives the angle.
    if (corner > 1 && line.turn[bend] > 30 && place >= 31 && place <= 69 && mean_slope(line, bend, corner - 1) < 3) {
      corner = bend;
      diagonal.angle = line.angle[bend - 1];
    } else {
      const int longest = prof_argmax(line.dx, 0, corner);
      if (pct(line.dx[longest], H) < 35) return {};
      diagonal.angle = line.angle[longest];
    }
    if (diagonal.angle < -52 || diagonal.angle > 2) return {};
  }
  diagonal.corner = corner;
  if (mean_slope_dev(line, 0, corner, vector_angle(0, line.y[0], line.x[corner], line.y[corner])) > 19) return {};
  return diagonal;
}

bool has_leaning_left(const GlyphView& view, const BarOf4& bar, const Diagonal& diagonal, int opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const bool is_open_above = pct(depth_of_bays(T), H) > 20;
  if (diagonal.corner == 1) {
    if (diagonal.angle >= -4 && opening > 5) return false;
    if (diagonal.angle > -15 && (opening > 15 || (pct(H, W) < 200 && !is_open_above))) return false;
  }
  // The wider the glyph, the more the sides must lean: W 20 and H 30 ask for a sum of -360 / 30 =
  // -12 or less. A right side that comes out farthest near the bar, as the bar's end does, eases
  // this to a quarter, here -3.
  int most = -18 * W / H;
  const int nearest = prof_argmin(R.poly.y, first_from(R.poly, H / 3), R.poly.pieces);
  if (pct(std::abs(R.poly.x[nearest] - bar.row), H) < 10) most = div_round_or_self(most, 4);
  return diagonal.slope + mean_slope(R.poly, 0, first_from(R.poly, H >> 1)) <= most || is_open_above || opening >= 5;
}

}  // namespace

int sisits_rule31(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  HollowsOf2 hollows;
  if (G.share(0) != 0 || 64 * H / W > 200 || !find_hollows(view, hollows)) return kRejected;
  const std::optional<TopArc> arc = find_top_arc(view);
  if (!arc || !has_foot_of_2(view, R.poly.x[hollows.right]) || !has_slopes_of_2(view, hollows.right)) return kRejected;
  if (arc->slope < 18) {
    // A flat top is compared with a 'Z'. The vote is 1 when two runs are common enough and all
    // such rows are in the upper half, where the arc of a '2' ends.
    const int votes = G.share(2) > 5 && !has_double_rows_below(view);
    if (const std::optional<int> answer = tell_from_z(shape, view, *arc, votes)) return *answer;
  }
  if (arc->is_bar) return kLike2;
  const int first = L.poly.x[hollows.left];
  if (runs_of_rows(G, first, H - first).bin_share[2] != 0) shape.rule_variant = 1;
  return '2';
}

int sisits_rule32(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SidesOf3 sides;
  if (Gt.share(3) >= 21 && Gt.mean(3) < 24) return kRejected;
  // The right side goes first, because judge_left_of_3 reads has_right_notch from the record.
  if (!judge_right_of_3(view, sides) || !judge_left_of_3(view, sides)) return kRejected;
  const int top = width_of_arc(T, H);
  const int bottom = width_of_arc(B, H);
  const int ratio = pct(top, bottom);
  if (top == 0 || bottom == 0 || ratio < 50 || ratio > 115) return kRejected;
  if (sides.left_count == 1) return has_hidden_middle(view, sides) ? '3' : kRejected;
  const int middle = pct(L.poly.x[prof_argmin(L.poly.y, sides.upper, sides.lower)], H);
  return middle >= 30 && middle <= 60 ? '3' : kRejected;
}

int sisits_rule33(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (pct(view.W, view.H) > 140) return kRejected;
  if (!has_runs_of_4(view)) return is_solid_4(view) ? '4' : kRejected;
  BarOf4 bar;
  if (!find_bar(view, bar) || !has_plain_left(view, bar)) return kRejected;
  const std::optional<int> opening = opening_of_4(view, bar);
  // The diagonal is looked for once the right side has been accepted; an empty opening leaves it
  // empty too, so one test below covers both.
  const std::optional<Diagonal> diagonal = opening ? find_diagonal(view, bar) : std::nullopt;
  if (!diagonal || !has_leaning_left(view, bar, *diagonal, *opening)) return kRejected;
  const POLYLINE& ink = view.G.ink_poly();
  const int below = valley(ink, bar.vertex).last;
  const int row = ink.x[below];
  if (below < ink.pieces && profile_plateau_test(view.G, {row, row + 1, row + 1, view.H - 1, 1}))
    shape.rule_variant = 1;
  return '4';
}

}  // namespace tevk
