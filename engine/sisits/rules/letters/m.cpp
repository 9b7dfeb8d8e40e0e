/*
 * Decides whether a glyph is an 'm', answering the letter or kRejected. Runs of ink, the top, the
 * legs and the outer sides are judged on the whole glyph first; then the two white gaps are looked
 * for from below, and once more after cutting off a base line if that search fails. The deepest
 * top dent is weighed again after such a cut, and the unevenness of the leg gaps sets how strict
 * the hump test is. After a cut the found gaps point into shape.scratch_glyph, so it must not be
 * rebuilt before they have been read.
 */
#include <algorithm>
#include <bit>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

bool has_runs_of_m(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(H, W) < 38 || G.share(4) > 70 || G.share(3) < 30 || G.mean(3) < 35 || G.mean(3) > 72 || G.share(2) > 35 ||
      Gt.share(3) > 15)
    return false;
  const int upper = frac(H, 42);
  const CROSSING_PROFILE middle = runs_of_rows(G, upper, upper);
  return middle.bin_share[3] >= 31 && middle.bin_share[4] <= 68;
}

/// Answers the deepest dent of the top; none when there are too deep ones.
std::optional<int> judge_top(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(T);
  const auto depth = [&](int i) { return pct(T.poly_a.y[dents.at[i]], H); };
  // One dent may take 20 percent of the height, a pair 40 and 50. Three pass if poly_a lies more
  // than 2 below poly at one of them. Whatever the count, the deepest may not exceed half the
  // height.
  if (dents.count == 1 && depth(0) > 20) return {};
  if (dents.count == 2 && (depth(0) > 40 || depth(1) > 50)) return {};
  if (dents.count == 3) {
    bool any_raised = false;
    for (int i = 0; i < 3; ++i) any_raised |= T.poly_a.y[dents.at[i]] < T.poly.y[dents.at[i]] - 2;
    if (!any_raised) return {};
  }
  const int deepest = depth_of_bays(T);
  if (deepest > H / 2) return {};
  return deepest;
}

/// Three legs of one width with even gaps, in a row near the foot. Answers how far the gaps differ, in percent of the
/// width; none when they aren't there.
std::optional<int> judge_legs(const GlyphView& view) {
  const int W = view.W;
  // The row is read from its highest bit, leftmost column first, and shifted on after each stretch
  // so that the next one starts at the top bit again.
  uint64_t pixels = view.G.row_pixels(frac(view.H, 70));
  int ends[6];  // of white and black stretches in turn
  int column = 0;
  for (int i = 0; i < 6; ++i) {
    const int length = i % 2 == 0 ? std::countl_zero(pixels) : std::countl_one(pixels);
    column = std::min(column + length, W);
    ends[i] = column;
    // An empty word counts 64 zeros, and a shift by the full width of the word would be undefined,
    // so long stretches clear it instead.
    pixels = length >= kMaxGlyphRows ? 0 : pixels << length;
  }
  const auto is_near = [W](int difference, int most, int most_share) {
    return std::abs(difference) <= most || pct(std::abs(difference), W - 1) <= most_share;
  };
  // With W 21 and ends 0, 3, 8, 11, 17, 20 the legs are 3 wide and the gaps 5 and 6; the
  // difference of 1 is within bounds and the answer is 5 percent.
  const int gaps = (ends[2] - ends[1]) - (ends[4] - ends[3]);
  const int leg = ends[1] - ends[0];
  const int next = std::countl_zero(pixels);
  // A fourth black stretch is tolerated when it runs to the right edge; otherwise the third leg
  // has to be the last ink of the row.
  const bool ends_here = pixels == 0 || column + next + std::countl_one(pixels << next) >= W;
  if (!is_near(gaps, 1, 8) || !is_near(ends[3] - ends[2] - leg, 1, 10) || !is_near(ends[5] - ends[4] - leg, 1, 15) ||
      !ends_here)
    return {};
  return pct(std::abs(gaps), W - 1);
}

bool has_straight_sides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& left = L.poly;
  // Deviation is measured against the piece with the largest dx, the one spanning most rows, so
  // that short pieces at the ends don't set the direction.
  const auto longest_angle = [](const POLYLINE& line, int from) {
    return line.angle[prof_argmax(line.dx, from, line.pieces)];
  };
  if (mean_slope(left) > 10 || (convex(left) && mean_slope_dev(left, longest_angle(left, 0)) > 18)) return false;
  const int start = last_up_to(left, 1);
  if (concave(left, start, left.pieces) && mean_slope_dev(left, start, left.pieces, longest_angle(left, start)) > 22)
    return false;
  if (pct(area(left), W * H) > 20 || pct(area(R.poly), W * H) > 16) return false;
  if (convex(R.poly) && mean_slope_dev(R.poly, longest_angle(R.poly, 0)) > 23) return false;
  // The first and last pieces may be steep, as at serifs; in between, a steep step of more than a
  // quarter of the width breaks the leg.
  for (const POLYLINE* line : {&left, &R.poly})
    for (int k = 1; k <= line->pieces - 2; ++k)
      if (std::abs(line->angle[k]) > 70 && std::abs(line->dy[k]) > W / 4) return false;
  return true;
}

