/*
 * Decides whether a shape is a 'u' or 'U' by looking for two upright legs, one deep opening
 * between them from above and a bottom that closes them. The rule measures both legs first, then
 * the opening, whose vertex, column and depth nearly all later checks use as their reference.
 * Checks that answer an optional reject with an empty one, and their values travel on: the share
 * of three-run columns and the bay at the bottom both help judge_notches to choose the variant.
 * The variant is stored only once the letter is accepted, but the shape's scratch glyph may be
 * overwritten before that.
 */
#include <algorithm>
#include <bit>
#include <cstdlib>
#include <optional>

#include "engine/sisits/letter_parts.h"
#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

bool has_runs_of_u(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int ratio = pct(H, W);
  return ratio >= 65 && ratio <= 330 && G.share(1) < 45 && G.share(2) >= 31 && G.mean(2) >= 31 && G.mean(2) <= 59 &&
         G.share(3) < 55 && G.share(4) < 25 && Gt.share(4) < 3 && Gt.share(3) < 15;
}

// The longest piece stands for the whole leg: its angle is the leg's, and bend tells how far the
// rest of the side strays from it.
LegOfU leg_of(const POLYLINE& line) {
  const int longest = polyline_longest_piece(line);
  return {convex(line), longest, line.angle[longest], mean_slope_dev(line, line.angle[longest])};
}

/// A deep notch that comes out again at once.
bool has_sharp_notch(const POLYLINE& line, int most) {
  // The upper bound is kept at 1 or more so that a side of a single piece still gives a valid
  // range.
  const int notch = prof_argmin(line.turn, 1, std::max(line.pieces - 1, 1));
  return line.turn[notch] < most && line.dy[notch] < -2 && line.dy[notch - 1] > 2;
}

/// The bend of the foot: what the outline turns from the last vertex back to the stem.
bool has_broad_foot(const POLYLINE& line, int height) {
  // Starts with what the last piece lacks to 90 and adds the inward turns going up. A last angle
  // of 30 with turns of 20 and 45 gives 60 + 65 = 125, which is over the limit.
  int bend = 90 - line.angle[line.pieces - 1];
  int k = line.pieces - 1;
  for (; k >= 1 && line.turn[k] >= 1; --k) bend += line.turn[k];
  return line.x[k == 0 ? 0 : k + 1] > height / 2 && bend > 120;
}

bool has_two_legs(const GlyphView& view, const LegOfU& left, const LegOfU& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Only the middle third is counted, where serifs and the foot do not disturb the two runs of the
  // legs.
  const CROSSING_PROFILE middle = runs_of_rows(G, H / 3, H / 3);
  if (middle.bin_share[2] < 20 || middle.bin_share[3] > 70 || middle.bin_share[4] > 15 ||
      (right.is_convex && middle.bin_share[3] > 0) || std::abs(right.bend - left.bend) > 25)
    return false;
  const int high = H / 4;
  const int top = prof_last_le(T.values, 0, W - 1, 3) - prof_first_le(T.values, 0, W - 1, 3);
  // The letter has to be broad both a quarter of the way down and at its top, where columns
  // starting within the first rows count.
  return pct(W - L.values[high] - R.values[high], W) >= 55 && pct(top, W) >= 67;
}

/// The white between the legs, from above.
struct Opening {
  // A vertex number that serves for T.poly and T.poly_a alike.
  int vertex = 0;
  int column = 0;
  int depth = 0;
  int rows = 0;   // how far its ground is from the top
  // The nearest vertices on either side of the ground where the bay is no more than 2 deep.
  int first = 0;  // vertices of its rims
  int last = 0;
  bool is_only = true;

  // The rims are vertex numbers of T.poly_a, so that is the line to pass here and to width().
  int centre(const POLYLINE& depths) const { return (depths.x[first] + depths.x[last]) / 2; }
  int width(const POLYLINE& depths) const { return depths.x[last] - depths.x[first]; }
};

