/*
 * Recognises a 'g' in two shapes. sisits_rule20 looks for two bowls or a returning tail around a
 * gap on the right, collecting its findings in a GapOfG that the steps fill and read in a fixed
 * order. sisits_rule21 looks for a closed bowl with a plain tail around a bay on the left, and
 * counts dents on the way to tell the letter from a '9'. Where the shape alone does not settle the
 * matter, both answer a set of characters instead of a single one.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// The same code as the octal escape \234 in sisits_rule21: 2 * 64 + 3 * 8 + 4 = 156.
constexpr int kOpenG = 156;  // with a plain tail

// Counts rows with exactly this number of runs; to itself is not included.
int rows_with_runs(const SISITS_GLYPH& glyph, int from, int to, int runs) {
  int count = 0;
  for (int row = from; row < to; ++row) count += glyph.runs(row) == runs;
  return count;
}

// g with two bowls, or with a tail that comes back

/// The white between bowl and tail.
struct GapOfG {
  int right_bay = 0;  // vertices
  int row = 0;        // of the right bay
  int ground = 0;     // its distance from the right
  int depth = 0;      // in percent of the width
  int middle = 0;     // row
  int left_row = 0;   // of the left bay; 0 for none
  // Set by has_upper_bowl and taken back by judge_left_bays if the left bay is deep.
  bool like_8 = false;
};

bool find_right_bay(const GlyphView& view, GapOfG& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  if (all.count < 1 || all.count > 2) return false;
  const int first = all.at[0];
  // Of two bays the upper one may only be a shallow notch near the top; the last one is taken as
  // the gap.
  if (all.count == 2 && (pct(R.poly.x[first], H) > 25 || pct(R.poly_a.y[first], W) > 35)) return false;
  gap.right_bay = all.at[all.count - 1];
  gap.row = R.poly.x[gap.right_bay];
  gap.ground = R.poly.y[gap.right_bay];
  gap.depth = pct(R.poly_a.y[gap.right_bay], W);
  const int place = pct(gap.row, H);
  if (place < 40 || place > 65 || gap.depth < 20) return false;
  if (pct(H, W) >= 160) return true;
  // The ground counts white places from the right, so W - gap.ground is the innermost white
  // column: width 20 and ground 8 give column 12. In a squat glyph the walk from there may not
  // lead far up and left, as it would if the gap ran on into the bowl.
  const GlyphPoint end = glyph_edge_walk(G, {gap.row, W - gap.ground}, EdgeWalk::up_left);
  return end.row >= gap.row - 2 || end.col >= W - gap.ground - 2;
}

bool has_upper_bowl(const GlyphView& view, GapOfG& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const CROSSING_PROFILE above = row_crossings_in_window(Gt, {0, 0, W - 1, gap.row});
  if (above.bin_share[2] < 14 || above.bin_mean[2] < 25 || above.bin_mean[2] > 65) return false;
  if (prof_first_ge(G.row_crossings.values, gap.row, H - 1, 3) >= 0) return false;
  // No dent in the right side above the gap means that an '8' or 'B' is possible too. The rows
  // with two runs then have to be at least as many above as below.
  gap.like_8 = convex(R.poly, 0, gap.right_bay);
  if (!gap.like_8) return true;
  const int upper = rows_with_runs(G, 0, gap.row, 2);
  return pct(upper, H) >= 10 && rows_with_runs(G, gap.row, H, 2) <= upper;
}

bool find_middle(const GlyphView& view, GapOfG& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  gap.middle = gap.row;
  if (gap.depth >= 40) {
    if (R.values[gap.row] == gap.ground) {
      int first = gap.row;
      while (first > 0 && R.values[first - 1] == gap.ground) --first;
      int last = gap.row;
      while (last < H - 1 && R.values[last + 1] == gap.ground) ++last;
      // A deep gap is often flat at its ground, so the middle of the rows at that same distance is
      // used: rows 18 to 23 give 20.
      gap.middle = (first + last) / 2;
    }
  } else {
    const int half = gap.row / 2;
    // With a shallow gap, the right side above it may not be one smooth arc that stands out
    // furthest in its lower half.
    if (convex(R.poly, 0, first_from(R.poly, half)) && R.poly.x[prof_argmin_back(R.poly.y, 0, gap.right_bay)] >= half)
      return false;
  }
  const int end = glyph_edge_walk(G, {gap.middle, W - gap.ground}, EdgeWalk::down_left).row;
  return pct(end - gap.middle, H) <= 10 && (!convex(L.poly) || mean_abs_slope(L.poly) <= 23);
}

bool judge_left_bays(const GlyphView& view, GapOfG& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(L);
  if (all.count == 0) return true;
  if (all.count > 2) return false;
  const int first = pct(L.poly_a.y[all.at[0]], W);
  // The upper of two bays has to be shallow, and unless it is at most 5 percent deep it may not
  // lie in the top 28 percent.
  if (all.count == 2 && (first > 25 || (first > 5 && pct(L.poly.x[all.at[0]], H) < 28))) return false;
  const int last = all.at[all.count - 1];
  const int depth = pct(L.poly_a.y[last], W);
  // has_tail reads this row, so it has to run after this function.
  gap.left_row = L.poly.x[last];
  if (depth > 10 && pct(gap.left_row, H) < 30) return false;
  const PolylineStretch lips = valley(L.poly, last);
  if (pct(L.poly.x[lips.first], H) < 8 || pct(L.poly.x[lips.last], H) > 93) return false;
  if (pct(gap.middle - gap.left_row, H) > 20) return false;
  if (depth <= 50) return true;
  // A left bay this deep leaves the lower part open on that side, which rules out an '8', and the
  // gap on the right then has to be deep as well.
  gap.like_8 = false;
  return gap.depth >= 50;
}

bool has_round_top(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly;
  const PolylineStretch top = within(line, frac(H, 51));
  const PolylinePeaks dents = peaks(line);
  for (int i = 0; i < dents.count; ++i) {
    const int k = dents.at[i];
    // A dent between the ends of the top may be at most 20 percent deep and has to lie in the
    // right half.
    if (k > top.first && k < top.last && (pct(line.y[k], H) > 20 || pct(line.x[k], W) < 50)) return false;
  }
  return mean_slope(line, top.first, top.last) <= 6;
}

/// A tail that is open below has a single gap there.
bool has_open_tail(const GlyphView& view, int first, int last) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks gaps = bays(B);
  if (gaps.count != 1) return false;
  const int gap = gaps.at[0];
  const PolylineStretch lips = valley(B.poly_a, gap);
  return pct(B.poly_a.y[gap], W) >= 20 && convex(B.poly, first, lips.first) && convex(B.poly, lips.last, last) &&
         lips.length <= frac(W, 77) && B.poly.y[gap] >= W / 5;
}

bool has_tail(const GlyphView& view, const GapOfG& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Starts at the first vertex no higher than the left bay: height 40 and row 24 allow a distance
  // of 15 from the bottom. Without a left bay the row is 0 and the limit is the full height.
  const int first = prof_first_le(B.poly.y, 0, B.poly.pieces, H - gap.left_row - 1);
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, frac(H, 51));
  const bool is_open = !convex(B.poly, first, last);
  if ((is_open && !has_open_tail(view, first, last)) || mean_abs_slope(B.poly) < 10) return false;
  const CROSSING_PROFILE below = row_crossings_in_window(Gt, {0, gap.middle, W - 1, H - 1});
  // An open tail leaves fewer columns with two strokes, and less evenly placed, so its limits are
  // wider than those of a closed one.
  const int mean = below.bin_mean[2];
  return is_open ? below.bin_share[2] >= 15 && mean >= 5 && mean <= 85
                 : below.bin_share[2] >= 20 && mean >= 30 && mean <= 60;
}

// g with a plain tail, like a 9

/// Dents in the right side and in the top, which a '9' hasn't got.
bool judge_right_of_open_g(const GlyphView& view, int& dents) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const PolylinePeaks all = bays(R);
  if (all.count > 2) return false;
  for (int i = 0; i < all.count; ++i)
    if (pct(R.poly_a.y[all.at[i]], W) > 20) return false;
  if (all.count > 0) {
    if (line.angle[0] < 0 && convex(line, 0, first_from(line, frac(H, 38)))) return false;
    if (prof_first_le(line.turn, last_up_to(line, (H + 2) / 4) + 1, all.at[0] - 1, 9) >= 0) return false;
    // Several bays on the right still count as one dent here.
    ++dents;
  }
  if (line.angle[line.pieces - 1] < -5) return false;
  if (mean_slope(line) < 10) {
    const int found = prof_first_le(G.row_crossings.values, H / 2, H - 1, 1);
    const int single = found < 0 ? H : found;
    // With a fairly upright right side, rows with two runs must clearly prevail above the first
    // single-run row of the lower half. 4 such rows below count as 6, so at least 7 are needed
    // above.
    if (3 * rows_with_runs(G, single, H, 2) / 2 >= rows_with_runs(G, 1, single, 2)) return false;
  }
  const int longest = polyline_longest_piece(line);
  return pct(line.dx[longest], H) <= 40 || line.x[longest] >= H / 2 ||
         (line.angle[longest] >= -8 && line.angle[longest] <= 23);
}

/// The white below the bowl on the left.
struct LeftBay {
  int row = 0;
  int ground = 0;
};

std::optional<LeftBay> find_left_bay(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(L);
  if (all.count != 1) return {};
  const int vertex = all.at[0];
  const LeftBay bay{L.poly.x[vertex], L.poly.y[vertex]};
  const int place = pct(bay.row, H);
  if (place < 40 || place > 85 || pct(L.poly_a.x[valley(L.poly_a, vertex).first], H) < 8 ||
      mean_slope(L.poly, 0, vertex) > 14)
    return {};
  if (!convex(R.poly, last_up_to(R.poly, bay.row), R.poly.pieces) || pct(bay.ground, W) < 20) return {};
  const int longest = prof_argmax(L.poly.dx, 0, vertex);
  // One straight, leaning piece over more than 80 percent of the rows above the bay is no bowl.
  if (pct(L.poly.dx[longest], bay.row) > 80 && L.poly.angle[longest] < -8) return {};
  return bay;
}

bool has_even_ends(const GlyphView& view, int& dents) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch top = within(T.poly, frac(H, 51));
  if (top.first < 0) return false;
  const PolylinePeaks all = peaks(T.poly);
  for (int i = 0; i < all.count; ++i) {
    const int k = all.at[i];
    if (k <= top.first || k >= top.last) continue;
    if (pct(T.poly.y[k], H) > 20) return false;
    ++dents;
  }
  const int first = prof_first_le(B.poly.y, 0, B.poly.pieces, (H + 2) / 4);
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, frac(H, 51));
  if (first < 0 || last < 0 || !convex(B.poly, first, last) || mean_slope(B.poly, first, last) > 30 ||
      pct(B.poly.x[first], W) > 40)
    return false;
  // The foot has to be at least half as wide as the top. The floors of 1 keep the divisor from
  // being 0.
  return pct(std::max(B.poly.x[last] - B.poly.x[first], 1), std::max(top.length, 1)) >= 50;
}

bool has_runs_of_open_g(const GlyphView& view, const LeftBay& bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(4) != 0 || G.share(1) + G.share(2) < 75) return false;
  const int upper = rows_with_runs(G, 0, bay.row, 2);
  int lower = 0;
  for (int row = bay.row; row < H; ++row) lower += G.runs(row) > 1;
  if (pct(upper, bay.row) < 25 || lower >= upper) return false;
  if (pct(bay.ground, W) >= 50) return true;
  const GlyphPoint end = glyph_edge_walk(G, {bay.row, bay.ground - 1}, EdgeWalk::down_right);
  // The walk starts in column bay.ground - 1, so one that does not move gives -1. With ground 8,
  // going from row 20, column 7 to row 22, column 9 gives 2 + 1 = 3 and is enough.
  return end.row - bay.row + end.col - bay.ground >= 3 || (lower <= 1 && pct(bay.row, H) >= 70);
}

bool has_closed_bowl(ShapeContext& shape, const GlyphView& view, const LeftBay& bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SISITS_GLYPH& bowl = shape.scratch_glyph;
  // The letter's columns are the rows of this crop, so its right side is the lower edge of the
  // bowl, seen from the row of the bay.
  glyph_crop(bowl, Gt, {0, 0, W - 1, bay.row});
  glyph_row_crossings(bowl);
  if (bowl.share(2) < 15 || bowl.mean(2) < 30 || bowl.mean(2) > 70) return false;
  side_profile_build(bowl, GlyphSide::right);
  const POLYLINE& depths = bowl.right_profile.poly_a;
  const PolylinePeaks hollows = bays(bowl.right_profile);
  if (hollows.count > 1) return false;
  if (hollows.count == 1) {
    const int k = hollows.at[0];
    const PolylineStretch lips = valley(depths, k);
    if (pct(depths.x[k], W) < 45 ||
        (pct(depths.y[k], H) > 15 && pct(lips.length, W) > 15 && mean_slope(depths, lips.first, lips.last) < 20))
      return false;
  }
  const POLYLINE& ink = Gt.ink_poly();
  const PolylinePeaks strokes = peaks(ink);
  int stems = 0;
  for (int i = 0; i < strokes.count; ++i)
    stems += pct(ink.x[strokes.at[i]], W - 1) > 45 && pct(ink.y[strokes.at[i]], H) > 95;
  // A second nearly full column stroke in the right part would be one stem too many.
  return stems <= 1;
}

}  // namespace

int sisits_rule20(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  GapOfG gap;
  // The order matters: find_right_bay sets the row and ground that the next two read, and
  // find_middle sets the middle that judge_left_bays and has_tail need.
  if (!find_right_bay(view, gap) || !has_upper_bowl(view, gap) || !find_middle(view, gap)) return kRejected;
  if (!judge_left_bays(view, gap) || !has_tail(view, gap) || !has_round_top(view)) return kRejected;
  return gap.like_8 ? any_of("gB8") : 'g';
}

int sisits_rule21(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  int dents = 0;
  if (!judge_right_of_open_g(view, dents)) return kRejected;
  const std::optional<LeftBay> bay = find_left_bay(view);
  if (!bay || !has_even_ends(view, dents) || !has_runs_of_open_g(view, *bay) || !has_closed_bowl(shape, view, *bay))
    return kRejected;
  // A dent on the right or in the top settles for the letter; without one both the '9' and the 'g'
  // stay possible.
  return dents != 0 ? kOpenG : any_of("9\234");
}

}  // namespace tevk