/// The white below the arches, on the bottom of the glyph or of what stands above a bar.
struct Arches {
  // Not owned: it points into the glyph itself or, after a cut, into the right profile of
  // shape.scratch_glyph.
  const SIDE_PROFILE* bottom = nullptr;
  int rows = 0;   // of that part
  int first = 0;  // vertices
  int second = 0;
};

// Takes the first two gaps, or the second and third when there are more than two. Both must reach
// `level` percent of the rows without parting the glyph, and be of similar depth: 24 and 20 of 40
// rows give 60 and 50, which passes. `arches` is overwritten even when the answer is false.
bool find_arches(const SIDE_PROFILE& bottom, int rows, int level, Arches& arches) {
  const PolylinePeaks gaps = bays(bottom);
  if (gaps.count < 2) return false;
  const int skipped = gaps.count >= 3;
  arches = {&bottom, rows, gaps.at[skipped], gaps.at[skipped + 1]};
  const int first = pct(bottom.poly_a.y[arches.first], rows);
  const int second = pct(bottom.poly_a.y[arches.second], rows);
  return first != 100 && second != 100 && first >= level && second >= level && std::abs(first - second) < 18;
}

/// Cuts off an underline that has run into the feet; the rest stands on its side. Answers its rows, 0 when there is no
/// such line.
int cut_base_bar(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.pass_flags.has_any(Flags(GlyphPass::left_notch_filled) | GlyphPass::right_notch_filled) ||
      mean_abs_slope(B.poly) > 30 || pct(within(B.poly, 3).length, W) < 82)
    return 0;
  // Climbs until three rows in succession have three runs and stops at the topmost of them, which
  // becomes the last row kept. If there are none, row ends at -1 and the height test below turns
  // it down.
  int row = H - 2;
  for (int triples = 0; row >= 0; --row) {
    triples = G.runs(row) == 3 ? triples + 1 : 0;
    if (triples == 3) break;
  }
  const POLYLINE& ink = G.ink_poly();
  if (pct(prof_max(ink.y, first_from(ink, row), ink.pieces), W - 1) < 80 || pct(row + 2, H - 1) < 60) return 0;
  // What remains above the line must meet the same limits on row runs as has_runs_of_m sets for
  // the whole glyph.
  const CROSSING_PROFILE above = runs_of_rows(G, 0, row);
  if (above.bin_share[4] > 70 || above.bin_share[3] < 30 || above.bin_mean[3] < 35 || above.bin_mean[3] > 72 ||
      above.bin_share[2] > 35)
    return 0;
  SISITS_GLYPH& rest = shape.scratch_glyph;
  // Gt is the glyph on its side, so its columns are rows of the letter: cropping at `row` drops
  // the line, the right side becomes the underside, and the width is the number of rows left.
  glyph_crop(rest, Gt, {0, 0, Gt.height - 1, row});
  side_profile_build(rest, GlyphSide::right);
  return rest.width;
}

bool has_fitting_sides(const GlyphView& view, const Arches& arches) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const SIDE_PROFILE& bottom = *arches.bottom;
  const int first = bottom.poly_a.x[arches.first];
  if (runs_of_rows(Gt, 0, first).bin_share[3] > 20) return false;
  const int far = highest(R.poly);
  // Turns down a dent on the right that reaches past the column of the second gap and lies lower
  // than that gap's top, since it would cut through the last leg.
  if (R.poly_a.y[far] > 1 && R.poly.y[far] > W - 1 - bottom.poly_a.x[arches.second] &&
      arches.rows - bottom.poly_a.y[arches.second] - 1 < R.poly.x[far])
    return false;
  // The middle leg has to come down almost as far as the foot.
  if (prof_min(bottom.poly.y, arches.first, arches.second) > frac(arches.rows, 13)) return false;

  const int deepest = std::max(bottom.poly_a.y[arches.first], bottom.poly_a.y[arches.second]);
  // The row where the deeper gap ends in ink. Of 40 rows the limit is (1800 + 19) >> 7 = 14: a gap
  // 25 deep gives 14 and is accepted here, one 24 deep gives 15 and needs the tests of the ink
  // above.
  const int top = arches.rows - deepest - 1;
  if (top <= (arches.rows * 45 + 19) >> 7) return true;
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax_back(ink.y, 0, last_up_to(ink, top));
  if (widest <= 0 || valley(ink, widest).first <= 0) return true;
  const CROSSING_PROFILE above = runs_of_rows(G, 0, top + 1);
  if (above.bin_share[3] > 35) return false;
  const PolylinePeaks dents = bays(R);
  return above.bin_share[2] <= 35 || dents.count != 1 || R.poly_a.x[dents.at[0]] > top ||
         R.poly_a.y[dents.at[0]] <= W / 4;
}