// Fills the opening as it goes, so after a failure its fields are only partly set and must not be
// used.
bool find_opening(const GlyphView& view, Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = T.poly_a;
  const PolylinePeaks all = bays(T);
  if (all.count < 1 || all.count > 2) return false;
  const int vertex = opening.vertex = all.at[0];
  opening.column = depths.x[vertex];
  opening.depth = depths.y[vertex];
  opening.rows = T.poly.y[vertex];
  opening.is_only = all.count == 1;
  // The depth has to be at least half of H, and the rim may lie two rows below the top at the
  // most: a ground at 30 with a depth of 27 puts the rim in row 3 and fails.
  if (opening.depth < H / 2 || opening.depth < opening.rows - 2) return false;
  const int second = all.at[1];
  // A second bay is tolerated only while it is shallow, both against the height and against its
  // own distance from the top.
  if (all.count == 2 && (depths.y[second] > frac(H - 1, 38) || depths.y[second] > frac(T.poly.y[second], 38)))
    return false;

  opening.first = prof_last_le(depths.y, 0, vertex, 2);
  opening.last = prof_first_le(depths.y, vertex, depths.pieces, 2);
  if (opening.first < 0 || opening.last < 0 || pct(depths.x[opening.last], W - 1) < 40) return false;
  const int bend = prof_argmax(depths.turn, opening.first + 1, opening.last - 1);
  // A bend of 21 or more is allowed only right beside a rim. Further in, the opening would have a
  // ledge.
  return depths.turn[bend] < 21 || bend <= opening.first + 1 || bend >= opening.last - 1;
}

/// Bays of the sides must not reach below the opening.
bool has_closed_legs(const GlyphView& view, const Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  int right = highest(R.poly_a);
  const int depth = R.poly_a.y[right];
  // A bay from the right that passes the opening's column above its ground would cut through the
  // right leg.
  if (depth > W - opening.column - 1 && opening.rows > R.poly_a.x[right]) return false;
  if (G.share(3) != 0 && depth > frac(W, 6)) {
    // On a flat bay the lower of two nearly equal vertices decides, which favours the shape in the
    // test that follows.
    if (R.poly_a.y[right + 1] >= depth - 1) ++right;
    if (R.poly_a.x[right] < H >> 1) return false;
  }
  const int left = highest(L.poly_a);
  return L.poly_a.y[left] <= opening.column || opening.rows <= L.poly_a.x[left];
}

/// An opening whose right wall leans all the way is that of a 'v'.
bool is_like_v(const GlyphView& view, const Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!opening.is_only) return false;
  const int slope = mean_slope(T.poly, opening.vertex, opening.last);
  // Seen from above, the right wall falls off towards the rim, hence the negative range. It also
  // has to be straight to count as that of a 'v'.
  if (slope < -59 || slope > -21 || mean_slope_dev(T.poly, opening.vertex, opening.last, slope) >= 20) return false;
  const int nearest = lowest(R.poly);
  const int row = R.poly.x[nearest - 1];
  const int place = pct(row, H - 1);
  // The right side must come nearest to the edge only below its first piece, run outwards until
  // there, and have the vertex before that point between 51 and 69 per cent of the height.
  if (nearest <= 1 || place < 51 || place > 69 || mean_slope(R.poly, 0, nearest) >= 0) return false;
  const int column = prof_first_le(T.values, opening.column, W - 1, row);
  return pct(W - R.values[row] - column, row) > 70;
}

/// Columns with several runs; answers the share of those with three on the left, none when there are too many.
std::optional<int> triples_on_left(const GlyphView& view, const Opening& opening, const LegOfU& left) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int on_left = runs_of_rows(Gt, 0, opening.column).bin_share[3];
  if (on_left > 27) return {};
  // Only the limit for the right part depends on this value. What goes back to the caller is still
  // the share on the left.
  int last_share = on_left;
  if (left.angle > -10) {
    const POLYLINE& depths = T.poly_a;
    // The window covers the columns where the opening is deeper than half of H.
    const int first = std::max(depths.x[prof_last_le(depths.y, 0, opening.vertex, H >> 1)], 0);
    const int end = prof_first_le(depths.y, opening.vertex, depths.pieces, H >> 1);
    const int width = end < 0 ? depths.pieces : depths.x[end] - first + 1;
    if (width > frac(W, 51)) {
      const CROSSING_PROFILE inside = runs_of_rows(Gt, first, width);
      if (inside.bin_share[2] > 40) return {};
      last_share = inside.bin_share[3];
    }
  }
  // If three runs occur further left, the right part may have up to 27 per cent of them, otherwise
  // only 8.
  if (runs_of_rows(Gt, opening.column, W - opening.column).bin_share[3] > (last_share != 0 ? 27 : 8)) return {};
  return on_left;
}

