/*
 * Recognises the dollar and the exclamation mark. For '$' the two hollows of an S are located
 * first, and their vertices then guide the search for the bar: a full column, ends that stick out
 * at top and bottom, or traces inside the hollows; a fitting diagonal is the last resort. For '!'
 * the shape is split at a gap into a stem and a dot, which are judged separately. The '$' rule
 * also stores a slant and may overwrite the scratch glyph of the shape.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/marks/dot_gap.h"

namespace tevk {
namespace {

// $

/// The hollows of the S: the vertices where the white begins and where it is deepest.
struct Hollows {
  int left = 0;
  int left_end = 0;  // behind the fall back to the side
  int right = 0;
  int right_rise = 0;  // the piece that leads in
};

// Takes the first bay and looks on both sides of it for the vertices nearest to the edge; they
// bound the hollow. The fields are written before the limits are tested, so they mean something
// only after a result of true.
bool find_left_hollow(const GlyphView& view, Hollows& hollows) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const PolylinePeaks all = bays(L);
  if (all.count < 1 || all.count > 2) return false;
  const int k = hollows.left = all.at[0];
  const int above = prof_argmin_back(line.y, 0, k);
  const int below = prof_argmin_back(line.y, k, line.pieces);
  hollows.left_end = prof_argmin_back(line.angle, k, below) + 1;
  const int slope = mean_slope(line, above, k);
  // The hollow has to lie between about 38 and 79 percent of the height, since on this side the S
  // opens below its middle. Its upper arm must come back near the edge, and the white must end in
  // a fall of at least 40 degrees.
  return line.angle[hollows.left_end - 1] <= -40 && is_within(L.poly_a.x[k], frac(H, 49), frac(H, 101)) &&
         line.y[k] >= frac(W, 24) && line.y[k] != W && is_within(line.x[above], frac(H, 15), frac(H, 67)) &&
         line.y[above] <= frac(W, 45) && is_within(slope, 10, 82);
}

// Needs find_left_hollow to have succeeded before, as it compares its own hollow with `left` and
// `left_end`.
bool find_right_hollow(const GlyphView& view, Hollows& hollows) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const PolylinePeaks all = bays(R);
  if (all.count < 1 || all.count > 2) return false;
  const int k = hollows.right = prof_argmax_back(R.poly_a.y, 0, R.poly_a.pieces);
  const int below = prof_argmin(line.y, k, line.pieces);
  const int above = prof_argmin_back(line.y, 0, k);
  const int rise = hollows.right_rise = prof_argmax(line.angle, above, k);
  const int row = R.poly_a.x[k];
  // The last test asks for point symmetry: the rows where the right hollow begins and the left one
  // ends should add up to about the height. Rows 6 and 15 in a height of 20 miss it by 1, which is
  // 5 percent and far below the limit of 31.
  return line.angle[rise] >= 37 && is_within(row, frac(H, 17), frac(H, 67)) && line.y[k] >= frac(W, 24) &&
         is_within(line.x[below], frac(H, 56), frac(H, 108)) && line.y[below] <= frac(W, 29) &&
         is_within(mean_slope(line, k, below), -87, -8) && is_within(pct(L.poly_a.x[hollows.left] - row, H), -4, 56) &&
         pct(std::abs(line.x[rise] + L.poly.x[hollows.left_end] - H), H) < 31;
}

bool has_ends_of_dollar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks top = bays(T);
  const int first = top.at[0];
  if (top.count == 2 && T.poly_a.y[first] < T.poly.y[first] - 1 && pct(T.poly.y[first], H) < 70) return false;
  if (top.count == 1 && pct(T.poly_a.y[first], H - 1) > 30) return false;
  // The bottom is held to tighter limits than the top: the bays together must stay below 18
  // percent of the height, while a single one at the top may have 30. A nearly straight base over
  // 91 percent of the width or more is no rounded end of an S.
  if (pct(B.poly.dx[polyline_longest_piece(B.poly)], W) >= 91 || pct(depth_of_bays(B), H - 1) >= 18) return false;
  const POLYLINE& ink = G.ink_poly();
  return peaks(ink).count != 2 || prof_max(ink.turn, 1, ink.pieces - 1) <= 120;
}

/// A full column in the middle.
bool has_full_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = Gt.ink_poly();
  const int bar = highest(ink);
  // The bar has to reach from the first row to the last and stand in the middle third or so.
  // Excluding vertex 0 also keeps the search up to bar - 1 valid.
  if (ink.vertices < 6 || bar == 0 || ink.y[bar] != H || !is_within(ink.x[bar], frac(W, 45), frac(W, 83))) return false;
  const int level = frac(H, 77);
  const int first = prof_last_le(ink.y, 0, bar - 1, level);
  const int last = prof_first_le(ink.y, bar + 1, ink.pieces, level);
  if (first < 0 || last < 0) return false;
  // The two vertices already lie at or below the level, so the columns between them make up the
  // bar: 6 and 10 leave 3. A narrow bar with steep flanks is enough; a wider or softer one has to
  // pass one of the tests that follow.
  if (ink.x[last] - ink.x[first] - 1 <= frac(W, 51) && prof_max(ink.angle, first, bar - 1) >= 80 &&
      prof_min(ink.angle, bar, last - 1) < -79)
    return true;
  const CROSSING_PROFILE runs = glyph_row_crossings_to(G);
  if (runs.bin_share[3] + runs.bin_share[4] > 15) return true;
  return ink.x[first] >= frac(W, 38) && ink.x[last] <= frac(W, 90) && prof_max(ink.y, 0, first) <= level &&
         prof_max(ink.y, last, ink.pieces) <= level;
}

/// What an end of the letter looks like where the bar comes out.
enum class BarEnd { none, likely, certain, other_sign };

/// The dents beside the bar's end; none when there isn't a single one.
std::optional<BarEnd> judge_dent(const GlyphView& view, const SIDE_PROFILE& side, int first, int last) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(side);
  const int k = dents.at[0];
  // Top and bottom are told apart by address, so `side` has to be a reference into this same view.
  // A copy of the top profile would be judged by the limits of the bottom.
  const int steep = &side == &T ? 30 : 40;
  const int depth = side.poly_a.y[k];
  // An empty result leaves the decision to the caller's other tests, unlike BarEnd::none, which
  // ends them.
  if (dents.count != 1 || k <= first || k >= last) return {};
  if (depth > frac(H, 26)) return BarEnd::other_sign;
  if (depth < 2 || (first != 0 && side.poly.angle[first - 1] > -steep) || side.poly.angle[last] < steep ||
      side.poly.x[last] - side.poly.x[first] > frac(W, 51))
    return BarEnd::none;
  // The letter beside the bar should begin about as deep as the dent or somewhat deeper. Shoulders
  // 3 and 4 away from the edge with a dent of 2 in a height of 20 give 3 - 2 = 1, or 5 percent,
  // and pass.
  const int around = std::min(first == 0 ? 0 : side.poly.y[first - 1], side.poly.y[last + 1]);
  return is_within(pct(around - depth, H), -5, 25) ? BarEnd::likely : BarEnd::none;
}

BarEnd judge_bar_end(const GlyphView& view, const SIDE_PROFILE& side, int first_level, int last_level) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = side.poly;
  const bool is_top = &side == &T;
  // The levels are the depths of the hollows, so start and end bound the part of the letter that
  // closes above or below them. Within it, the vertices at most 2 from the edge are taken as the
  // end of the bar.
  const int start = prof_first_le(line.y, 0, line.pieces, first_level);
  const int end = prof_last_le(line.y, 0, line.pieces, last_level);
  const int first = prof_first_le(line.y, start, end, 2);
  const int last = prof_last_le(line.y, start, end, 2);
  if (first < 0 || line.x[end] - line.x[start] < frac(W, 83) ||
      !is_within((line.x[first] + line.x[last]) >> 1, frac(W, 35), frac(W, 96)))
    return BarEnd::none;
  if (first - 1 > start && last + 1 < end &&
      (is_top ? mean_slope(line, start, first - 1) > 5 : mean_slope(line, last + 1, end) < -5))
    return BarEnd::none;
  if (first < last) {
    if (const std::optional<BarEnd> dent = judge_dent(view, side, first, last)) return *dent;
  }
  // The third row from the end must still be narrow, since a rounded end of the letter would have
  // widened by then. The check for first == 0 also protects the read of the piece before it.
  const int row = is_top ? 2 : H - 3;
  if (first == 0 || line.x[last] - line.x[first] > frac(W, 28) ||
      W - L.values[row] - R.values[row] > frac(W, is_top ? 54 : 41))
    return BarEnd::none;
  const int steep = is_top ? 30 : 40;
  const int fall = line.angle[first - 1];
  const int rise = line.angle[last];
  if (fall > -steep || rise < steep) return BarEnd::none;
  if (is_top) return BarEnd::likely;
  // Just the bottom can be certain, and the rule accepts that without a look at the top. It takes
  // two flanks steeper than 70 degrees or a single pointed vertex.
  const bool is_certain = (fall < -70 && rise > 70) || (first == last && line.turn[first] >= 131);
  return is_certain ? BarEnd::certain : BarEnd::likely;
}

/// Cuts off the half above or below a row: the bar has to stand between two hollows.
bool has_bar_in_half(ShapeContext& shape, const GlyphView& view, bool lower, int row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The scratch glyph is shared and overwritten by each call, so nothing from the first half
  // survives the second. Only the result may be used afterwards.
  SISITS_GLYPH& half = shape.scratch_glyph;
  const int first = lower ? row : 0;
  const int last = lower ? H - 1 : row;
  glyph_crop(half, Gt, {0, first, W - 1, last});
  side_profile_build(half, lower ? GlyphSide::left : GlyphSide::right);
  const POLYLINE& depths = (lower ? half.left_profile : half.right_profile).poly_a;
  const PolylinePeaks hollows = peaks(depths);
  if (hollows.count < 2 || hollows.count > 3 || depths.x[hollows.at[1]] - depths.x[hollows.at[0]] > frac(W, 70))
    return false;
  // A hollow as deep as the whole half is open right through, with no ink to close it.
  for (int i = 0; i < hollows.count; ++i)
    if (depths.y[hollows.at[i]] == half.width) return false;
  const CROSSING_PROFILE runs = runs_of_rows(G, first, last - first + 1);
  if (runs.bin_share[3] >= 40) return true;
  if (runs.bin_share[3] + runs.bin_share[4] == 0) return false;
  const CROSSING_PROFILE columns = glyph_row_crossings_to(half);
  // Between the hollows, a spike one unit wide on both sides that touches the edge has to be a
  // single run; if it is broken, it isn't taken for a bar.
  for (int k = hollows.at[0] + 1; k < hollows.at[hollows.count - 1]; ++k)
    if (depths.y[k] == 0 && depths.dx[k - 1] == 1 && depths.dx[k] == 1 && columns.values[depths.x[k]] > 1) return false;
  return true;
}

bool has_bars_in_hollows(ShapeContext& shape, const GlyphView& view, const Hollows& hollows) {
  const POLYLINE& L = view.L.poly;
  const POLYLINE& R = view.R.poly;
  const int left = hollows.left_end;
  const int right = hollows.right_rise;
  if (R.y[hollows.right] - view.W + L.y[hollows.left] >= frac(view.W, 38)) return false;
  // Moves up from the end of the left hollow to the row where half of the fall is reached. With a
  // depth of 2 at the end and a fall of 8, dy is -8 and the row sought has a depth of 6. The start
  // of the piece bounds the walk; the right side is handled the same way downwards.
  int below = L.x[left];
  while (below > L.x[left - 1] && view.L.values[below] < L.y[left] - (L.dy[left - 1] >> 1)) --below;
  int above = R.x[right];
  while (above < R.x[right + 1] && view.R.values[above] < R.y[right] + (R.dy[right] >> 1)) ++above;
  // The upper half is best cut at the last row with three runs, where the bar shows beside both
  // strokes. Row 0 isn't tested and stands for no hit, in which case the cut is made just before
  // the middle of the rise.
  int triple = above - 1;
  while (triple > 0 && view.G.runs(triple) < 3) --triple;
  return has_bar_in_half(shape, view, false, triple > 0 ? triple : above - 1) &&
         has_bar_in_half(shape, view, true, below + 1);
}

/// The middle of the S, between the last bends before and behind it.
bool has_diagonal(const GlyphView& view, const Hollows& hollows) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left_end = hollows.left_end - 1;
  // Bends of less than 10 degrees are walked over, so that a stretch split into several nearly
  // straight pieces is measured as one.
  int left_start = left_end - 1;
  while (left_start > 0 && std::abs(L.poly.turn[left_start]) < 10) --left_start;
  const int right_start = hollows.right_rise + 1;
  int right_end = right_start + 1;
  while (right_end < R.poly.pieces && std::abs(R.poly.turn[right_end]) < 10) ++right_end;
  const int left = angle(L.poly, left_start, left_end);
  const int right = angle(R.poly, right_start, right_end);
  const auto chord = [H](const POLYLINE& line) { return vector_angle(0, line.y[0], H - 1, line.y[line.pieces]); };
  if (std::abs(left - chord(L.poly)) > 20 || std::abs(right - chord(R.poly)) > 20 || std::abs(left - right) > 22)
    return false;
  const auto has_double_rows = [&](int first, int last) {
    const CROSSING_PROFILE runs = runs_of_rows(G, first, last - first + 1);
    return runs.bin_share[2] >= 40 && runs.bin_share[3] == 0 && runs.bin_share[4] == 0;
  };
  return has_double_rows(L.poly.x[left_start], L.poly.x[left_end]) &&
         has_double_rows(R.poly.x[right_start], R.poly.x[right_end]);
}

// !

/// A side of the stem: only slight notches.
bool is_smooth(const POLYLINE& line, int end, int stem, int slight) {
  if (end < 1) return false;
  if (end == 1) return true;
  // A turn down to `slight` is harmless anywhere, and one down to -50 only if the step after it is
  // at most 2 and it lies in the upper two thirds or so of the stem. With -30 as the limit, a turn
  // of -40 depends on these two conditions and -51 always fails. A single piece has no inner
  // vertex and has returned before.
  const int notch = prof_argmin(line.turn, 1, end - 1);
  const int turn = line.turn[notch];
  return turn >= -50 && (turn >= slight || (std::abs(line.dy[notch]) <= 2 && line.x[notch] <= frac(stem, 83)));
}

/// The longest steep step above a row.
int steep_step(const POLYLINE& line, int row) {
  int longest = 0;
  for (int k = 0; k < last_up_to(line, row); ++k)
    if (line.angle[k] > 65) longest = std::max(longest, line.dy[k]);
  return longest;
}

bool has_upright_stem(const GlyphView& view, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left_end = last_up_to(L.poly, stem);
  const int right_end = last_up_to(R.poly, stem);
  if (!is_smooth(L.poly, left_end, stem, -30) || !is_smooth(R.poly, right_end, stem, -35)) return false;
  const auto longest_angle = [](const POLYLINE& line, int end) { return line.angle[prof_argmax(line.dx, 0, end - 1)]; };
  // Both sides should lean alike, so the angles of their longest pieces must nearly cancel out.
  // They may leave 35 degrees, which allows for a stem that tapers towards the dot.
  if (std::abs(longest_angle(R.poly, right_end) + longest_angle(L.poly, left_end)) > 35 ||
      steep_step(L.poly, 2 * stem / 3) > (W + 2) >> 2)
    return false;
  const int left = prof_min(L.poly.y, 0, first_from(L.poly, stem - 1));
  const int right = W - prof_min(R.poly.y, 0, first_from(R.poly, stem - 1));
  if (right - 3 * left > 2 * stem) return false;
  const CROSSING_PROFILE columns = row_crossings_in_window(Gt, {left, 0, right - 1, stem - 1});
  return columns.bin_share[2] + columns.bin_share[3] + columns.bin_share[4] <= 25;
}

bool has_dot(const GlyphView& view, const DotGap& gap) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int stem = gap.upper;
  const int rows = gap.lower;
  const int shape = pct(rows, gap.lower_width);
  // The proportions bind the three parts to each other. A stem of 14 rows, a gap of 3 and a dot of
  // 3 pass in a height of 20: the stem has 70 percent, the gap 21 percent of the stem, and the dot
  // is as high as the gap.
  if (runs_of_rows(G, 0, stem - 1, 2).bin_share[0] != 0 || runs_of_rows(G, gap.lower_row, rows, 2).bin_share[0] != 0 ||
      !is_within(pct(stem, H), 50, 90) || rows > frac(stem, 70) || !is_within(shape, 40, 500) ||
      pct(gap.rows(), stem) > 54 || pct(rows, gap.rows()) < 30)
    return false;
  const int ink = ink_of_rows(G, gap.lower_row, H);
  const int below = first_from(L.poly, gap.lower_row);
  return pct(ink, gap.lower_width * rows) >= 60 && below >= 0 && pct(prof_min(L.poly.y, below, L.poly.pieces), H) <= 10;
}

}  // namespace

int sisits_rule55(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The upper left corner has to be white for about a fifth of the width, as the S starts with a
  // curve there. The height must be at least some 90 percent of the width.
  if (H <= 5 || G.share(0) >= 6 || H < frac(W, 115) || L.poly.y[0] < frac(W, 26)) return kRejected;
  Hollows hollows;
  if (!find_left_hollow(view, hollows) || !find_right_hollow(view, hollows) || !has_ends_of_dollar(view))
    return kRejected;
  // Set once the S is established, before the bar is looked for, so the value remains even if the
  // shape is rejected below.
  shape.rule_slant = -mid_line_angle(view);
  if (has_full_bar(view)) return '$';

  const int left_row = L.poly_a.x[hollows.left];
  const int right_row = R.poly_a.x[hollows.right];
  const BarEnd top = judge_bar_end(view, T, left_row, right_row);
  // The bottom profile counts from the last row, so the rows are converted: in a height of 20, row
  // 12 becomes 7 and row 7 becomes 12.
  const BarEnd bottom = judge_bar_end(view, B, H - left_row - 1, H - right_row - 1);
  if (top == BarEnd::other_sign || bottom == BarEnd::other_sign) return kRejected;
  // A sign of something else at either end has already ruled the '$' out. A certain bottom counts
  // alone, while likely ends have to occur in pairs; a single likely one falls through to the
  // hollows and the diagonal.
  if (bottom == BarEnd::certain || (top != BarEnd::none && bottom != BarEnd::none)) return '$';
  return has_bars_in_hollows(shape, view, hollows) || has_diagonal(view, hollows) ? '$' : kRejected;
}

int sisits_rule54(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const SISITS_GLYPH& G = view.G;
  DotGap gap;
  if (G.share(2) + G.share(3) + G.share(4) != 0 || G.share(1) < 60 || mean_abs_slope(view.L.poly) > 27)
    return kRejected;
  // The order is fixed: find_dot_gap fills the gap, whose upper part is then tested as the stem
  // and whose lower part as the dot.
  return find_dot_gap(view, gap) && has_upright_stem(view, gap.upper) && has_dot(view, gap) ? '!' : kRejected;
}

}  // namespace tevk
