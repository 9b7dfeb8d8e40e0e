/*
 * Tells '5', '6' and '7' from letters and digits of similar outline, and answers with a set of
 * characters where the shape leaves more than one open. sisits_rule34 takes one hollow on each
 * side, then bar and bowl, and weighs them against an 's'. sisits_rule35 passes one VotesOf6
 * through its tests, which collect points for a 'b' on the way, then measures the bowl in
 * scratch_glyph and looks for an accent. sisits_rule36 is a row of plain tests. The records are
 * filled in the order of the calls, and later tests rely on their vertices and rows.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

int double_rows(const SISITS_GLYPH& glyph, int from, int to) {
  int count = 0;
  // The row to is left out, and an empty range counts 0.
  for (int row = from; row < to; ++row) count += glyph.runs(row) == 2;
  return count;
}

// 5

constexpr int kLike5 = any_of("sS5");

bool judge_left_of_5(const GlyphView& view, SideBay& left) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!find_only_bay(L, left)) return false;
  const int place = pct(left.row, H);
  if (row_crossings_in_window(Gt, {0, left.row, W - 1, H - 1}).bin_share[2] > 30 || place < 40 || place > 85)
    return false;
  if (pct(L.poly.x[left.first], H) < 20 || pct(L.poly.x[left.first + 1], H) < 30) return false;
  const int start = prof_first_le(L.poly.y, 0, left.first + 1, frac(W, 96));
  if (!convex(L.poly, start, left.first + 1) || left.depth == W) return false;
  return pct(L.poly.x[left.last] - L.poly.x[left.first], H) < 41 || left.slope <= 30;
}

bool judge_right_of_5(const GlyphView& view, const SideBay& left, SideBay& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!find_only_bay(R, right)) return false;
  // At H 40, a left hollow in row 24 and a right one in row 12 have their middle at row 18, 45
  // percent down, inside the 25 to 60 allowed.
  const int middle = pct((left.row + right.row) / 2, H);
  const int place = pct(right.row, H);
  if (middle < 25 || middle > 60 || place < 5 || place > 45 || pct(R.poly.x[right.last], H) < 20) return false;
  const int end = R.poly.x[right.last - 1];
  return pct(end, H) <= 70 && convex(R.poly_c, last_up_to(R.poly_c, end), R.poly_c.pieces) && right.slope <= 25 &&
         pct(std::abs(right.depth - left.depth), W) <= 50 && pct(left.depth, W) >= 50 && pct(right.depth, W) >= 25;
}

/// The bar above and the bowl below.
struct EndsOf5 {
  int lead = 0;  // the columns before the bar
  int top_slope = 0;
  int bottom_slope = 0;
};

bool judge_bar(const GlyphView& view, EndsOf5& ends) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly;
  const int first = prof_first_le(line.y, 0, line.pieces, frac(H, 32));
  const int last = prof_last_le(line.y, 0, line.pieces, (H + 2) >> 2);
  if (pct(line.x[last] - line.x[first], W) < 35) return false;
  ends.top_slope = mean_abs_slope(line, first, last);
  ends.lead = line.x[std::max(prof_first_le(line.y, 0, line.pieces, frac(H, 51)) - 1, 0)];
  const PolylinePeaks dents = bays(T);
  if (dents.count == 0) return mean_slope(line, first, last) <= 11 && ends.top_slope < 31;
  for (int i = 0; i < dents.count; ++i) {
    const int k = dents.at[i];
    // A dent within the bar is judged by its depth, one outside by its place: it must be in the
    // first 30 percent of the width, before the bar.
    if (k > first && k < last ? pct(line.y[k], H) > 10 : pct(line.x[k], W) > 30) return false;
  }
  return true;
}

bool judge_bowl(const GlyphView& view, EndsOf5& ends) {
  const int level = (view.H + 1) >> 1;
  const PolylineStretch bowl = within(view.B.poly, level);
  if (pct(bowl.length, view.W) < 60) return false;
  ends.bottom_slope = mean_abs_slope(view.B.poly, bowl.first, bowl.last);
  // Width and slope come from the finer line, while roundness is judged on the coarse one, where
  // small steps along the edge don't break the curve.
  const PolylineStretch coarse = within(view.B.poly_c, level);
  return convex(view.B.poly_c, coarse.first, coarse.last);
}

bool has_third_column(const GlyphView& view) {
  const POLYLINE& ink = view.Gt.ink_poly();
  const int tallest = highest(ink);
  // The rows of Gt are the glyph's columns, so this asks for a column near the middle that is
  // inked from top to bottom.
  return ink.y[tallest] == view.H && ink.x[tallest] > frac(view.W, 51) && ink.x[tallest] < frac(view.W, 77) &&
         peaks(ink).count > 2;
}

/// The corner below the bar tells a '5' from an 's'. None when it settles nothing.
std::optional<int> judge_corner(const GlyphView& view, const SideBay& left, int upper_share, int lower_share) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (line.angle[0] > -30) return segment_straight_angle(L, 0, left.first) == 0 || upper_share >= 10 ? kLike5 : '5';
  if (line.angle[0] < -70 && line.turn[1] >= 65) {
    if (upper_share >= 10) return kLike5;
    return H >= W || lower_share != 0 ? '5' : kLike5;
  }
  const int corner = prof_first_ge(line.angle, 0, left.vertex, 30);
  if (corner <= 0) return {};
  const int start = prof_last_le(line.angle, 0, corner, -50) + 1;
  if (start >= corner) return kRejected;
  const int bend = mean_slope_dev(line, start, corner, angle(line, start, corner));
  if (bend >= 23 && (bend > 25 || upper_share != 0)) return kRejected;
  const int turn = line.turn[corner];
  if (line.angle[corner] + turn > 160) return '5';
  // Two turns close together make one corner and are added; a long piece between them keeps them
  // apart. A turn of 40 after one of 20 makes 60, over the 55 asked for, and gives kLike5 if the
  // piece is steeper than 40.
  const int before = line.dx[corner - 1] > frac(H, 15) ? 0 : line.turn[corner - 1];
  if (turn > 70 || (turn + before > 55 && line.angle[corner] > 40) || prof_first_ge(line.angle, 0, left.vertex, 70) > 0)
    return kLike5;
  return {};
}

int tell_from_s(const GlyphView& view, const SideBay& left, const SideBay& right, const EndsOf5& ends) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int bend = left.slope - right.slope;
  if (bend > 60 || has_third_column(view)) return kRejected;
  const int doubles = double_rows(G, 0, right.row);
  // Neither divisor can be 0: judge_right_of_5 wants its hollow at least 5 percent down, and
  // judge_left_of_5 refuses one lower than 85 percent.
  const int upper_share = pct(doubles, right.row);
  const int lower_share = pct(double_rows(G, left.row, H), H - left.row);
  if (upper_share > 75 || (doubles >= 3 && ends.top_slope >= 21 && ends.bottom_slope - ends.top_slope < 10))
    return kRejected;
  // With few rows of two runs above and below, the hollows decide. A right one of area 12 against
  // a left one of 30 is 40 percent, less than half, and makes a '5'.
  if (upper_share < 15 && lower_share < 15 &&
      pct(area(R.poly, right.first, right.last), area(L.poly, left.first, left.last)) < 50)
    return '5';
  if (W < 14 || pct(ends.lead, W) > 16) return kLike5;
  if (const std::optional<int> answer = judge_corner(view, left, upper_share, lower_share)) return *answer;
  if (R.poly.angle[0] > 0 && L.poly.angle[L.poly.pieces - 1] > 0) return kLike5;
  return bend >= 0 ? kRejected : kLike5;
}

// 6

constexpr int kAcuteO = 211;

/// What speaks for a 'b', of four, and whether something speaks against a '6'.
struct VotesOf6 {
  int for_b = 0;
  bool against_6 = false;
};

struct EndsOf6 {
  int top = 0;  // where it ends on the right, in percent of the width
  int bottom_slope = 0;
  int bowl_width = 0;
};

bool judge_left_of_6(const GlyphView& view, VotesOf6& votes) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!convex(L.poly_c) || depth_of_bays(L) != 0) return false;
  votes.against_6 =
      L.poly.angle[last_up_to(L.poly, 2)] > -2 || pct(L.poly.x[prof_argmin_back(L.poly.y, 0, L.poly.pieces)], H) > 95;
  // A left side that isn't upright earns no point, so the four for a 'b' are out of reach. What
  // speaks against a '6' is therefore final here, while an upright side may go on with it.
  if (mean_abs_slope(L.poly) >= 15 || std::abs(mean_slope(L.poly)) >= 10) return !votes.against_6;
  ++votes.for_b;
  return true;
}

bool judge_ends_of_6(const GlyphView& view, EndsOf6& ends, VotesOf6& votes) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int top = prof_last_le(T.poly.y, 0, T.poly.pieces, H / 3);
  ends.top = pct(T.poly.x[top], W);
  votes.against_6 |= ends.top < 50;
  votes.for_b += ends.top >= 16 && ends.top <= 34;
  if (ends.top == 0 || !convex(T.poly, 0, top)) return false;

  ends.bottom_slope = mean_abs_slope(B.poly);
  votes.against_6 |= ends.bottom_slope < 11;
  votes.for_b += ends.bottom_slope < 25;
  ends.bowl_width = B.poly.x[prof_last_le(B.poly.y, 0, B.poly.pieces, H >> 1)];
  return pct(ends.bowl_width, W) >= 65 && convex(B.poly_c, 0, last_up_to(B.poly_c, ends.bowl_width));
}

/// The white between the bowl and the top, open to the right.
struct OpeningOf6 {
  bool is_bay = false;
  int row = 0;
  int end_row = 0;  // how high it reaches inside
  int upper = 0;    // vertices of the right side
  int lower = 0;
};

bool find_opening(const GlyphView& view, OpeningOf6& opening, VotesOf6& votes) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  if (all.count > 1) return false;
  opening.is_bay = all.count == 1;
  // This is the piece that leads to the first vertex in the right half, where the bowl comes out.
  // Without a hollow it stands in for the opening; a negative value means that the side starts
  // that far out, which leaves no opening.
  const int before_bowl = prof_first_le(R.poly.y, 0, R.poly.pieces, W >> 1) - 1;
  int vertex = before_bowl;
  int depth = 0;
  if (opening.is_bay) {
    vertex = all.at[0];
    depth = R.poly_a.y[vertex];
    const PolylineStretch lips = valley(R.poly, vertex);
    opening.upper = lips.first;
    opening.lower = lips.last;
    if (!convex(R.poly, 0, opening.upper)) return false;
  } else {
    if (vertex < 0 || mean_abs_slope(R.poly, 0, vertex) > 10) return false;
    opening.lower = vertex;
  }
  const int share = pct(depth, W);
  const int ground = pct(R.poly.y[vertex], W);
  votes.against_6 |= share < 15 || ground < 30;
  if (ground >= 66 && share < 10) {
    const int place = pct(R.poly.x[before_bowl], H);
    votes.for_b += place >= 40 && place <= 60;
  }
  opening.row = R.poly.x[vertex];
  if (!convex(R.poly, opening.lower, R.poly.pieces)) return false;
  opening.end_row = share >= 50 ? opening.row : glyph_edge_walk(G, {opening.row, W - depth}, EdgeWalk::up_left).row;
  const CROSSING_PROFILE above = row_crossings_in_window(Gt, {0, 0, W - 1, opening.end_row});
  // Columns with two runs above the opening must be few and lie towards the right, where the end
  // of the upper stroke can hang over.
  if (above.bin_share[2] > 20 || (above.bin_share[2] != 0 && above.bin_mean[2] < 62)) return false;
  const int deepest = prof_argmax_back(R.poly_a.y, 0, R.poly_a.pieces);
  if (!opening.is_bay || R.poly_a.y[deepest] <= 1) return true;
  const int place = pct(R.poly.x[deepest], H);
  return place >= 17 && place <= 52;
}

/// Judges the part below the opening. Answers a measure of the bowl's top, 0 when there is no closed bowl.
int measure_bowl(ShapeContext& shape, const GlyphView& view, const OpeningOf6& opening, const EndsOf6& ends) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int top_corner = polyline_crossing_x_fwd(L.poly, 0, 0);
  const int corners = pct(top_corner, polyline_crossing_x(L.poly, 0, 0));
  if (top_corner < 300 && corners < 40) return 0;

  SISITS_GLYPH& bowl = shape.scratch_glyph;
  // Gt has the columns as rows, so the left side of this crop is the bowl seen from above, and its
  // distances are rows below the opening.
  glyph_crop(bowl, Gt, {0, opening.row, W - 1, H - 1});
  glyph_row_crossings(bowl);
  if (bowl.share(2) < 15 || bowl.share(3) > 20 || bowl.share(4) > 0 || bowl.mean(2) < 30 || bowl.mean(2) > 70) return 0;

  // A reference, so that it shows the profile as rebuilt in each pass of the loop.
  const SIDE_PROFILE& top = bowl.left_profile;
  int level = (H - opening.end_row) >> 1;
  // The first pass takes the bowl as it is, the second after side_profile_bumps has worked on it.
  // A hollow that is shallow or narrow enough leaves the loop to be measured; one that still fails
  // in the second pass answers 0.
  for (const bool mended : {false, true}) {
    side_profile_build(bowl, GlyphSide::left);
    const PolylinePeaks hollows = bays(top);
    if (hollows.count == 0) return 100;
    if (hollows.count == 1) {
      const int hollow = hollows.at[0];
      const int depth = top.poly.y[hollow];
      if (depth <= level) break;
      PolylineStretch around = valley(top.poly, hollow);
      const int doubles = double_rows(G, 0, opening.row);
      if (around.last < top.poly.pieces && mean_abs_slope(top.poly, around.last, top.poly.pieces) < 20 && corners < 150)
        return 0;
      const int fall = prof_first_le(top.poly.angle, around.first, around.last, -50);
      if (fall >= 1) around.last = fall;
      const int width = pct(top.poly.x[around.last] - top.poly.x[around.first], ends.bowl_width);
      if (width > 12) {
        const int half = bowl.width >> 1;
        const int column = top.poly.x[hollow];
        // The new level counts in the second pass, which measures from the hollow and no longer
        // from the end of the opening.
        level = (H - column) >> 1;
        const int before = prof_last_le(top.values, 0, column, half);
        const int behind = prof_first_le(top.values, column, top.count - 1, half);
        // The gap is the number of columns between the two where the bowl's top is again within
        // half its height: 5 and 11 leave 5 columns.
        const int gap = (behind < 0 ? bowl.height : behind) - before - 1;
        if (pct(gap, ends.bowl_width) > 12 && corners >= 201 && doubles <= 1 && ends.top >= 71 &&
            pct(ends.bowl_width, W) >= 90 && mean_abs_slope(B.poly) < 30)
          return 0;
      }
      if (width < 31 && pct(R.poly.x[opening.upper], H) < 16 && doubles == 0) break;
    }
    if (mended || !side_profile_bumps(bowl, GlyphSide::left, false)) return 0;
  }
  // The 1 added keeps a perfectly flat top apart from the 0 that stands for failure.
  return mean_abs_slope(top.poly, last_up_to(top.poly, W >> 1), top.poly.pieces) + 1;
}

/// An accent over an 'o' narrows the ink above; answers what it may be, none for a plain '6'.
std::optional<int> find_accent(const POLYLINE& ink) {
  const int neck = prof_argmin_back(ink.y, 1, ink.pieces - 1);
  const int fall = prof_first_le(ink.angle, neck, ink.pieces, -1);
  // A neck of 3 over a body whose ink stays at 15 or more is 20 percent, less than 27, and points
  // to an accent. If the ink doesn't shrink again before the last piece, there is no body to
  // compare with.
  if (fall < 0 || fall >= ink.pieces - 1 || pct(ink.y[neck], prof_min(ink.y, fall, ink.pieces - 1)) >= 27) return {};
  if (neck < 2) return kAcuteO;
  if (prof_min(ink.turn, 1, neck - 1) > -120) return any_of("\323\3336");
  return {};
}

// 7

bool has_left_of_7(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const int end = last_up_to(line, H >> 1);
  const int tip = prof_argmin_back(line.y, 0, end);
  if (pct(line.y[tip], W) > 30) return false;
  const int stem = prof_first_ge(line.y, tip, end, frac(W, 51));
  if (stem < 1 || line.angle[stem - 1] < (W < 14 ? 50 : 70)) return false;
  // Below the bar the edge must turn back to the left at -70 to -8. One piece that doesn't may
  // come between, if the next leans and starts in the upper half.
  if (line.angle[stem] < -70 || line.angle[stem] >= -7) {
    const int next = line.angle[stem + 1];
    if (stem == line.pieces - 1 || next < -70 || next > -10 || pct(line.x[stem + 1], H) > 50) return false;
  }
  const int foot = first_from(line, frac(H, 115));
  return prof_first_ge(line.turn, stem + 1, foot - 1, 71) < 0;
}

bool has_right_of_7(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int tip = prof_argmin_back(line.y, 0, line.pieces);
  const int place = pct(line.x[tip], H);
  if (place > 50 || (place > 40 && mean_slope(line, 0, tip) < -18)) return false;
  // Below the tip the side must lean in by 13 or more; a glyph at least 1.4 times as high as wide
  // may be steeper.
  if (mean_slope(line, tip, line.pieces) < 13 && pct(H, W) < 140) return false;
  const int middle = prof_first_ge(line.y, tip, line.pieces, frac(W, 45));
  if (middle >= 0 && pct(line.x[middle], H) < 25) return false;
  const int foot = prof_argmax_back(line.y, tip, first_from(line, H - 3));
  const int foot_place = pct(line.x[foot], H);
  if (foot < 0 || foot_place < 59 || (foot_place < 75 && line.angle[foot] < -7)) return false;
  for (int k = tip; k < foot; ++k)
    if (line.angle[k] < -20 || (line.angle[k] > 60 && line.dy[k] > frac(W, 26))) return false;
  return true;
}

bool has_bar_on_top(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly;
  const bool is_narrow = W < 14;
  const int dent = highest(T.poly_a);
  if (dent > 0) {
    const int depth = pct(line.y[dent], H);
    const int place = pct(line.x[dent], W);
    if (depth > 20 || (depth >= 11 && line.y[dent] >= 3 && place >= 26 && place <= 59)) return false;
  } else {
    const POLYLINE& ink = G.ink_poly();
    const int widest = highest(ink);
    if (pct(ink.x[widest], H) > 30 || pct(ink.y[widest], W) < 70) return false;
    if (std::abs(line.angle[polyline_longest_piece(line)]) > (is_narrow ? 25 : 15)) return false;
    const int fall = prof_argmin(line.angle, first_from(line, (W + 2) >> 2), line.pieces - 1);
    if (fall > 0 && line.angle[fall] < 45 && pct(-line.dy[fall], H) > 10) return false;
  }
  // A top that isn't convex was already judged by its dent or slope above and passes. A convex one
  // also needs a level stretch, half the width for a narrow glyph and 70 percent otherwise.
  return !convex(line) || pct(within(line, is_narrow ? 2 : H / 10).length, W) >= (is_narrow ? 50 : 70);
}

}  // namespace

int sisits_rule34(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const SISITS_GLYPH& G = view.G;
  SideBay left;
  SideBay right;
  EndsOf5 ends;
  if (!judge_left_of_5(view, left) || !judge_right_of_5(view, left, right)) return kRejected;
  if (view.Gt.share(4) > 20 || G.share(0) != 0 || G.share(1) + G.share(2) < 85) return kRejected;
  if (!judge_bar(view, ends) || !judge_bowl(view, ends)) return kRejected;
  const int answer = tell_from_s(view, left, right, ends);
  if (answer != kRejected)
    shape.rule_extra = double_rows(G, 0, right.row) << (G.scale + 8) | ((ends.bottom_slope - ends.top_slope) & 255);
  return answer;
}

int sisits_rule35(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  VotesOf6 votes;
  EndsOf6 ends;
  OpeningOf6 opening;
  if (pct(view.H, view.W) < 85 || view.G.share(2) < 15 || !judge_left_of_6(view, votes)) return kRejected;
  if (!judge_ends_of_6(view, ends, votes) || !find_opening(view, opening, votes)) return kRejected;
  const int bowl = measure_bowl(shape, view, opening, ends);
  // The bottom may be up to three times as steep as the measure of the bowl's top: 10 allows 30,
  // and 31 is refused.
  if (bowl == 0 || 3 * bowl < ends.bottom_slope) return kRejected;
  // The 'b' has to come first. One of its four points needs a top that ends at 16 to 34 percent,
  // and an end below 50 also sets against_6, so in the other order this set could not be answered.
  if (votes.for_b == 4) return any_of("b6");
  if (votes.against_6) return kRejected;
  return find_accent(view.G.ink_poly()).value_or('6');
}

int sisits_rule36(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) >= 9 || G.share(2) >= 51 || G.share(3) + G.share(4) >= 16) return kRejected;
  if (!has_left_of_7(view) || !has_right_of_7(view) || !has_bar_on_top(view)) return kRejected;
  if (pct(within(B.poly, H / 5).length, W) >= 61) return kRejected;
  // The division drops the remainder: 29 rows by 10 columns give 2 and a '7', 30 give 3. From
  // there on a '1' is possible too, provided that the right side has hardly a hollow.
  if (H / W < 3) return '7';
  return depth_of_bays(R) > 2 ? kRejected : any_of("17");
}

}  // namespace tevk