/// Where the right leg begins, its upper end has to be near the top.
bool has_high_right_leg(const GlyphView& view, const Opening& opening, const LegOfU& left, const LegOfU& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The test applies only to a left leg that does not lean outwards and an opening column with a
  // single run. Other shapes pass untested.
  if (left.angle < 0 || right.angle > 10 || mean_abs_slope(L.poly) <= 0 || Gt.runs(opening.column) != 1) return true;
  int column = opening.column;
  while (column < W && Gt.runs(column) != 2) ++column;
  // Two neighbouring columns with two runs are needed, which keeps a stray pixel from deciding.
  if (column >= frac(W, 90) || Gt.runs(column + 1) != 2) return true;
  const auto first_run_end = [&](int row) {
    const uint64_t pixels = Gt.row_pixels(row);
    // The top row is the highest bit: a word starting 00111000 has start 2 and a run of 3, so the
    // end is 5. Callers pass columns with two runs, so the word is not zero and the shift stays
    // below 64.
    const int start = std::countl_zero(pixels);
    return start + std::countl_one(pixels << start);
  };
  return pct(first_run_end(column), H) < 31 || pct(first_run_end(column + 1), H) < 31;
}

/// Legs that lean towards each other are those of a 'v'.
bool has_parallel_legs(const GlyphView& view, const Opening& opening, const LegOfU& left, const LegOfU& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!left.is_convex || !right.is_convex) return true;
  // The row of the opening's rim. The sides are compared from there down, which leaves out what
  // stands above it.
  const int row = opening.rows - opening.depth;
  const auto bend = [row](const POLYLINE& line, int slope) {
    return mean_slope_dev(line, last_up_to(line, row), line.pieces, slope);
  };
  // Both sides have to be straight and both have to lean inwards: angles of 8 and 8 add up to 16
  // and fail, 6 and 8 pass.
  if (bend(L.poly, left.angle) < 10 && bend(R.poly, right.angle) < 10 && left.angle > 5 && right.angle > 5 &&
      left.angle + right.angle > 15)
    return false;
  const auto starts_outside = [H](const POLYLINE& line, int longest) {
    return longest != 0 && line.x[longest] > frac(H, 15) && mean_slope(line, 0, longest) < -20;
  };
  // One side whose upper part runs outwards into the leg may be a serif, so only both together
  // reject.
  return !(starts_outside(L.poly, left.longest) && starts_outside(R.poly, right.longest));
}

bool has_shallow_sides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Taken side by side, so each may lose up to 15 per cent of the box to its bays.
  if (pct(area(R.poly_a), H * W) > 15 || pct(area(L.poly_a), H * W) > 15) return false;
  const PolylinePeaks dents = bays(L);
  const int last = dents.at[dents.count - 1];
  return dents.count == 0 || L.poly_a.y[last] <= 1 || L.poly_a.x[last] <= H / 2;
}

// The bottom

/// A bay below the opening must not belong to an 'n' or an 'x'.
bool has_closed_middle(ShapeContext& shape, const GlyphView& view, const Opening& opening, int gap_column) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // A gap this far to the right is the one before the foot and needs no further look.
  if (gap_column >= frac(W, 77)) return true;
  // A gap right under the middle of the opening, with much ink in its column, joins the legs in
  // the way of an 'x' or 'n'.
  if (std::abs(opening.centre(T.poly_a) - gap_column) < frac(opening.width(T.poly_a), 26) &&
      Gt.ink(gap_column) >= G.ink(H / 3))
    return false;
  // Shared storage of the shape: whatever it held before is lost.
  SISITS_GLYPH& left = shape.scratch_glyph;
  const int end = T.poly_a.x[highest(T.poly_a)];
  glyph_crop(left, G, {0, 0, H - 1, end});
  // The crossings and the right profile of the cropped glyph have to be built before the return
  // reads them.
  glyph_row_crossings(left);
  side_profile_build(left, GlyphSide::right);
  return left.share(1) >= 80 || pct(highest(left.right_profile.poly_a), end) >= 25;
}

