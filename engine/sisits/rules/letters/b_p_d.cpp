/*
 * Reads the outlines and stroke counts of a glyph and decides whether it is a 'b' (or a slanted
 * 'h'), a 'p' or a 'd'. The three rules at the end are chains of tests that reject at the first
 * failure: stroke counts come early, then the place where bowl and ascender or descender meet is
 * searched for on one side, and that row and outline feed the later tests. Slant and variant are
 * written into the shape context on the way, before the last tests have passed, and some tests
 * read them back, so the order of calls matters. The tests for a closed bowl share the scratch
 * glyph.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/letter_parts.h"

namespace tevk {
namespace {

// Searches use kSteep + 1 and -kSteep - 1 as inclusive limits, so a piece of exactly 50 degrees
// does not count as steep.
constexpr int kSteep = 50;  // degrees

/// The longest straight run of an outline.
PolylineStretch stem_of(const POLYLINE& line) { return profile_jump_scan(line, kOwnSlope, 15, true); }

// b

bool has_runs_of_b(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Rows with one stroke have to lie on average in the upper half (5 to 47 percent down) and rows
  // with two in the lower (48 to 84): ascender above, bowl below.
  return pct(H, W) >= 85 && G.share(1) >= 16 && G.share(1) <= 69 && G.mean(1) >= 5 && G.mean(1) <= 47 &&
         G.share(2) >= 26 && G.share(2) <= 89 && G.mean(2) >= 48 && G.mean(2) <= 84 && G.share(3) < 22 &&
         G.share(4) == 0 && G.share(0) < 5 && !(Gt.share(3) >= 16 && Gt.mean(3) > 45);
}

/// Answers the row where the bowl begins; 0 when there is none.
int find_bowl_of_b(const GlyphView& view, Recess& recess) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const std::optional<Recess> found = find_recess(R.poly);
  // Everything on the right below the recess has to be one convex arc, the bowl.
  if (!found || !found->is_plain || !convex(R.poly, found->last, R.poly.pieces)) return 0;
  recess = *found;
  const int row = R.poly.x[recess.last];
  if (runs_of_rows(G, 0, row).bin_share[2] > 5 || runs_of_rows(G, row, H - row).bin_share[2] < 38) return 0;
  // The middle third of the bowl is looked at alone, because a third stroke there speaks against a
  // 'b' more than one near its top or bottom.
  const int third = (H - row) / 3;
  if (runs_of_rows(G, row + third, third).bin_share[3] >= 36 || row > 3 * H / 5 || row < H / 6 ||
      R.poly.x[recess.first] > H / 7 || R.poly.y[recess.last] < W / 3 || recess.first == recess.last)
    return 0;
  return row;
}

bool has_plain_stem(const GlyphView& view, const Recess& recess, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Left and right distances change in opposite directions when a stroke leans, so the two slopes
  // cancel if its sides are parallel: -8 on the left and 8 on the right give 0. A sum of 16 or
  // more means that the ascender narrows downwards.
  if (mean_slope(R.poly, recess.first, recess.last) + stem >= 16 || stem < -30 || pct(area(L.poly_a), H * W) >= 16)
    return false;
  const PolylinePeaks dents = bays(L);
  return dents.count == 0 || (dents.count == 1 && L.poly_a.y[dents.at[0]] <= W / 3);
}

bool has_ascender_on_left(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(area(T.poly_a), H * W) > 10) return false;
  const int dent = highest(T.poly_a);
  const int rows = T.poly.y[dent];
  if (T.poly_a.y[dent] <= 1) return true;
  if (T.poly_a.x[dent] > W / 3 && rows > H / 2) return false;
  // A dent down to two thirds of the height is accepted at once. With H = 30 that is row 20; at
  // row 21 the glyph must also be nearly free of third strokes, in the columns and in the rows 56
  // to 79 percent down.
  return 3 * rows <= 2 * H || (!(G.share(3) > 8 && G.mean(3) >= 56 && G.mean(3) <= 79) && Gt.share(3) <= 8);
}

/// A gap in the bottom may be that of an 'h'. None when it has no place in a 'b' either.
std::optional<int> judge_bottom_of_b(ShapeContext& shape, const GlyphView& view, int bowl_row,
                                     const PolylineStretch& stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks gaps = bays(B);
  if (gaps.count == 0) {
    // A short straight stretch on a convex left side that comes outwards on its way down is a
    // curve, not a stem.
    const bool is_bent = pct(stem.length, H) < 70 && convex(L.poly) && mean_slope(L.poly, 0, stem.last) < -7;
    if (is_bent) return {};
    return 'b';
  }
  const int first = gaps.at[0];
  // Of two gaps the first is tolerated only as a speck: one pixel deep, at least three rows above
  // the lower edge and in the left quarter.
  if (gaps.count > 2 || (gaps.count == 2 && (B.poly_a.y[first] >= 2 || B.poly.y[first] <= B.poly_a.y[first] + 1 ||
                                             B.poly.x[first] >= W / 4)))
    return {};
  const int gap = gaps.at[gaps.count - 1];
  const int depth = pct(B.poly_a.y[gap], H);
  if (depth > 30) return {};
  const GlyphPoint start{H - B.poly_a.y[gap] - 1, B.poly.x[gap]};
  // Follows the edge of the gap upwards and to the right. If it climbs most of the way to the
  // start of the bowl, the white runs up between two legs.
  const GlyphPoint end = glyph_edge_walk(G, start, EdgeWalk::up_right);
  if (end.row < H - frac(start.row - bowl_row, 90) && end.col > start.col) {
    // The slant has been stored by the caller before this point. Since has_plain_stem() refuses
    // stems beyond 30 degrees, an 'h' comes out only for slants from 16 to 30.
    if (shape.rule_slant < 16) return {};
    shape.rule_variant = 4;
    return 'h';
  }
  // Depths of 26 to 30 percent got this far only for the sake of the 'h'; a 'b' ends at 25, and a
  // gap deeper than 5 percent has to lie in the left 45 percent of the width.
  if (glyph_edge_walk(G, start, EdgeWalk::up_left).row < frac(H, 77) || depth > 25 ||
      (depth > 5 && pct(start.col, W - 1) > 45))
    return {};
  return 'b';
}

/// A flat bottom must not be wider than the bowl.
bool has_round_bottom(const GlyphView& view, int bowl_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch foot = within(B.poly, H - bowl_row);
  // The width is compared only if the bottom is flat and the right side comes nearest to its edge
  // in the lowest quarter; otherwise the shape is round enough.
  if (mean_abs_slope(B.poly, foot.first, foot.last) >= 10 ||
      R.poly.x[prof_argmin_back(R.poly.y, 0, R.poly.pieces)] <= 3 * H / 4)
    return true;
  const int middle = (H + bowl_row) / 2;
  // Counts columns, with one to spare. With W = 20 and 1 and 2 white columns beside the middle of
  // the bowl, 17 remain and 18 are allowed, so a foot of length 17 passes and one of 18 fails.
  return foot.length + 1 <= W - R.values[middle] - L.values[middle] + 1;
}

// p

bool has_runs_of_p(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The reverse of the 'b': rows with two strokes lie higher on average than rows with one, since
  // the bowl is above and the bare stem below.
  return G.share(1) >= 16 && G.share(1) < 80 && G.mean(1) >= 46 && G.share(2) >= 17 && G.share(2) <= 89 &&
         G.mean(2) >= 21 && G.mean(2) <= 54 && G.share(4) < 15 && Gt.share(2) >= 9 && Gt.share(4) < 12 &&
         64 * H / W >= 45;
}

bool has_place_of_bowl(const GlyphView& view, const BowlOfP& bowl) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The stem value is the white to the right of the stem where the bowl ends: at least half the
  // width, but not all of it, or no column would be left for the stem.
  return bowl.row >= frac(H, 58) && bowl.row <= frac(H, 115) && bowl.line->x[bowl.foot] >= frac(H, 102) &&
         bowl.end != bowl.foot && bowl.stem >= W / 2 && bowl.stem != W;
}

bool has_runs_of_bowl(ShapeContext& shape, const GlyphView& view, const BowlOfP& bowl, int& triple_place) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int tip = lowest(R.poly);
  if (R.poly.x[tip] < bowl.row / 2 && R.poly.angle[tip] > 40) return false;
  const CROSSING_PROFILE rows = runs_of_rows(G, 0, bowl.row);
  // A bowl accepted in spite of a dip near its top has set variant 4 in find_bowl_on() and gets by
  // with fewer rows of two strokes.
  if (rows.bin_share[2] < (shape.rule_variant == 4 ? 20 : 25) || rows.bin_share[3] > 40 || rows.bin_share[4] > 16)
    return false;
  const CROSSING_PROFILE columns = row_crossings_in_window(Gt, {0, 0, W - 1, bowl.row});
  triple_place = columns.bin_mean[3];
  if (columns.bin_share[2] < 14 || columns.bin_share[3] > (pct(bowl.stem, H) > 80 ? 6 : 11) ||
      columns.bin_share[4] != 0)
    return false;
  const auto ink_around = [&](int row) { return G.ink(row - 1) + G.ink(row) + G.ink(row + 1); };
  const int upper = ink_around(bowl.row / 2);
  // The descender needs a quarter of the ink of the bowl's middle, each summed over three rows.
  // The test on H - 2 also keeps the third row inside the glyph: with H = 30 and the bowl ending
  // in row 27 the rows are 27 to 29, while row 28 would ask for row 30.
  return upper < 12 || bowl.row >= H - 2 || pct(ink_around((H + bowl.row) / 2), upper) >= 25;
}

bool has_stem_of_p(const GlyphView& view, int& slope) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int step = prof_argmax(L.poly.angle, 0, L.poly.pieces - 1);
  // A sideways step of three pixels or more at 61 degrees or steeper, well inside the height,
  // breaks the stem.
  if (L.poly.dy[step] >= 3 && L.poly.angle[step] >= 61 && L.poly.x[step] > frac(H, 58) && L.poly.x[step] < frac(H, 109))
    return false;
  const POLYLINE* line = &L.poly;
  PolylineStretch stem = stem_of(*line);
  // If the finer outline has no straight run of 40 percent of the height, the search is repeated
  // on poly_c. Line and stem change together, because the indices in the stem are valid only for
  // the outline they were found on.
  if (pct(stem.length, H) < 40) {
    line = &L.poly_c;
    stem = stem_of(*line);
    if (pct(stem.length, H) < 40) return false;
  }
  slope = angle(*line, stem.first, stem.last);
  if (slope < -30 || slope > 20) return false;
  if (stem.first > 1) {
    const int bend = prof_argmax(line->angle, 0, stem.first);
    const int place = pct(line->x[bend], H);
    if (line->angle[bend] > slope - 10 && place > 25 && place > G.mean(2)) return false;
  }
  // A convex left side that strays from the slope of its own stem is an arc, as of a round letter.
  if (convex(*line) && mean_slope_dev(*line, slope) > 15) return false;
  for (int k = 1; k < line->pieces; ++k)
    if (line->turn[k] < -45 && line->x[k] > frac(H, 38) && line->x[k] < frac(H, 90) && line->dy[k] < -2 &&
        line->angle[k] < -50)
      return false;
  return G.share(3) <= 20 || line->turn[stem.first] <= -60 || depth_of_bays(T) >= frac(H, 13);
}

bool has_ends_of_p(const GlyphView& view, const BowlOfP& bowl) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The search ends where the bottom comes nearest to its edge, so white to the right of the foot
  // is not taken for a dent.
  const int dent = prof_argmax(B.poly_a.y, 0, prof_argmin_back(B.poly.y, 0, B.poly.pieces));
  if (B.poly_a.y[dent] > 2 && B.poly_a.x[dent] < bowl.stem) return false;
  const PolylineStretch top = within(T.poly, frac(bowl.row, 86));
  if (top.first < 0 || pct(top.length, W) < 55) return false;
  const POLYLINE& line = *bowl.line;
  const int nearest = prof_argmin_back(line.y, bowl.end, line.pieces);
  // Below the bowl the right side has to stay away from the edge: with 12 white columns beside the
  // stem, a nearest distance of 6 fails and 7 passes. Bays on the left of 5 percent of the box
  // lift this condition.
  return line.y[nearest] > bowl.stem / 2 || pct(area(L.poly_a), W * H) >= 5;
}

/// Whether the bowl is closed below, as far as the white above the foot tells.
bool has_closed_bowl(ShapeContext& shape, const GlyphView& view, const BowlOfP& bowl, int& triple_place) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SISITS_GLYPH& part = shape.scratch_glyph;
  // In Gt the columns of the glyph are rows, so the right side of this piece is the cut at the
  // bowl's last row. Its profile measures, column by column, the white from the cut up to the ink.
  glyph_crop(part, Gt, {0, 0, W - 1, bowl.row});
  side_profile_build(part, GlyphSide::right);
  glyph_row_crossings(part);
  const POLYLINE& depths = part.right_profile.poly_a;
  const int dent = highest(depths);
  const int depth = depths.y[dent];
  if (depth > 0 && pct(depth, W) >= 8 && pct(depths.x[dent], W) > 40) {
    const CROSSING_PROFILE left = row_crossings_in_window(G, {0, 0, H - 1, depths.x[dent]});
    triple_place = left.bin_mean[3];
    if (left.bin_share[2] > 18 || left.bin_share[3] > 5 || left.bin_share[4] != 0) return false;
  }
  const int rows = part.width;
  // The crop includes both of its ends, hence the - 1. From here on the tests run from clear to
  // doubtful: little white, then a shallow opening, then a narrow one.
  if (pct(area(depths), (rows - 1) * (W - 1)) <= 4) return true;
  if (part.share(2) < 5) return false;
  if (pct(depth, rows) <= 30) return true;
  // The opening is measured between the nearest places on both sides of its deepest point where no
  // more than two rows are white.
  const int width =
      pct(depths.x[prof_first_le(depths.y, dent, depths.pieces, 2)] - depths.x[prof_last_le(depths.y, 0, dent, 2)], W);
  if (width <= 15) return true;
  // A wider opening, up to 30 percent, passes only if its deep part ends within the left 55
  // percent; an index of 0 or less means that there is no such part.
  const int far = prof_last_ge(depths.y, dent, depths.pieces, rows / 2);
  return width <= 30 && (far <= 0 || pct(depths.x[far], W) <= 55);
}

bool has_flat_top(const GlyphView& view, int triple_place) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int dent = highest(T.poly_a);
  const int depth = T.poly_a.y[dent];
  return pct(depth, H) <= 26 && (depth <= 3 || triple_place <= pct(T.poly_a.x[dent], W)) &&
         pct(area(T.poly_a), W * H) <= 10;
}

// d

bool has_runs_of_d(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // These limits nearly equal those of the 'b', as the counts do not tell left from right. Only
  // the outlines tested afterwards separate the two letters.
  return G.share(1) >= 16 && G.share(1) <= 71 && G.mean(1) >= 5 && G.mean(1) <= 47 && G.share(2) >= 26 &&
         G.share(2) <= 89 && G.mean(2) >= 48 && G.mean(2) <= 80 && G.share(4) < 15 && Gt.share(3) < 45 &&
         Gt.share(4) < 15;
}

bool has_stem_of_d(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int stem = polyline_longest_piece(line);
  if (pct(line.dx[stem], H) < 27 || line.y[stem] > frac(W, 42)) return false;
  // On the right side the angle is the slant itself; the rules for 'b' and 'p' measure the left
  // side and have to change the sign. The value is stored before the limits are checked.
  const int slant = shape.rule_slant = line.angle[stem];
  if (slant < -13 || slant > 30 || mean_slope_dev(line, slant) > 22) return false;
  // If the straight piece ends high up, the right side below it must not come much nearer to the
  // edge than where that piece ended.
  if (line.x[stem + 1] < frac(H, 77) && pct(std::abs(prof_min(line.y, stem, line.pieces) - line.y[stem + 1]), W) > 26)
    return false;
  const int coarse = polyline_longest_piece(R.poly_c);
  if (coarse > 1 && pct(R.poly_c.x[coarse - 1], H) > 10) return false;
  if (pct(depth_of_bays(R), W) > 35) return false;
  const int bend = prof_argmax(line.turn, 0, line.vertices - 1);
  if ((line.turn[bend] > 120 && line.x[bend] < frac(H, 90)) || (bend > 2 && prof_max(line.turn, 0, bend - 2) > 95))
    return false;
  for (int k = 0; k <= line.pieces - 2; ++k)
    if (line.turn[k] > 80 && line.x[k] > frac(H, 42) && line.x[k] < frac(H, 86) && line.dy[k] >= 2) return false;
  return line.x[lowest(line)] >= H / 3 || pct(line.y[stem], W) < 21;
}

bool has_bottom_of_d(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks gaps = bays(B);
  if (B.poly_a.vertices == 2 || gaps.count >= 2) return false;
  if (gaps.count == 1) {
    const int depth = pct(B.poly_a.y[gaps.at[0]], H);
    // A gap deeper than 10 percent belongs between bowl and stem, so it may not lie in the left
    // third: at 12 percent depth a place of 30 percent fails and 40 passes.
    if (depth > 25 || (depth > 10 && pct(B.poly_a.x[gaps.at[0]], W) < 34)) return false;
  }
  const POLYLINE& line = B.poly_c;
  const int bend = prof_argmin(line.turn, prof_argmin_back(line.y, 0, line.pieces), line.pieces);
  // The sharpest bend after the lowest point rejects only if it is neither far to the right nor
  // followed by a rise of 20 degrees, and the bottom then stays 15 percent or more above the lower
  // edge.
  return line.turn[bend] >= -25 || pct(line.x[bend], W - 1) >= 80 || line.angle[bend] >= 20 ||
         pct(prof_min(line.y, bend, line.pieces), H) < 15;
}

bool has_top_of_d(const GlyphView& view, const BowlOfD& bowl) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = T.poly;
  // The top is read from left to right: first the bowl, then the climb to the ascender. The
  // shoulder is the last vertex before the highest point that still lies as low as the bowl's
  // first row.
  int shoulder = prof_last_ge(line.y, 0, lowest(line), bowl.row);
  if (shoulder > 0 && pct(line.dx[shoulder - 1], W - 1) < 15 && line.angle[shoulder - 1] < 1) --shoulder;
  if (!convex(line, 0, shoulder)) return false;
  if (bowl.ascender < frac(W, 51) && H - bowl.row - 1 < line.x[within(line, frac(H, 38)).last]) return false;
  const PolylinePeaks dents = bays(T);
  if (pct(area(T.poly_a), H * W) > 15 || dents.count > 2 || (dents.count == 2 && pct(T.poly_a.y[dents.at[1]], H) > 7))
    return false;
  if (dents.count == 0) return true;
  const int dent = dents.at[0];
  const POLYLINE& depths = T.poly_a;
  // A dent reaching into the lower half can only be the narrow slit between bowl and stem, so it
  // has to be right of 43 percent of the width and at most 22 percent wide.
  if (line.y[dent] > H / 2) {
    const int first = depths.x[prof_last_le(depths.y, 0, dent, 2)];
    const int last = depths.x[prof_first_le(depths.y, dent, depths.pieces, 2)];
    if (pct(first, W - 1) < 43 || pct(last - first, W - 1) > 22) return false;
  }
  if (line.y[dent] >= frac(H, 90)) return true;
  // Starts in the white just above the dent. A path leading down into the lower half counts
  // against the glyph only if more than 10 percent of the rows have three strokes.
  return glyph_edge_walk(G, {line.y[dent] - 1, line.x[dent]}, EdgeWalk::down_right).row <= H / 2 || G.share(3) <= 10;
}

bool has_closed_bowl_of_d(ShapeContext& shape, const GlyphView& view, const BowlOfD& bowl) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const CROSSING_PROFILE columns = row_crossings_in_window(Gt, {0, bowl.row, W - 1, H - 1});
  if (columns.bin_share[2] < 9 || columns.bin_share[3] >= 14 || (columns.bin_share[3] >= 8 && columns.bin_mean[3] < 38))
    return false;
  SISITS_GLYPH& upper = shape.scratch_glyph;
  // Cuts the glyph through the middle of the bowl and looks up from the cut, which is the right
  // side of the transposed piece.
  glyph_crop(upper, Gt, {0, 0, W - 1, (bowl.row + H) / 2});
  side_profile_build(upper, GlyphSide::right);
  const POLYLINE& depths = upper.right_profile.poly_a;
  const PolylinePeaks hollows = bays(upper.right_profile);
  if (hollows.count != 2) return true;
  const int second = hollows.at[1];
  // A depth equal to the piece's width means white all the way to the top: the bowl is not joined
  // to the stem there, and the slit may take up 19 percent of the width at most.
  if (depths.y[second] == upper.width) return pct(valley(depths, second).length, W - 1) <= 19;
  return mean_abs_slope(depths, hollows.at[0], second) >= 60;
}

}  // namespace

std::optional<Recess> find_recess(const POLYLINE& line) {
  Recess recess;
  // A line that begins two or more pixels from the side is already in the recess, since 2 over 1
  // is 63 degrees; 1 gives 45, and then a steep piece leading away has to be found first.
  if (iatan2_deg(1, line.y[0]) <= kSteep) {
    const int step = prof_first_ge(line.angle, 0, line.pieces - 1, kSteep + 1);
    if (step < 0) return {};
    recess.first = step + 1;
  }
  const int end = prof_first_le(line.angle, std::max(recess.first, 1), line.pieces - 1, -kSteep - 1);
  recess.last = std::max(end, 0);
  // Plain means no second steep step outwards before the return. With y[0] = 0 and angles 0, 70,
  // 3, -65 the recess runs from vertex 2 to vertex 3, and only the piece of 3 degrees is checked.
  recess.is_plain = prof_first_ge(line.angle, recess.first, (end < 0 ? line.pieces : end) - 1, kSteep + 1) < 0;
  return recess;
}

std::optional<BowlOfP> find_bowl_on(ShapeContext& shape, const GlyphView& view, const POLYLINE& line) {
  const int pieces = line.pieces;
  // A line ending two or more pixels from the side has no falling piece at its end, so the end of
  // the outline itself stands in for the return to the edge.
  const bool ends_far = iatan2_deg(1, -line.y[pieces]) < -kSteep;
  const int fall = ends_far ? pieces : prof_last_le(line.angle, 0, pieces - 1, -kSteep - 1);
  // Searches backwards from the foot for the steep step that ends the bowl, leaving at least one
  // piece between them for the side of the stem.
  const int step = fall < 2 ? -1 : prof_last_ge(line.angle, 2, fall - 2, kSteep + 1);
  if (step < 0) return {};
  const int end = step + 1;
  if (!convex(line, 0, end)) {
    // A bowl that is not convex from the top gets a second chance: it may begin at the first piece
    // returning to the edge, provided that this is near the top and the rest is convex.
    const int found = prof_first_le(line.angle, 1, fall - 2, -36);
    const int start = found < 0 ? fall - 1 : found;
    // The outline is recognised by its address, and the result keeps a pointer to it, so callers
    // have to pass the view's own outline and not a copy.
    if (&line == &view.R.poly_c && prof_first_ge(line.angle, 0, start - 1, 41) >= 0) return {};
    if (line.x[start] >= frac(view.H, 26) || !convex(line, start, end)) return {};
    shape.rule_variant = 4;
  }
  return BowlOfP{&line, end, line.x[end], line.y[end], fall};
}

bool find_bowl_of_d(const GlyphView& view, BowlOfD& bowl) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int last = L.poly.pieces - 1;
  if (L.poly.dx[last] > frac(W, 15) && L.poly.turn[last] < 0) return false;
  const POLYLINE* line = &L.poly;
  std::optional<Recess> recess = find_recess(*line);
  // Recess and convex bowl have to be found on the same outline; if either is missing on the finer
  // one, both are looked for again on poly_c.
  if (!recess || !convex(*line, recess->last, line->pieces)) {
    line = &L.poly_c;
    recess = find_recess(*line);
    if (!recess || !convex(*line, recess->last, line->pieces)) return false;
  }
  const int end = recess->last;
  bowl.row = line->x[end];
  // With H = 40 the bowl may begin in rows 5 to 24, and the recess above it has to start by row 5.
  if (line->turn[end + 1] > 84 || 5 * bowl.row > 3 * H || 8 * bowl.row < H || 7 * line->x[recess->first] > H ||
      recess->first == end || line->y[end] < W / 2 || line->y[end] == W)
    return false;
  const int nearest = line->x[lowest(*line)];
  if (runs_of_rows(G, bowl.row, nearest - bowl.row).bin_share[3] > 33) return false;
  bowl.ascender = prof_min(line->y, 0, end);
  return bowl.ascender >= frac(W + 2, 32);
}

int sisits_rule18(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  Recess recess;
  const int bowl_row = has_runs_of_b(view) ? find_bowl_of_b(view, recess) : 0;
  if (bowl_row == 0) return kRejected;
  const POLYLINE& left = view.L.poly;
  const PolylineStretch stem = stem_of(left);
  if (pct(stem.length, view.H) < 35 || left.x[stem.last] < view.H / 2) return kRejected;
  const int slope = angle(left, stem.first, stem.last);
  // Has to be set before judge_bottom_of_b(), which decides between 'b' and 'h' by it.
  shape.rule_slant = -slope;
  if (!has_plain_stem(view, recess, slope) || !has_ascender_on_left(view) ||
      pct(area(view.B.poly_a), view.H * view.W) > 10)
    return kRejected;
  const std::optional<int> answer = judge_bottom_of_b(shape, view, bowl_row, stem);
  if (!answer || (*answer == 'b' && !has_round_bottom(view, bowl_row))) return kRejected;
  return *answer;
}

int sisits_rule15(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int dent = highest(L.poly_a);
  if (!has_runs_of_p(view) || (L.poly_a.y[dent] > W / 4 && L.poly.y[dent] > W / 2) || depth_of_bays(R) > frac(W, 51))
    return kRejected;
  std::optional<BowlOfP> bowl = find_bowl_on(shape, view, R.poly);
  // A failed first search leaves the variant alone, because find_bowl_on() sets it only when it is
  // about to succeed.
  if (!bowl) bowl = find_bowl_on(shape, view, R.poly_c);
  int triple_place = 0;  // of columns with three runs
  int stem = 0;
  if (!bowl || !has_place_of_bowl(view, *bowl) || !has_runs_of_bowl(shape, view, *bowl, triple_place) ||
      !has_stem_of_p(view, stem))
    return kRejected;
  if (!has_ends_of_p(view, *bowl) || !has_closed_bowl(shape, view, *bowl, triple_place)) return kRejected;
  if (!has_flat_top(view, triple_place)) return kRejected;
  shape.rule_slant = -stem;
  // Variant 4 from the bowl search is kept; otherwise the rows below the bowl choose between 1 and
  // 2.
  if (shape.rule_variant != 4)
    shape.rule_variant = profile_plateau_test(G, {bowl->row, bowl->row + 1, bowl->row + 1, H - 1, 1}) ? 1 : 2;
  return any_of("pP");
}

int sisits_rule11(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  BowlOfD bowl;
  if (!has_runs_of_d(view) || !find_bowl_of_d(view, bowl) || !has_stem_of_d(shape, view)) return kRejected;
  if (!has_bottom_of_d(view) || !has_top_of_d(view, bowl) || !has_closed_bowl_of_d(shape, view, bowl)) return kRejected;
  // The rows from here to the start of the bowl are the lower part of the ascender, which the
  // plateau test compares with the part above.
  const int serif_end = bowl.row - frac(bowl.row, 77);
  if (profile_plateau_test(view.G, {serif_end, bowl.row, 0, serif_end, 1})) {
    shape.rule_variant = 1;
  } else if (pct(view.Gt.ink(1), view.H) >= 91 || shape.rule_slant >= 5) {
    // Reads the slant stored by has_stem_of_d(). If neither condition holds, the variant stays as
    // it was.
    shape.rule_variant = 2;
  }
  return 'd';
}

}  // namespace tevk
