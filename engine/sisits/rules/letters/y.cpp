/*
 * Decides from the run counts and side outlines of a glyph whether it can be a 'y' or 'Y'. Two
 * shapes are tried in turn: arms with a tail below their notch, then arms that meet on a single
 * stem. The first is judged with a three-way verdict: a rejection ends the rule, and only an
 * unsettled answer leads on to the second shape. The notch is found early because later tests
 * measure from it, and its search may overwrite the shape's scratch glyph. The rule variant is
 * written only after a shape has passed all its tests.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/letter_parts.h"

namespace tevk {
namespace {

// Places on an outline; 0 for none.

/// The longest step away from it, of a few rows.
int steepest_rise(const POLYLINE& line, int from) {
  int found = 0;
  // With most starting at 0, only pieces with a positive dy count, and of equal ones the first is
  // kept.
  for (int k = from, most = 0; k < line.pieces; ++k) {
    if (line.dx[k] <= 2 || line.turn[k] < 16 || line.turn[k] > 74 || line.dy[k] <= most) continue;
    most = line.dy[k];
    found = k;
  }
  return found;
}
/// Where the tail leaves the arm.
int start_of_tail(const POLYLINE& line, int height) {
  for (int k = 1; k < line.pieces; ++k) {
    const int turn = line.turn[k];
    // A turn of -40 with an angle of 30 gives 30 - 70 = -40, which passes. Turns sharper than -55
    // need a value below -64 as well, so a turn of -60 passes only with an angle under -4.
    const int across = line.angle[k] - (turn + 180) / 2;
    if (line.x[k] >= height / 3 && turn < -11 && across >= -100 && (turn >= -55 || across < -64)) return k;
  }
  return 0;
}

/// The notch between the arms.
struct Notch {
  int column = 0;
  int row = 0;
  int envelope_row = 0;
  int cut_row = 0;  // below a bar that was cut off the top; 0 when there was none
  // Not owned. It points at the view's top profile or, after a cut, at the left profile of the
  // shape's scratch glyph, so that glyph must not be rebuilt while the notch is in use.
  const SIDE_PROFILE* top = nullptr;
};

/// A letter whose arms have been joined by a bar: it is cut off. Answers the row below it, 0 when there is no bar.
int cut_top_bar(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (mean_abs_slope(T.poly) > 19 || std::abs(mean_slope(T.poly)) > 4 || pct(within(T.poly, 3).length, W) < 90)
    return 0;
  const int dent = highest(T.poly_a);
  const int place = pct(T.poly_a.x[dent], W);
  // A dent in the bar is tolerated only when it is shallow and near the middle.
  if (T.poly_a.y[dent] != 0 && (place < 41 || place > 55 || T.poly_a.y[dent] > frac(H, 13))) return 0;
  const POLYLINE& ink = G.ink_poly();
  int row = ink.x[highest(ink)];
  if (row > frac(H, 13)) return 0;
  for (int doubles = 0; row < H; ++row) {
    // Three rows in a row with two runs mark the separate arms; any other row starts the count
    // again, so a single noisy row does not end the bar.
    doubles = G.runs(row) == 2 ? doubles + 1 : 0;
    if (doubles == 3) break;
  }
  // The cut falls on the second of the three rows: with two runs in rows 10, 11 and 12 it is 11.
  // If the arms never part it is H, past the last row of the box, and the empty test below answers
  // 0.
  const int cut = row < H ? row - 1 : H;
  glyph_crop(shape.scratch_glyph, Gt, {0, cut, Gt.height - 1, H - 1});
  if (shape.scratch_glyph.is_empty()) return 0;
  // The crop is taken from Gt, where rows of G run as columns, so the top of the letter is now the
  // left side.
  side_profile_build(shape.scratch_glyph, GlyphSide::left);
  return cut;
}

// Only not_found lets the caller try again with the bar cut off; no_y ends the search at once.
enum class NotchSearch { found, not_found, no_y };

// Looks for a single deep bay in the top profile. One index serves both poly and poly_a, so the
// two must keep matching vertices.
NotchSearch find_notch_on(const GlyphView& view, Notch& notch) {
  const POLYLINE& line = notch.top->poly;
  const POLYLINE& depths = notch.top->poly_a;
  const PolylinePeaks dents = bays(*notch.top);
  if (dents.count == 2 && pct(depths.y[dents.at[0]], view.H) > 17) return NotchSearch::no_y;
  int candidates = 0;
  for (int i = 0; i < dents.count; ++i) {
    const int rows = line.y[dents.at[i]];
    const int depth = depths.y[dents.at[i]];
    if (pct(depth, view.H) > 65 && view.Gt.share(1) > 75) return NotchSearch::no_y;
    if (rows < 2 || 4 * rows >= 3 * view.H) continue;
    // Counted before the depth test, so a second bay rules the letter out even when one of them is
    // too shallow to be the notch.
    if (++candidates == 2) return NotchSearch::no_y;
    // The cut rows count towards the depth. With H = 40 a depth of 8 fails, since 32 <= 40, but
    // after a cut of 3 rows it passes, since 44 > 40.
    if (4 * (depth + notch.cut_row) <= view.H) continue;
    notch.column = depths.x[dents.at[i]];
    notch.row = notch.cut_row + rows;
    notch.envelope_row = rows - depth + 2 * notch.cut_row;
  }
  return notch.column == 0 ? NotchSearch::not_found : NotchSearch::found;
}

// Tries the glyph as it stands, then without its top bar. The scratch glyph is overwritten only if
// the first search ends in not_found and the bar tests pass.
bool find_notch(ShapeContext& shape, const GlyphView& view, Notch& notch) {
  notch.top = &view.T;
  NotchSearch search = find_notch_on(view, notch);
  if (search == NotchSearch::not_found) {
    notch.cut_row = cut_top_bar(shape, view);
    if (notch.cut_row == 0) return false;
    notch.top = &shape.scratch_glyph.left_profile;
    search = find_notch_on(view, notch);
  }
  return search == NotchSearch::found;
}

/// Whether the sides come as far in as the notch, beside it.
bool reaches_notch(const POLYLINE& line, const Notch& notch, int distance) {
  return prof_max(line.y, first_from(line, notch.envelope_row), last_up_to(line, notch.row)) >= distance;
}

// Cheap test on run counts that comes before any outline work. The literal 021 is octal, so it
// equals 17.
bool has_runs_of_y(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(0) == 0 && G.share(1) >= 5 && G.share(1) <= 80 && G.share(2) >= 5 && G.share(3) <= 34 &&
         G.share(4) <= 7 && Gt.share(4) <= 15 && G.mean(1) >= 48 && G.mean(2) <= 65 &&
         !(direction_signature(G.row_crossings, 0) == 021 && G.share(1) < 31);
}

// An unsettled letter may still pass as the stemmed shape, while a rejected one may not.
enum class Verdict { accepted, rejected, unsettled };

/// The upper left must be the arm's, without a step inwards.
Verdict judge_left_arm(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (line.dx[0] > frac(W, 15) && line.angle[0] < -35) {
    const int bend = prof_first_le(line.turn, 1, line.pieces - 1, 0);
    // A negative bend means that no turn was zero or less; the whole outline then counts as one
    // slope, up to its last vertex.
    if (pct(line.x[bend < 0 ? line.pieces : bend], H) > 33) return Verdict::unsettled;
  }
  if (pct(line.x[prof_first_le(line.y, 0, line.pieces, H / 2)], H) > 10) return Verdict::rejected;
  if (L.poly_a.vertices > 2) {
    const int fall = prof_argmin(L.poly_a.angle, 1, L.poly_a.pieces);
    if (L.poly_a.angle[fall] < -60 && pct(L.poly_a.x[fall], H) < 55) return Verdict::unsettled;
    const int rise = prof_argmax(line.angle, 0, line.pieces - 1);
    if (line.angle[rise] > 60 && line.x[rise + 1] < H / 2 && pct(line.dy[rise], W) >= 29 && line.angle[0] > -15)
      return Verdict::rejected;
  }
  const PolylinePeaks dents = bays(L);
  int deep = 0;
  // Each comparison adds 0 or 1, so this counts the bays that reach past the middle column; more
  // than one leaves the letter unsettled.
  for (int i = 0; i < dents.count; ++i) deep += line.y[dents.at[i]] > W / 2;
  if (dents.count == 0 || deep > 1 || (dents.count == 1 && L.poly_a.y[dents.at[0]] == 1 && G.share(1) < 30))
    return Verdict::unsettled;
  return Verdict::accepted;
}

bool has_narrow_foot(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (B.poly.angle[B.poly.pieces - 1] < -5 || pct(within(B.poly, 2).length, W) > 70) return false;
  const PolylinePeaks gaps = bays(B);
  for (int i = 0; i < gaps.count; ++i) {
    const int k = gaps.at[i];
    if ((B.poly_a.x[k] < frac(W, 77) && B.poly_a.y[k] > 1) || B.poly.y[k] < frac(H, 96)) return false;
  }
  return true;
}

bool has_smooth_right(const GlyphView& view) {
  const POLYLINE& line = view.R.poly;
  const int steepest = prof_argmax(line.angle, 0, line.pieces);
  if (line.angle[steepest] >= 61 && steepest < line.pieces - 1 && pct(line.dy[steepest], view.W) > 33) return false;
  int bends = 0;
  // Absolute values keep opposite bends from cancelling: turns of 80, -90 and 100 add up to 270
  // and pass, and a further 30 would fail.
  for (int k = 1; k < view.R.poly_c.pieces; ++k) bends += std::abs(view.R.poly_c.turn[k]);
  return bends <= 290;
}

/// The tail below the notch: thinner than the arms, and not far from its column. Answers its row; 0 for none.
int find_tail(const GlyphView& view, const Notch& notch) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int bay = prof_argmax_back(L.poly_a.y, first_from(L.poly_a, notch.row), L.poly_a.pieces);
  const int row = L.poly.x[bay];
  if (L.poly_a.y[bay] == 0 || row < frac(H, 51)) return 0;
  const int arms = within(notch.top->poly, H / 4).length;
  // The side values are distances from the left and right edges, so what remains of W is the span
  // of the ink in that row.
  const auto width = [&](int at) { return W - L.values[at] - R.values[at]; };
  // The tail may be at most half as wide as the arms: for arms of 30, a width of 15 passes and 16
  // fails.
  if (2 * width(row) > arms || arms < frac(width(H / 2), 115)) return 0;

  // Middle column of the tail: margins of 10 on the left and 20 on the right with W = 50 give (10
  // - 20 + 50) / 2 = 20.
  const int middle = (L.values[row] - R.values[row] + W) >> 1;
  if (middle - notch.column > frac(W, 26) && G.share(3) < 10 && runs_of_rows(G, row, H - row).bin_share[2] < 23 &&
      (pct(L.poly.y[bay] - prof_min(L.poly.y, bay, L.poly.pieces), W) < 55 || notch.cut_row != 0))
    return 0;
  const int longest = polyline_longest_piece(L.poly);
  // The conditional binds last: 0 is returned only when all three conditions hold, that is, a tail
  // left of the notch beside one long, nearly upright left edge.
  return middle < notch.column && L.poly.dx[longest] > frac(H, 96) && L.poly.angle[longest] < 2 ? 0 : row;
}

bool has_right_arm(const GlyphView& view, const Notch& notch) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int bay = prof_argmax(R.poly_a.y, first_from(R.poly_a, notch.row), R.poly_a.pieces);
  // A bay in the right side below the notch is allowed only if few rows there have two runs and
  // none has three.
  if (bay > 0 && R.poly_a.y[bay] > 1) {
    const CROSSING_PROFILE below = runs_of_rows(G, notch.row, H - notch.row);
    if (below.bin_share[2] > 11 || below.bin_share[3] != 0) return false;
  }
  const int step = prof_argmax(line.angle, first_from(line, frac(H, 19)), last_up_to(line, H / 2));
  if (step > 0 && line.angle[step] >= 76 && line.dy[step] > 2) return false;
  // The arm must touch the right edge near the top: with H = 50, first touching in row 4 is 8
  // percent and passes, row 5 is 10 and fails.
  if (pct(prof_first_le(R.values, 0, H - 1, 1), H) > 9) return false;
  return pct(area(line, prof_first_le(line.y, 0, line.pieces, W / 2), lowest(line)), W * H / 2) <= 5;
}

/// The right side of a 'y' may run straight through, or bend where the tail begins.
bool has_tail_on_right(const GlyphView& view, const Notch& notch, int tail_row) {
  const POLYLINE& line = view.R.poly;
  const int upper = last_up_to(line, view.H / 4);
  // A convex right side settles the matter here, while has_stem refuses a letter for the same
  // outline.
  if (line.pieces - upper > 1 && convex(line, upper, line.pieces)) return true;
  const int tail = start_of_tail(line, view.H);
  if (tail == 0)
    return mean_slope_dev(line, line.angle[polyline_longest_piece(line)]) <= 22 &&
           (notch.cut_row == 0 || mean_slope(line) >= 10);
  return line.turn[tail] < 20 || steepest_fall(line, first_from(line, tail_row)) != 0 ||
         steepest_fall(view.L.poly, first_from(view.L.poly, tail_row)) != 0;
}

// Cheap run counts come first, and find_notch must succeed before the tests that take the notch.
// The tail row likewise has to be known before the right side is checked.
Verdict judge_y(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  Notch notch;
  if (!has_runs_of_y(view) || !find_notch(shape, view, notch)) return Verdict::unsettled;
  if (const Verdict arm = judge_left_arm(view); arm != Verdict::accepted) return arm;
  if (!has_narrow_foot(view)) return Verdict::unsettled;
  // Each side is measured from its own edge: with W = 40 and the notch at column 18, the limit is
  // 18 from the left and 23 from the right.
  if (reaches_notch(L.poly, notch, notch.column) || reaches_notch(R.poly, notch, W - notch.column + 1))
    return Verdict::rejected;
  if (!has_smooth_right(view)) return Verdict::unsettled;
  const int tail = find_tail(view, notch);
  if (tail == 0 || !has_right_arm(view, notch) || !has_tail_on_right(view, notch, tail)) return Verdict::unsettled;
  if (notch.cut_row != 0 || has_serifs_on_top(view)) shape.rule_variant = 1;
  return Verdict::accepted;
}

// A 'Y' whose arms meet high on a single stem

bool has_runs_of_stemmed_y(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int low = frac(H, 84);
  // No row near the foot may have two runs, so the letter has to end in one stem.
  return G.share(0) == 0 && G.share(1) >= 30 && G.share(1) <= 85 && G.mean(1) >= 50 && G.mean(1) <= 90 &&
         G.share(2) >= 5 && G.share(2) <= 70 && G.mean(2) <= 40 && G.share(3) <= 20 && G.mean(3) <= 25 &&
         runs_of_rows(G, low, H - low, 3).bin_share[2] == 0;
}

/// The longest level step of the upper half.
int level_step(const POLYLINE& line, int row) {
  int longest = 0;
  const int end = last_up_to(line, row);
  for (int k = 0; k < end; ++k)
    if (std::abs(line.angle[k]) > 75) longest = std::max(longest, line.dy[k]);
  return longest;
}

bool has_arms_of_stemmed_y(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(T);
  if (dents.count != 1 || pct(prof_first_le(R.values, 0, H - 1, 2), H) >= 8) return false;
  const int dent = highest(T.poly_a);
  const int depth = pct(T.poly_a.y[dent], H);
  // The values follow the member order of Notch, so reordering that struct breaks this line. A bay
  // at row 20 with a depth of 14 gives an envelope row of 6.
  const Notch notch{T.poly_a.x[dent], T.poly.y[dent], T.poly.y[dent] - T.poly_a.y[dent], 0, &T};
  if (depth < 20 || depth > 66 || reaches_notch(L.poly, notch, notch.column) ||
      reaches_notch(R.poly, notch, W - notch.column + 1))
    return false;

  const int left_step = level_step(L.poly, H / 2);
  if ((level_step(R.poly, H / 2) > frac(W, 38) && left_step < frac(W, 38)) ||
      (L.poly.dx[0] > frac(H, 15) && L.poly.angle[0] < -30) || bays(L).count >= 2)
    return false;
  const int steepest = prof_argmax(R.poly.angle, 0, R.poly.pieces);
  if (R.poly.x[steepest] < H / 2 && R.poly.angle[steepest] >= 66 && pct(R.poly.dy[steepest], W) > 37) return false;
  if (start_of_tail(L.poly, H) == 0 && left_step < frac(W, 45)) return false;
  // Enough open space on the left is sufficient; otherwise the right side must bend too, and the
  // two lower angles must nearly balance or lean the other way.
  if (pct(area(L.poly_a), W * H) >= 5) return true;
  const auto low_angle = [H](const POLYLINE& line) { return line.angle[last_up_to(line, 3 * H / 4)]; };
  return start_of_tail(R.poly, H) != 0 && low_angle(L.poly) + low_angle(R.poly) <= 20;
}

bool has_stem(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int lower_right = first_from(R.poly, 2 * H / 3);
  const bool left_falls = steepest_fall(L.poly, first_from(L.poly, 2 * H / 3)) != 0;
  const bool right_falls = steepest_fall(R.poly, lower_right) != 0;
  const int gap = highest(B.poly_a);
  const bool is_plain = G.share(3) + G.share(4) == 0 && (B.poly_a.y[gap] == 0 || B.poly.y[gap] <= H / 2);
  // Extra runs or a high gap at the foot are excused only when both sides fall outwards there, as
  // they do above a foot serif.
  if (!is_plain && !(left_falls && right_falls)) return false;
  const int upper = last_up_to(R.poly, H / 4);
  if (R.poly.pieces - upper > 1 && convex(R.poly, upper, R.poly.pieces)) return false;
  // A left side that falls outwards while the right only moves inwards is a tail bending left, not
  // a stem.
  return !(left_falls && steepest_rise(R.poly, lower_right) != 0 && !right_falls);
}

}  // namespace

// Returns the row where the outline drops back below the serif. None is -1, because row 0 is a
// valid answer.
int step_below_serif(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  // A first piece that runs the other way is skipped, so the drop is looked for in piece 1 instead
  // of piece 0.
  const int j = ink.angle[0] > 0;
  return ink.angle[j] < -40 && -ink.dy[j] > frac(view.W, 26) ? ink.x[j] : -1;
}

// Runs the same search as judge_y without the letter tests, and may likewise replace the scratch
// glyph.
TopNotches find_notch_of_y(ShapeContext& shape, const GlyphView& view) {
  Notch notch;
  if (!find_notch(shape, view, notch)) return TopNotches::none;
  return notch.cut_row == 0 ? TopNotches::plain : TopNotches::mended;
}

// The -1 for no step lies outside the range and so gives false.
bool has_serifs_on_top(const GlyphView& view) { return is_within(step_below_serif(view), 0, frac(view.W, 19) - 1); }

// The rule variant is set to 1 or left as it was, never cleared here. Both cases are offered on
// success, since nothing here tells 'y' from 'Y'.
int sisits_rule17(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (view.G.share(4) > 8) return kRejected;
  const Verdict verdict = judge_y(shape, view);
  if (verdict == Verdict::rejected) return kRejected;
  if (verdict == Verdict::unsettled) {
    if (!has_runs_of_stemmed_y(view) || !has_arms_of_stemmed_y(view) || !has_stem(view)) return kRejected;
    if (step_below_serif(view) >= 0) shape.rule_variant = 1;
  }
  return any_of("yY");
}

}  // namespace tevk