/// The only bay that the bottom of a 'u' has is the one before its foot on the right. Answers whether there is one;
/// none when the bottom is another letter's.
std::optional<bool> judge_bottom(ShapeContext& shape, const GlyphView& view, const Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = B.poly_a;
  const PolylinePeaks gaps = bays(B);
  // Without a gap the answer is false, not empty: the letter goes on, but later checks know that
  // no foot was found. A steep bottom needs parallel sides to get that far.
  if (gaps.count == 0) {
    if (mean_abs_slope(B.poly) >= 41 && !has_parallel_sides(view)) return {};
    return false;
  }
  if (gaps.count > 2) return {};
  const int first = gaps.at[0];
  // Of two gaps the first has to be shallow, and the last one is then judged as the gap before the
  // foot.
  if (gaps.count == 2 && (depths.y[first] > frac(H - 1, 38) || depths.y[first] > frac(B.poly.y[first], 38))) return {};
  if (gaps.count == 1 && !has_closed_middle(shape, view, opening, depths.x[first])) return {};

  const int gap = gaps.at[gaps.count - 1];
  const int depth = depths.y[gap];
  if (depth > frac(H - 1, 83)) return {};
  // A gap of a single pixel counts as a bay without being placed, so the tests below do not see
  // it.
  if (depth <= 1) return true;
  // The gap has to start close to the bottom line and must not lie in the left part.
  if (depth < B.poly.y[gap] - frac(H, 15) || depths.x[gap] < frac(W, 51)) return {};
  // Opening and gap that together take up so much of the height overlap, as in an 'n' or 'x', if
  // the gap is also left of the opening.
  if (opening.depth + depth > frac(H, 96) && depth > frac(H, 38) && depths.x[gap] < opening.column) return {};
  if (opening.depth <= frac(H, 70) && depth >= frac(H, 20)) {
    const int place = gaps.count == 1 ? depths.x[gap] : prof_last_le(B.poly.y, 0, B.poly.pieces, H >> 1);
    if (std::abs(opening.centre(T.poly_a) - place) < frac(opening.width(T.poly_a), 26)) return {};
  }
  const int half = prof_last_le(depths.y, 0, gap, depth / 2);
  // A steep climb to half the depth followed by a nearly level stretch has the shape of an arch,
  // not of a gap beside a foot.
  if (gap - half >= 2 && depths.angle[half] >= 61 && depths.angle[gap - 1] < 20) return {};
  return true;
}

/// The heaviest rows near the bottom are a bar that closes the legs: those of an 'n' turned over, or of a 'v'.
bool has_heavy_foot(const GlyphView& view, int span, bool has_bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax_back(ink.y, 0, ink.pieces);
  const int ratio = pct(H, W);
  const int width = pct(ink.y[widest], span);
  const int place = pct(ink.x[widest], H - 1);
  // Squat shapes have a broad bottom anyway and are checked further only if it is very heavy and
  // very low. At a ratio of 150, a width of 85 in a place of 70 leaves here, in a place of 85 it
  // goes on.
  if ((ratio < 125 && (has_bay || width < 90 || place < 80)) || (ratio < 180 && (width < 80 || place < 75)))
    return false;
  if (Gt.pass_flags.has(GlyphPass::right_notch_filled)) return true;
  const int start = first_from(ink, H / 3);
  // The foot starts at the last vertex before the ink reaches the middle between its value a third
  // of the way down and the maximum below: 8 and 20 give 14.
  const int half = (ink.y[start] + prof_max(ink.y, start, ink.pieces)) >> 1;
  const int foot = prof_first_ge(ink.y, start, ink.pieces, half) - 1;
  const int row = ink.x[foot];
  if (foot < 1 || pct(row, H) < 70) return false;
  int sum = 0;
  int rises = 0;
  // Stops one row early because each step compares a row with the next, so there are exactly rows
  // steps.
  for (int i = row; i <= H - 2; ++i) {
    const int slope = vector_angle(0, L.values[i], 1, L.values[i + 1]);
    sum += slope;
    rises += (slope > 0) - (slope < 0);
  }
  const int rows = H - row - 1;
  // The foot is heavy if the left side stays nearly upright down to the bottom, with few steps
  // inwards: 8 rows with 2 net steps count as heavy, with 4 they do not.
  return div_round_or_self(sum, rows) < 6 && (rises < 1 || div_round_or_self(rows, rises) > 3);
}

/// Few columns behind the opening have two runs.
bool has_plain_right(const GlyphView& view, const Opening& opening) {
  const POLYLINE& depths = view.T.poly_a;
  // Starts where the opening has become shallow, so the columns counted are those of the right
  // leg. The very last column is left out.
  const int rim = prof_first_le(depths.y, opening.vertex, depths.pieces, frac(opening.depth, 38));
  const int column = depths.x[rim];
  return runs_of_rows(view.Gt, column, view.W - 1 - column).bin_share[2] <= 50;
}