/// Between two legs of the upper half, ink that rises again; `part` is that half, on its side.
bool has_hump(SISITS_GLYPH& part, int rows, int columns, int gap_share) {
  // Shortening the sideways glyph keeps just the columns left of the second gap, so its row ink
  // counts the ink of each of those columns. This alters the caller's glyph.
  part.height = columns;
  glyph_row_ink_build(part);
  const POLYLINE& ink = part.ink_poly();
  const int level = frac(prof_max(ink.y, 0, ink.pieces), 90);
  const PolylinePeaks strokes = peaks(ink);
  for (int i = 0; i + 2 < strokes.count; ++i) {
    const int left = strokes.at[i];
    const int middle = strokes.at[i + 1];
    const int right = strokes.at[i + 2];
    if (ink.y[left] < level || ink.y[right] < level || ink.y[middle] >= level) continue;
    if (ink.x[left] > columns / 2) return false;
    const PolylineStretch around_left = valley(ink, left);
    const PolylineStretch around_right = valley(ink, right);
    int left_end = around_left.last;
    if (left + 2 < left_end && ink.x[left_end - 1] > columns / 2 && ink.angle[left_end - 2] == 0) left_end -= 2;
    int right_start = around_right.first;
    if (ink.dy[right_start - 1] > 0) --right_start;
    // Each flank is taken to end where the ink has fallen halfway from the outer stroke to the
    // middle one.
    const int inner_left = ink.x[prof_last_ge(ink.y, around_left.first, left_end, (ink.y[left] + ink.y[middle]) / 2)];
    const int inner_right =
        ink.x[prof_first_ge(ink.y, right_start, around_right.last, (ink.y[right] + ink.y[middle]) / 2)];
    if (pct(inner_right - ink.x[right_start], inner_right - inner_left - 1) >= 39) continue;
    // The less even the gaps, the smaller the rise that counts as a hump: of 40 rows, a share of 0
    // asks for more than 4, a share of 2 for more than 2, and from 3 on the floor of 1 holds.
    const int least = std::max(div_round_or_self(rows, 10) - div_round_or_self(rows * gap_share, 40), 1);
    if (prof_min(ink.angle, left_end, right_start - 1) < 30 &&
        prof_max(ink.y, left_end + 1, right_start - 1) > ink.y[right_start] + least)
      return true;
  }
  return false;
}

}  // namespace

int sisits_rule14(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_m(view) || pct(depth_of_bays(R), W) > 20) return kRejected;
  const std::optional<int> top_dent = judge_top(view);
  const std::optional<int> gap_share = judge_legs(view);
  if (!top_dent || !gap_share || !has_straight_sides(view)) return kRejected;

  Arches arches;
  const bool is_whole = find_arches(B, H, 45, arches);
  if (!is_whole) {
    const PolylinePeaks gaps = bays(B);
    const int skipped = gaps.count >= 3;
    const auto is_full = [&](int i) { return pct(B.poly_a.y[gaps.at[i]], H) == 100; };
    // White through the whole height parts the glyph, which cutting off a base line can't mend.
    if (gaps.count >= 2 && (is_full(skipped) || is_full(skipped + 1))) return kRejected;
    const int rows = cut_base_bar(shape, view);
    // The top dent is weighed against the shorter letter: 8 rows are 20 percent of 40, but 26 of
    // the 31 that count when 32 rows remain.
    if (rows == 0 || !find_arches(shape.scratch_glyph.right_profile, rows, 40, arches) || pct(*top_dent, rows - 1) > 23)
      return kRejected;
  }
  if (!has_fitting_sides(view, arches)) return kRejected;
  if (mean_slope(arches.bottom->poly_a) < 10) {
    const int columns = arches.bottom->poly.x[arches.second];
    // After a cut the scratch glyph already holds the letter, and arches.bottom points into it, so
    // the crop is made for whole glyphs alone.
    if (is_whole) glyph_crop(shape.scratch_glyph, Gt, {0, 0, Gt.height - 1, arches.rows / 2});
    if (has_hump(shape.scratch_glyph, arches.rows, columns, *gap_share)) return kRejected;
  }
  const int foot = frac(arches.rows, 90);
  // When the test fails, rule_variant keeps the value it came with.
  if (profile_plateau_test(G, {frac(arches.rows, 70), foot, foot, arches.rows - 1, 3})) shape.rule_variant = 1;
  return 'm';
}

}  // namespace tevk
