/*
 * Recognises a stem with a dot above it and returns a letter, a set of candidates or a rejection.
 * A dot fused with its stem is tried first, by the outlines alone. Otherwise the glyph is split
 * into dot and stem, and the measured rows and vertices are handed from test to test; the tests of
 * the dot and of the stem's ends add results that the final choice needs, so their order matters.
 * Variant and slant go into the shared context along the way, where a hook found later replaces
 * the variant set for the stem's end.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kInvertedExclamation = 167;
constexpr int kDottedLetter = any_of("ij;");
// The octal escape \247 is 167, the same value as kInvertedExclamation, so the two must change
// together.
constexpr int kDottedLetterOrExclamation = any_of("ij;\247");

/// The first one that bends by so many degrees.
int next_bend(const POLYLINE& line, int from, int degrees) {
  int k = from;
  while (k < line.pieces && std::abs(line.turn[k]) < degrees) ++k;
  // Callers may start one past the last vertex: with 4 pieces and a start of 5 the loop doesn't
  // run and the result is 4, still a valid vertex.
  return std::min(k, line.pieces);
}

// A dot that has run into the stem

bool has_runs_of_joined_i(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // No row or column may be empty, since the dot touches the stem, and at least 85 percent of the
  // rows must be a single run.
  return G.share(0) == 0 && G.share(1) >= 85 && G.share(2) < 11 && G.share(3) < 11 && G.share(4) == 0 &&
         Gt.share(0) == 0 && Gt.share(3) < 26 && Gt.share(4) == 0;
}

bool has_left_of_joined_i(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const auto lies_within = [H](int length, int least, int most) {
    const int share = pct(length, H);
    return share >= least && share <= most;
  };
  // Walks down the outline by shares of the height. With H = 40, a waist vertex in row 8 (20
  // percent), a stem from row 16 (40 percent) and a foot in row 34 (18 rows on, 45 percent) all
  // lie within their limits.
  const int below_dot = next_flat(line, 1);
  if (line.angle[0] >= 16 || !lies_within(line.x[below_dot], 15, 31) || line.angle[below_dot] >= -51) return false;
  int stem = next_flat(line, below_dot + 1);
  if (!lies_within(line.x[stem], 32, 55)) return false;
  const int nearest = prof_min(line.y, below_dot, stem);
  if (nearest > 2 && pct(nearest, W) > 22) return false;
  // A short slanting piece at the top of the stem is skipped, or it would spoil the slope measured
  // down to the foot.
  if (line.dx[stem] <= frac(H, 15) && line.angle[stem] >= 1 && line.angle[stem] < 60) ++stem;
  const int foot = next_bend(line, stem + 1, 25);
  const int slope = angle(line, stem, foot);
  return lies_within(line.x[foot] - line.x[stem], 20, 55) && slope >= -10 && slope <= 10 && line.angle[foot] <= -20;
}

bool has_right_of_joined_i(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  // The longest piece of the right outline is taken for the stem. It has to begin in the upper
  // half and be nearly upright.
  const int stem = prof_argmax(line.dx, 0, line.pieces);
  if (pct(line.x[stem], H) > 50 || pct(line.dx[stem], H) < 26 || std::abs(line.angle[stem]) > 10) return false;
  if (stem != 0) {
    if (line.turn[stem] < 0) {
      // A short piece before a slight bend still belongs to the stem. Asking for stem >= 2 keeps
      // start at 1 or more, as the piece before it is read next.
      const bool starts_earlier = line.turn[stem] >= -9 && stem >= 2 && line.dx[stem - 1] <= frac(H, 15);
      const int start = starts_earlier ? stem - 1 : stem;
      if (!convex(line, 0, start) || pct(line.dy[start - 1], W) > 28) return false;
    }
    const int notch = prof_argmax(R.poly_a.y, 0, stem);
    if (R.poly_a.y[notch] > 1 &&
        (!convex(line, 0, notch) || (pct(line.dy[notch - 1], W) >= 34 && line.angle[notch - 1] < 55)))
      return false;
  }
  // Below the stem the outline may end or step out to the right, but not run on or draw back.
  return stem >= line.pieces - 1 || line.angle[stem + 1] < -14;
}

// A dot above a stem

/// Rows of the dot and of the stem, and the vertices where the stem's outlines begin.
struct DottedStem {
  int dot_end = 0;    // the first row below the dot
  int first_row = 0;  // of the stem
  int runs_from = 0;  // the same by the smoothed runs
  int left = 0;
  int right = 0;
  int rows = 0;
  int dot_left = 0;  // how far the dot is from the sides
  int dot_right = 0;
  int dot_width = 0;
  // Filled in by has_dot: the narrowest inner row of the stem is below 68 percent of the glyph's
  // width.
  bool has_thin_waist = false;
};

/// The first row of the stem by the runs of ink; 0 when the middle of the empty rows isn't one.
int row_below_gap(const GlyphView& view) {
  // The mean position of the empty rows is a percentage of the height, rounded to the nearest row:
  // 30 percent of H = 40 gives (1200 + 50) / 100 = 12.
  const int gap = (view.G.mean(0) * view.H + 50) / 100;
  if (gap >= view.H || view.G.runs(gap) != 0) return 0;
  const int below = prof_first_ge(view.G.row_crossings.values, gap + 1, view.H - 1, 1);
  return below < 0 ? view.H : below;
}

std::optional<DottedStem> find_stem(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  DottedStem stem;
  stem.runs_from = row_below_gap(view);
  const int farthest = highest(L.poly);
  // White as deep as the glyph is wide means an empty row, which separates dot and stem. Without
  // such a vertex the runs of ink have to show the gap.
  if (L.poly.y[farthest] == W) {
    stem.first_row = L.poly.x[farthest];
  } else {
    if (G.share(0) == 0 || stem.runs_from == 0) return {};
    stem.first_row = stem.runs_from;
  }
  stem.dot_end = stem.first_row + 1;
  const auto& ink = G.row_ink.values;
  // The vertex may lie anywhere in the gap, so both its borders are looked up. With ink in rows 0
  // to 5 and again from 10, a vertex in row 8 gives a dot_end of 6 and a first_row of 10.
  if (ink[stem.first_row] == 0) {
    stem.dot_end = prof_last_ge(ink, 0, stem.first_row, 1) + 1;
    stem.first_row = prof_first_ge(ink, stem.first_row, H - 1, 1);
    if (stem.first_row < 0) return {};
  }
  if (stem.runs_from == 0) stem.runs_from = stem.first_row;
  stem.rows = H - stem.first_row;
  stem.right = first_from(R.poly, stem.first_row);
  // Such a vertex still belongs to the step out of the gap; the edge of the stem begins at the
  // next one.
  if (R.poly.turn[stem.right] < -50 && R.poly.angle[stem.right] < -75) ++stem.right;
  stem.left = first_from(L.poly, stem.first_row);
  stem.dot_left = prof_min(L.poly.y, 0, last_up_to(L.poly, stem.dot_end - 1));
  stem.dot_right = prof_min(R.poly.y, 0, last_up_to(R.poly, stem.dot_end - 1));
  stem.dot_width = W - stem.dot_left - stem.dot_right;
  return stem;
}

int width_of_row(const GlyphView& view, int row) { return view.W - view.L.values[row] - view.R.values[row]; }
/// Twice the column of its middle, halved.
int centre_of_row(const GlyphView& view, int row) { return (view.L.values[row] - view.R.values[row] + view.W) >> 1; }

bool has_dot(const GlyphView& view, DottedStem& stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int rows = stem.dot_end;
  if (rows > 1 && runs_of_rows(G, 0, rows - 1).bin_share[1] != 100) return false;
  int widest = 0;
  int narrowest = W;
  for (int row = stem.first_row; row < H; ++row) {
    const int width = width_of_row(view, row);
    widest = std::max(widest, width);
    // Leaves out two rows at either end, where serifs would hide a thin stem. In a stem of four
    // rows or fewer nothing is compared, and narrowest stays W, which is no thin waist.
    if (row > stem.first_row + 1 && row < H - 2) narrowest = std::min(narrowest, width);
  }
  stem.has_thin_waist = pct(narrowest, W) < 68;

  // Height of the dot in percent of its width: 6 rows by 5 columns make 120, well within 33 to
  // 400.
  const int shape = pct(rows, stem.dot_width);
  const int place = pct(stem.first_row, H);
  if (stem.dot_right > frac(W, 83) || shape < 33 || shape > 400 || 3 * rows > H || pct(rows, stem.rows) > 50 ||
      place < 15 || place > 50 || pct(stem.first_row - rows, stem.rows) > 65 || pct(stem.dot_width, widest) < 13)
    return false;
  const int ink = ink_of_rows(G, 0, rows);
  // The dot must fill at least half of its box.
  if (pct(ink, stem.dot_width * rows) < 50) return false;
  const int left = prof_min(L.poly.y, stem.left, L.poly.pieces);
  const int right = prof_min(R.poly.y, stem.right, R.poly.pieces);
  // The stem must come close to both sides of the glyph, with more room on the right.
  return (left <= 2 || left <= frac(W, 19)) && (right <= 2 || right <= frac(W, 51));
}

/// Measures the slant by the long edges; an upright stem must not begin left of its dot.
bool judge_slant(ShapeContext& shape, const GlyphView& view, const DottedStem& stem) {
  const POLYLINE& left = view.L.poly;
  const POLYLINE& right = view.R.poly;
  const int i = prof_argmax(left.dx, stem.left, left.pieces);
  const int j = prof_argmax(right.dx, stem.right, right.pieces);
  // Edges no longer than half the stem are too short to measure; the glyph passes and rule_slant
  // stays as it was.
  if (left.dx[i] <= stem.rows >> 1 || right.dx[j] <= stem.rows >> 1) return true;
  const bool is_upright =
      std::abs(left.angle[i]) < 5 && std::abs(right.angle[j]) < 5 && std::abs(left.angle[i] + right.angle[j]) < 10;
  if (is_upright && stem.dot_left - left.y[i] > 2) return false;
  // The sides have opposite signs when both lean the same way: -12 on the left and 10 on the right
  // give 22 >> 1 = 11.
  shape.rule_slant = (right.angle[j] - left.angle[i]) >> 1;
  return true;
}

bool has_notch_in_stem(const GlyphView& view, const DottedStem& stem) {
  const POLYLINE& line = view.R.poly;
  // Only the upper half is searched, so a bend at the foot isn't taken for a notch.
  const int middle = last_up_to(line, stem.first_row + (stem.rows >> 1));
  for (int k = stem.right; k < middle; ++k)
    if (line.turn[k] > 110 && std::abs(line.dy[k - 1]) >= 3 && line.dy[k] > 2) return true;
  return false;
}

/// The vertices where the outlines leave the stem; the last ones when they don't.
struct StemEnds {
  int left = 0;
  int right = 0;
  int bars = 0;  // rows with several runs, in percent
};

bool find_ends(ShapeContext& shape, const GlyphView& view, const DottedStem& stem, StemEnds& ends) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // A glyph of fewer than 7 columns needs a sharper bend before the outline counts as leaving the
  // stem.
  const int hook = prof_first_le(R.poly.turn, stem.right, R.poly.pieces, W < 7 ? -35 : -25);
  ends.right = hook < 0 ? R.poly.pieces : hook;
  // The right outline must follow the stem for at least half of its rows.
  if (R.poly.x[ends.right] - stem.first_row < stem.rows >> 1) return false;
  if (ends.right < R.poly.pieces) {
    if (pct(R.poly.y[ends.right], H) > 40) return false;
    shape.rule_variant = 1;
  }
  // A convex left outline has no foot, but it must keep near the slope of its longest piece on
  // average.
  if (convex(L.poly, stem.left, L.poly.pieces)) {
    const int slope = L.poly.angle[prof_argmax(L.poly.dx, stem.left, L.poly.pieces)];
    if (mean_slope_dev(L.poly, stem.left, L.poly.pieces, slope) > 10) return false;
    ends.left = L.poly.pieces;
  } else {
    ends.left = next_flat(L.poly, stem.left);
  }
  const CROSSING_PROFILE runs = runs_of_rows(G, stem.runs_from, H - stem.runs_from, 3);
  ends.bars = runs.bin_share[2];
  return runs.bin_share[0] == 0 && ends.bars <= 63 &&
         row_crossings_in_window(Gt, {0, stem.first_row, W - 1, H - 1}).bin_share[3] <= 30;
}

/// A deep bay or rows of two runs must come from the hook of a 'j'.
bool has_fitting_hook(ShapeContext& shape, const GlyphView& view, const DottedStem& stem, const StemEnds& ends) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // With few double rows and no deep bay there is no hook to explain, and the variant is left
  // alone.
  if (ends.bars < 30 && pct(prof_max(R.poly_a.y, stem.right, R.poly_a.pieces), W) < 39) return true;
  const int end = ends.left;
  if (L.poly.x[end] - stem.first_row > stem.rows >> 1) return false;
  if (L.poly.turn[end] >= -49 && stem.dot_right >= 2 && pct(stem.dot_right, W) > 12) return false;
  const int foot = next_bend(L.poly, end + 1, 22);
  const int slope = angle(L.poly, end, foot);
  // The hook must take up a fair part of the stem: 10 rows of 40, or 3 of 15, as stems below 20
  // rows need only 20 percent.
  if (pct(L.poly.x[foot] - L.poly.x[end], stem.rows) < (stem.rows < 20 ? 20 : 25) || slope < -35 || slope > 5)
    return false;
  if (foot < L.poly.pieces && !convex(L.poly, foot, L.poly.pieces)) return false;
  if (!convex(R.poly, stem.right, R.poly.pieces)) {
    const int turn = next_flat(R.poly, stem.right);
    if (R.poly.angle[turn] > -50 || turn >= R.poly.pieces - 1 || !convex(R.poly, turn, R.poly.pieces)) return false;
  }
  // Replaces the 1 that find_ends may have set.
  shape.rule_variant = 4;
  return true;
}

bool stands_below_dot(const GlyphView& view, const DottedStem& stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Half of the rows, rounded up: 31 rows give (32 * 64) >> 7 = 16.
  const int middle = stem.first_row + (((stem.rows + 1) * 64) >> 7);
  const int width = width_of_row(view, middle);
  const int half_dot = ((stem.dot_width + 1) * 64) >> 7;
  if (pct(width, stem.rows) > 75) return false;
  // Only a dot at most half as high as wide is compared with the stem, which may then be neither
  // much thinner nor shifted to the right.
  if (stem.dot_end <= half_dot) {
    if (stem.dot_width - width >= 3 && width < half_dot) return false;
    if (centre_of_row(view, middle) - centre_of_row(view, stem.dot_end >> 1) > frac(W, 19)) return false;
  }
  return pct(depth_of_bays(B), H) <= 15;
}

/// The longest step of more than a few rows away from it.
int steepest_rise(const POLYLINE& line, int from, int height) {
  // 0 stands for no such step, and tell_letter relies on that. Of equal steps the first is kept.
  int found = 0;
  for (int k = from, most = 0; k < line.pieces; ++k) {
    const bool bends = line.turn[k] >= 16 && line.turn[k] < 75 && line.dx[k] > std::max(2, frac(height, 15));
    if (!bends || line.dy[k] <= most) continue;
    most = line.dy[k];
    found = k;
  }
  return found;
}

/// The smallest of the turns or angles from a vertex on, without the last vertex.
int least_of(const Numbers<kMaxPieces + 1>& degrees, int from, int pieces) {
  // Keeps the range from being empty when the start is already the last vertex.
  return degrees[prof_argmin(degrees, from, std::max(from, pieces - 1))];
}

/// Nothing sticks out of the stem, as in an exclamation mark turned over.
bool may_be_exclamation(const GlyphView& view, const DottedStem& stem, int lower_left) {
  const POLYLINE& left = view.L.poly;
  const POLYLINE& right = view.R.poly;
  // With lower_left at the last vertex no piece is left to look at, so the angles are skipped.
  return view.W > 2 && least_of(left.turn, stem.left, left.pieces) > -30 &&
         least_of(right.turn, stem.right, right.pieces) > -30 &&
         (lower_left == left.pieces || least_of(left.angle, lower_left, left.pieces) > -35);
}

/// Whether the stem widens to its foot.
bool widens_downward(const GlyphView& view, const DottedStem& stem) {
  const SISITS_GLYPH& G = view.G;
  const int H = view.H;
  const POLYLINE& ink = G.ink_poly();
  const int gap = prof_argmin_back(ink.y, 0, ink.pieces);
  if (ink.turn[gap + 1] < -55 && pct(ink.dx[gap + 1], stem.rows) >= 76 && ink.angle[gap + 1] < 6) return false;
  // A steep drop in the last piece is left out, since it would weigh on the slope of the whole.
  const int end = ink.angle[ink.pieces - 1] < -60 ? ink.pieces - 1 : ink.pieces;
  const int fall = prof_argmin(ink.angle, gap, end - 1);
  // Ink that dwindles in the upper half of the stem speaks against widening.
  if (ink.angle[fall] < 0 && pct(ink.x[fall] - stem.first_row, stem.rows) < 50) return false;
  if (gap < end - 2) {
    const int bend = prof_argmax(ink.turn, gap + 1, end - 1);
    if (ink.turn[bend] > 30 && (ink.dy[bend] > 2 || pct(ink.x[bend], H) > 75)) return false;
  }
  const int start = ink.angle[gap] < 51 ? gap : gap + 1;
  if (mean_slope(ink, start, end) > 14) return true;
  const int middle = ink.x[start] + ((H - ink.x[start]) >> 1);
  int upper = 0;
  int lower = 0;
  // Adds up the ink of the two halves; with an odd number of rows the lower one gets the extra
  // row. When the slope didn't decide, 50 pixels above 100 below count as widening, 70 above 100
  // don't.
  for (int row = ink.x[start]; row < H; ++row) (row < middle ? upper : lower) += G.ink(row);
  return pct(upper, lower) < 60;
}

/// Tells the letters apart by what their feet do.
int tell_letter(const GlyphView& view, const DottedStem& stem, const StemEnds& ends, bool may_be_question) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int low = stem.first_row + frac(stem.rows, 51);
  const int low_right = first_from(R.poly, low);
  const int left_fall = steepest_fall(L.poly, first_from(L.poly, low));
  const int right_rise = steepest_rise(R.poly, low_right, H);
  const int right_fall = steepest_fall(R.poly, low_right);
  const bool is_long_dot = 3 * stem.dot_end > stem.rows;
  // These rejections come before the early return for may_be_question, so they hold for that
  // result too.
  if (stem.has_thin_waist && 2 * stem.rows < H) return kRejected;
  if (pct(stem.first_row - stem.dot_end, H) > 35) return kRejected;
  if (stem.has_thin_waist && left_fall == 0 && right_fall == 0 && ends.left < L.poly.pieces &&
      L.poly.y[ends.left] > W >> 1 && ends.right == R.poly.pieces && is_long_dot)
    return kRejected;
  if (may_be_question) return any_of("i\232");

  const int middle = stem.first_row + (stem.rows >> 1);
  const int lower_left = first_from(L.poly, middle);
  // The foot swings to the left on both outlines and nothing sticks out on the right.
  const bool is_hook = left_fall != 0 && right_rise != 0 && right_fall == 0;
  if (is_hook && stem.has_thin_waist && is_long_dot) return kRejected;
  if (may_be_exclamation(view, stem, lower_left))
    return widens_downward(view, stem) ? kInvertedExclamation : kDottedLetterOrExclamation;
  // A 'j' must reach more than 2 columns further left than the middle row: with 8 columns of white
  // there, 5 is enough and 6 leaves the letter open.
  if (is_hook) return prof_min(L.poly.y, lower_left, L.poly.pieces) < L.values[middle] - 2 ? 'j' : kDottedLetter;
  return right_fall != 0 ? 'i' : kDottedLetter;
}

}  // namespace

int sisits_rule06(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (has_runs_of_joined_i(view) && has_left_of_joined_i(view) && has_right_of_joined_i(view)) {
    shape.rule_variant = 1;
    return 'i';
  }
  // A separate dot and stem give no rows of three or four runs, and the rows with one run must
  // centre near the middle of the height.
  if (G.share(3) != 0 || G.share(4) != 0 || Gt.share(4) != 0 || G.share(1) < 30 || G.mean(1) < 35 || G.mean(1) > 65)
    return kRejected;
  std::optional<DottedStem> stem = find_stem(view);
  if (!stem || !has_dot(view, *stem) || !judge_slant(shape, view, *stem) || has_notch_in_stem(view, *stem))
    return kRejected;
  StemEnds ends;
  if (!find_ends(shape, view, *stem, ends) || !has_fitting_hook(shape, view, *stem, ends)) return kRejected;
  int imbalance = 0;
  if (ends.right < R.poly.pieces && ends.left < L.poly.pieces)
    imbalance = std::abs(L.poly.turn[ends.left] - R.poly.turn[ends.right]);
  if (imbalance > 75 || !stands_below_dot(view, *stem)) return kRejected;
  return tell_letter(view, *stem, ends, imbalance > 60);
}

}  // namespace tevk