bool has_serif_above(const GlyphView& view) {
  return profile_plateau_test(view.G, {frac(view.H, 42), frac(view.H, 70), 0, frac(view.H, 42), 2});
}

/// A right side without a notch.
bool has_smooth_right(const GlyphView& view, const Opening& opening, int left_notch, bool has_bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int nearest = lowest(R.poly);
  if (R.poly.x[nearest] <= H >> 1 && mean_slope(R.poly, nearest, R.poly.pieces) >= 11 && !has_bay &&
      left_notch > frac(W, 15))
    return false;
  // The right side touches its outermost place at the top, so there is no notch above it to look
  // for.
  if (nearest == 0) return true;
  if (R.poly.x[nearest] > 2) {
    const int slope = mean_slope(R.poly, 0, nearest);
    // Above the outermost place the side may fall off almost level or draw back inwards. A slope
    // in between belongs to a slanted stroke.
    if (slope >= -79 && slope <= 9) return false;
  }
  return has_plain_right(view, opening) &&
         (mean_slope(L.poly) >= 5 || mean_slope(R.poly) <= 7 || mean_abs_slope(R.poly) - mean_abs_slope(L.poly) <= 5);
}

/// The notches below the upper serifs. Answers the variant: 1 with serifs, 2 without, 0 untold; none when it is no 'u'.
std::optional<int> judge_notches(const GlyphView& view, const Opening& opening, const LegOfU& right, int triples,
                                 bool has_bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int plain_form = has_serif_above(view) ? 1 : 2;
  // The search starts at the outermost point of the upper part, so the way out to a serif is not
  // taken for the notch below it. At least 1, since a turn needs two pieces.
  const int start = std::max(prof_argmin(L.poly.y, 0, last_up_to(L.poly, frac(H, 38))), 1);
  const int left_notch = prof_first_le(L.poly.turn, start, L.poly.pieces - 1, 0);
  if (left_notch < 0) {
    const bool is_plain =
        triples == 0 && G.share(3) <= 30 && (!right.is_convex || R.poly.vertices < 3 || has_plain_right(view, opening));
    return is_plain ? std::optional(plain_form) : std::nullopt;
  }
  // How far the serif stands out over the notch, not the notch's distance from the edge.
  const int depth = L.poly.y[left_notch] - prof_min(L.poly.y, 0, left_notch);
  if (pct(depth, W - 1) > 30) return {};

  const POLYLINE& line = R.poly;
  const int notch = prof_first_le(line.turn, 1, line.pieces - 1, 0);
  if (notch < 0) {
    if (!has_smooth_right(view, opening, depth, has_bay)) return {};
    return plain_form;
  }
  if (line.x[notch] > frac(H, 70)) {
    // A right notch this low belongs to the foot, so a tall shape has to show the bay before it as
    // well.
    if (!has_bay && pct(H, W) > 140) return {};
    // With such a foot but no serif above, the form stays untold.
    return plain_form == 1 ? 1 : 0;
  }
  if (line.x[notch] >= frac(H, 38)) return line.turn[notch] >= -120 ? std::optional(plain_form) : std::nullopt;

  const int last = std::max(prof_last_le(line.turn, 1, line.pieces - 1, 0), 0);
  if (prof_min(line.y, 0, notch) > W / 4 || (pct(line.x[last], H) >= 71 && line.angle[last - 1] > 30)) return {};
  const int difference = std::abs(L.poly.x[left_notch] - line.x[notch]);
  const bool is_level = difference <= 2 || difference < frac(H, 6);
  // Serifs are certain if the two notches are about level, the right side has no other and no bay
  // was found. Otherwise the test of the top decides.
  return is_level && last == notch && !has_bay ? 1 : plain_form;
}

}  // namespace

// Sets the limits for the left side and answers its measures, or nothing if it cannot be a leg. A
// convex side has to be longer and straighter than one with notches, which may lean further.
std::optional<LegOfU> left_leg_of_u(const GlyphView& view) {
  const POLYLINE& line = view.L.poly;
  const int H = view.H;
  const LegOfU left = leg_of(line);
  if (pct(line.dx[left.longest], H) < (left.is_convex ? 38 : 25) || left.angle < -30 ||
      left.angle > (left.is_convex ? 15 : 26))
    return {};
  if (left.is_convex && left.bend > 25) return {};
  // Below the leg the side has to turn in or go straight on. Swinging out by more than 15 would be
  // a foot on the left.
  if (left.longest < line.pieces - 1 && mean_slope(line, left.longest + 1, line.pieces) - left.angle < -15) return {};
  if (has_sharp_notch(line, -118) || has_broad_foot(line, H) || mean_slope(line) > 22) return {};
  if (left.longest != 0 && left.is_convex && mean_slope(line, last_up_to(line, 1), left.longest) < -35 &&
      line.x[left.longest] > frac(H, 15))
    return {};
  // Begins with the first vertex below the middle and refuses a sharp turn outwards near the
  // bottom.
  for (int k = last_up_to(line, H >> 1) + 1; k < line.pieces; ++k)
    if (line.x[k + 1] > frac(H, 109) && line.turn[k] < -20 && line.angle[k] < -20) return {};
  return left;
}

std::optional<LegOfU> right_leg_of_u(const GlyphView& view) {
  const POLYLINE& line = view.R.poly;
  const int H = view.H;
  if (mean_slope(line) < -18 || (line.x[1] < H / 2 && line.turn[1] < -35 && line.angle[0] < 25)) return {};
  const LegOfU right = leg_of(line);
  const int length = pct(line.dx[right.longest], H);
  // A long piece may lean outwards by 13 at the most, a shorter one by 20.
  if (length < (right.is_convex ? 35 : 25) || (length >= 61 && right.angle < -13) ||
      right.angle > (right.is_convex ? 22 : 36) || right.angle < -20)
    return {};
  if ((right.is_convex && right.bend > 23) || has_sharp_notch(line, -110)) return {};
  const int middle = last_up_to(line, H / 2);
  // Any one of these will do: no vertex above the middle, one close to the edge, or an outermost
  // or innermost place that shows the side does not cave in there.
  const bool fits = middle < 1 || line.y[middle] <= H / 4 || lowest(line) >= middle ||
                    prof_argmin(line.y, middle, line.pieces) == middle;
  return fits ? std::optional(right) : std::nullopt;
}

// Answers the character or kRejected. rule_variant is written only on acceptance, with 1 for
// serifs, 2 for none and 0 for untold.
int sisits_rule13(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_u(view)) return kRejected;
  const std::optional<LegOfU> left_leg = left_leg_of_u(view);
  const std::optional<LegOfU> right_leg = right_leg_of_u(view);
  if (!left_leg || !right_leg || !has_two_legs(view, *left_leg, *right_leg)) return kRejected;
  const LegOfU& left = *left_leg;
  const LegOfU& right = *right_leg;
  Opening opening;
  if (!find_opening(view, opening) || !has_closed_legs(view, opening) || is_like_v(view, opening)) return kRejected;
  const std::optional<int> triples = triples_on_left(view, opening, left);
  if (!triples || !has_high_right_leg(view, opening, left, right) || !has_parallel_legs(view, opening, left, right))
    return kRejected;

  const int span = within(B.poly, H >> 1).length;
  // Counted in columns: W = 30 gives 12. The bottom as a whole and the row near its end both have
  // to be this wide.
  const int least_span = (W * 51 + 13) >> 7;
  const int low = frac(H, 109);
  if (B.poly.vertices == 2 || span < least_span || W - L.values[low] - R.values[low] - 1 < least_span ||
      !has_shallow_sides(view))
    return kRejected;
  const std::optional<bool> has_bay = judge_bottom(shape, view, opening);
  if (!has_bay) return kRejected;

  // 0 stands for no outward bend, in which case the next test is skipped.
  const int last_bend = std::max(prof_last_le(L.poly.turn, 1, L.poly.pieces - 1, 0), 0);
  if (last_bend != 0 && L.poly.angle[L.poly.pieces - 1] - L.poly.angle[last_bend] > 115) return kRejected;
  if (has_heavy_foot(view, span, *has_bay)) return kRejected;
  const std::optional<int> form = judge_notches(view, opening, right, *triples, *has_bay);
  if (!form) return kRejected;
  shape.rule_variant = *form;
  return any_of("uU");
}

}  // namespace tevk
