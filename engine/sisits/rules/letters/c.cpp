/*
 * Decides whether a glyph can be a 'c' or 'C' through a chain of tests on its outlines, run counts
 * and ink, where a single failure rejects it. find_opening fills an Opening that the later tests
 * read, so it has to succeed before them. On the way, results for the caller are left in the
 * ShapeContext as rule_variant, rule_slant and rule_extra. Crops are built in the one
 * shape.scratch_glyph, so a new crop replaces the one before.
 */
#include <algorithm>
#include <bit>
#include <cstdlib>

#include "engine/sisits/letter_parts.h"

namespace tevk {
namespace {

/// Where the letter is open to the right.
struct Opening {
  int vertex;
  int row;
  int depth;
  int upper;  // vertices of the right outline where its lips begin
  int lower;
};

/// The end of the bottom arc on the right.
int bottom_end(const GlyphView& view) {
  const POLYLINE& bottom = view.B.poly;
  // Takes the last vertex in the lower half. The floor of 1 covers a search without result and
  // leaves at least one piece after vertex 0 for the slopes taken over that stretch.
  return std::max(prof_last_le(bottom.y, 0, bottom.pieces, view.H / 2), 1);
}

bool has_runs_of_c(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(3) > 20 || G.share(2) > 75 || Gt.share(3) > 20) return false;
  if (Gt.share(3) != 0 && Gt.mean(3) < 60) return false;
  if (G.share(2) >= 5) return true;
  // Few rows have two runs here, so the lips hardly overhang. The bottom outline then has to start
  // low, or at most 60 percent up if the top outline starts at least 15 percent down.
  const int bottom = pct(B.poly.y[0], H);
  return bottom <= 60 && (bottom <= 45 || pct(T.poly.y[0], H) >= 15);
}

/// A single arc without a bay or a tip.
bool has_round_back(const GlyphView& view) {
  const POLYLINE& back = view.L.poly;
  if (!convex(view.L.poly_c) || depth_of_bays(view.L) != 0) return false;
  const int first = lowest(back);
  if (pct(back.x[first], view.H - 1) > 92) return false;
  // The bounds on first are tested before its neighbours are indexed. A tip is a sharp corner at
  // the leftmost vertex whose two neighbours bend the other way.
  const bool is_tip = first > 0 && first < back.pieces && back.turn[first] >= 61 && back.dy[first - 1] < -2 &&
                      back.dy[first] >= 3 && back.turn[first + 1] < 0 && back.turn[first - 1] < 0;
  return !is_tip && pct(back.x[prof_argmin_back(back.y, 0, back.pieces)], view.H - 1) >= 15;
}

// Some fields are written before the last tests, so opening counts only when the answer is true.
bool find_opening(const GlyphView& view, Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  if (all.count != 1) return false;
  opening.vertex = all.at[0];
  opening.depth = R.poly_a.y[opening.vertex];
  opening.row = R.poly.x[opening.vertex];
  if (pct(opening.depth, W) < 43 || G.runs(opening.row) > 1) return false;

  const PolylineStretch lips = valley(R.poly, opening.vertex);
  opening.upper = lips.first;
  opening.lower = lips.last;
  if (!convex(R.poly, lips.last, R.poly.pieces) || !convex(R.poly, 0, lips.first)) return false;
  const int middle = pct((R.poly.x[lips.first] + R.poly.x[lips.last]) / 2, H);
  return middle >= 25 && middle <= 60;
}

/// A heavy head needs as heavy a foot.
bool has_balanced_ink(const GlyphView& view, const Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int lip = R.poly.x[opening.upper];
  const int head = ink_of_rows(G, 0, lip + 1);
  const int density = pct(head, W * (lip + 1));
  // With width 20 and lip 9 the head has 200 places; 150 inked ones make 75 percent, so the foot
  // needs 110 percent of that ink, 165. From 66 to 70 percent, as much ink as in the head is
  // enough.
  if (density > 65 && pct(ink_of_rows(G, lip + 2, H), head) < (density < 71 ? 100 : 110)) return false;
  if (opening.row <= frac(H, 45)) return true;
  const POLYLINE& ink = G.ink_poly();
  return prof_last_le(ink.angle, 0, last_up_to(ink, opening.row), -70) <= 0 || pct(G.ink(opening.row - 1), W) <= 82;
}

/// Whether the part above the opening is one arc; the bar of an 'e' would make two.
bool has_single_head(ShapeContext& shape, const GlyphView& view, const Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SISITS_GLYPH& head = shape.scratch_glyph;
  // The crop has the letter's columns as its rows. Its run counts therefore go down the columns,
  // and its right side is the lower edge of the head, measured upwards from the opening row.
  glyph_crop(head, Gt, {0, 0, W - 1, opening.row});
  glyph_row_crossings(head);
  if (head.share(2) > 15 || head.share(3) != 0 || head.share(4) != 0) return false;
  if (head.share(2) != 0 && head.mean(2) < 60) return false;

  side_profile_build(head, GlyphSide::right);
  const POLYLINE& below = head.right_profile.poly;
  const PolylinePeaks hollows = bays(head.right_profile);
  if (hollows.count < 2) {
    const int widest = prof_max(G.row_ink.values, 9 * opening.row / 10, opening.row - 1);
    if (pct(widest, W) > (hollows.count == 1 ? 94 : 82)) return false;
  } else if (pct(below.y[hollows.at[0]], opening.row) > 45 && pct(below.y[hollows.at[1]], opening.row) > 45) {
    const int between = prof_argmin(below.y, hollows.at[0], hollows.at[1]);
    // The ink at this point ends in row opening.row - below.y[between]. Opening row 20, lip 12 and
    // distance 7 give row 13 and a result of 0: a stroke that ends level with the lip near the
    // middle of the width is rejected.
    const int above_lip = below.y[between] - opening.row + R.poly.x[opening.upper] + 1;
    if (std::abs(above_lip) < 3 && std::abs(pct(below.x[between], W) - 50) < 20) return false;
  }
  const POLYLINE& coarse = head.right_profile.poly_c;
  if (!convex(coarse)) return true;
  const int back = lowest(coarse);
  return pct(coarse.x[back], W) <= 10 && mean_slope(coarse, back, coarse.pieces) >= 0;
}

bool has_arcs_of_c(ShapeContext& shape, const GlyphView& view, const Opening& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int end = bottom_end(view);
  const int ratio = 100 * H / std::max(B.poly.x[end], 1);
  if (ratio > 180 && R.poly.angle[opening.upper] < 65 && R.poly.angle[opening.lower - 1] > -70 &&
      mean_slope(T.poly) < -20 && mean_slope(B.poly) < -10)
    return false;
  const int top = mean_abs_slope(T.poly);
  // Top and bottom must be about equally steep: 30 against 50 gives -20 and just passes.
  const int difference = top - mean_abs_slope(B.poly, 0, end);
  return top <= 45 && difference >= -21 && difference <= 22 && is_arc_with_beak(shape, view, T) &&
         is_arc_with_beak(shape, view, B);
}

/// A wide row within the head that stands out alone.
bool has_bar_in_head(const GlyphView& view, const Opening& opening) {
  const POLYLINE& ink = view.G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  for (int i = 1; i < wide.count - 1; ++i) {
    const int k = wide.at[i];
    if (ink.y[k] > ink.y[wide.at[0]] && ink.angle[k] < -60 && ink.angle[k - 1] >= 61 && ink.x[k] <= opening.row &&
        pct(ink.y[k], view.W) > 60)
      return true;
  }
  return false;
}

/// The least ink between the widest places of both halves.
int waist(const POLYLINE& ink, int middle) {
  const int first = prof_argmax(ink.y, 0, first_from(ink, middle));
  const int last = prof_argmax_back(ink.y, last_up_to(ink, middle), ink.pieces);
  return ink.y[prof_argmin(ink.y, first, last)];
}

/// The first column of what lies round the opening.
int first_column_of_lips(const GlyphView& view, const Opening& opening) {
  const int inside = view.W - frac(opening.depth, 96);
  const GlyphPoint end = glyph_edge_scan(view.G, {opening.row, inside}, EdgeScan::up);
  return view.G.runs(end.row) != 1 && end.col != view.W - 1 ? end.col : inside;
}

bool has_third_stroke(const GlyphView& view) {
  const CROSSING_PROFILE columns = glyph_row_crossings_to(view.Gt);
  if (columns.bin_share[3] <= 12 || columns.bin_mean[3] >= 60) return false;
  // The mean is a percentage of the width: 40 with width 21 gives column 8. Asking for three runs
  // there and in a column beside it rules out scattered columns that merely average to this place.
  const int middle = (view.W - 1) * columns.bin_mean[3] / 100;
  return columns.values[middle] == 3 && (columns.values[middle - 1] == 3 || columns.values[middle + 1] == 3);
}

/// The lips may bend towards each other, but nothing may stand between them.
bool has_free_opening(ShapeContext& shape, const GlyphView& view, const Opening& opening) {
  const int first_column = first_column_of_lips(view, opening);
  SISITS_GLYPH& lips = shape.scratch_glyph;
  glyph_crop(lips, view.G, {0, first_column, view.H - 1, view.W - 1});
  side_profile_build(lips, GlyphSide::left);
  glyph_row_crossings(lips);

  const POLYLINE& line = lips.left_profile.poly;
  const POLYLINE& depth = lips.left_profile.poly_a;
  const PolylinePeaks hollows = bays(lips.left_profile);
  const int gap = hollows.at[0];
  int count = hollows.count;
  if (count > 1) {
    const int next = hollows.at[1];
    // A first hollow that is empty of ink absorbs the others if the outline comes back by at most
    // 5 percent before the next one. Otherwise just two hollows are allowed, and the second has to
    // be the empty one.
    if (lips.runs(line.x[gap]) == 0) {
      if (pct(line.y[next] - prof_min(line.y, gap, next), view.W) > 5) return false;
      count = 1;
    } else if (lips.runs(line.x[next]) != 0 || count > 2) {
      return false;
    }
    for (int k = gap; k < line.vertices && lips.runs(line.x[k]) != 0; ++k)
      if (line.y[k] == 0) return false;
  }
  if (count != 1) return true;

  // This is the column before the last one of the crop. Width 30 and first column 11 give 19
  // columns and edge 17, so vertices at a distance up to 16 count as lip.
  const int edge = view.W - first_column - 2;
  const int before = line.y[gap] < edge ? gap : std::max(prof_last_le(line.y, 0, gap - 1, edge - 1), 0);
  const int behind_gap = prof_first_le(line.y, gap + 1, line.pieces, edge - 1);
  const int behind = behind_gap < 0 ? line.vertices : behind_gap;
  int end = behind - 1;
  // Starting from -90, a walk over no piece at all also stays below -25 and accepts the opening.
  int steepest = -90;
  for (; end < depth.pieces && (end < behind || depth.y[end] >= 2); ++end)
    steepest = std::max(steepest, depth.angle[end]);
  if (steepest < -25) return true;
  const int start = std::max(prof_last_le(depth.y, 0, before, 1), 0);
  return mean_slope(line, start, before + 1) + mean_slope(line, behind - 1, end) <= 30;
}

}  // namespace

bool is_arc_with_beak(ShapeContext& shape, const GlyphView& view, const SIDE_PROFILE& side) {
  const POLYLINE& line = side.poly;
  const PolylinePeaks hollows = bays(side);
  if (hollows.count == 0) {
    const PolylineStretch slide = profile_jump_scan(line, -35, 15, true);
    return slide.length == 0 || pct(line.x[slide.last] - line.x[slide.first], view.W) < 66;
  }
  int left = hollows.count;
  const int half = side.range / 2;
  // From the second hollow on, or from a single deep one, the outline must keep at least half the
  // range away up to its end. That hollow is then the open end of the arc and not a dent.
  if (left >= 2 || line.y[hollows.at[0]] > half) {
    for (int k = hollows.at[left >= 2 ? 1 : 0]; k < line.vertices; ++k)
      if (line.y[k] < half) return false;
    if (--left == 0) return true;
  }
  const int first = hollows.at[0];
  if (pct(line.x[first], view.W) < 58 || pct(line.y[first], view.H) > 15) return false;
  // The top is recognised by its address, so callers have to pass the member of view itself and
  // not a copy.
  if (&side == &view.T) shape.rule_variant = 1;
  return true;
}

void tell_slant_of_c(ShapeContext& shape, const GlyphView& view) {
  const int slant = -mean_slope(view.L.poly);
  // A slant of 6 is upright at height 17 but not at height 30. If the bottom arc ends beyond 86
  // percent of the width, the slant is stored however small it is.
  const bool is_upright = slant <= (view.H < 18 ? 8 : 4) && pct(view.B.poly.x[bottom_end(view)], view.W) <= 86;
  if (!is_upright) shape.rule_slant = slant;
}

void tell_contrast_of_c(ShapeContext& shape, const GlyphView& view) {
  // Keeps a variant set by is_arc_with_beak, which is why has_arcs_of_c has to run first.
  if (shape.rule_variant != 0) return;
  const int back = waist(view.G.ink_poly(), view.W / 2);
  const int arcs = waist(view.Gt.ink_poly(), view.W / 2);
  if (100 * back / std::max(arcs, 1) > 120) shape.rule_variant = 1;
}

int sisits_rule12(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const int ratio = 100 * view.H / std::max(view.B.poly.x[bottom_end(view)], 1);
  // Height 40 over an arc ending at column 15 gives 266, too narrow only if no row has two runs;
  // column 9 gives 444 and is rejected outright.
  if (ratio > 400 || (ratio > 240 && view.G.share(2) == 0)) return kRejected;

  Opening opening;
  if (!has_runs_of_c(view) || !has_round_back(view) || !find_opening(view, opening)) return kRejected;
  if (!has_balanced_ink(view, opening) || !has_single_head(shape, view, opening)) return kRejected;
  if (!has_arcs_of_c(shape, view, opening) || has_bar_in_head(view, opening)) return kRejected;
  tell_slant_of_c(shape, view);
  tell_contrast_of_c(shape, view);
  if (has_third_stroke(view) || !has_free_opening(shape, view, opening)) return kRejected;
  sisits_rule12_aux3(shape, false);
  return any_of("cC");
}

// Packs ink into the low eight bits of rule_extra, the opening into the next seven and has_bar
// into bit 15. Opening 18 without a bar and ink 160 give 18 * 256 + 160 = 4768. The caps of 127
// and 255 keep one field from spilling into the next.
void sisits_rule12_aux3(ShapeContext& shape, bool has_bar) {
  const SISITS_GLYPH& glyph = shape.glyph->pass_flags.has(GlyphPass::eroded) ? shape.source_glyph : *shape.glyph;
  const SIDE_PROFILE& side = glyph.right_profile;
  const int deepest = highest(side.poly_a);
  int opening = 0;
  if (side.poly_a.y[deepest] != 0) {
    const int row = side.poly.x[deepest];
    const int half = side.poly.y[deepest] >> 1;
    const int below = prof_first_le(side.values, row, glyph.height - 1, half);
    const int above = prof_last_le(side.values, 0, row, half);
    opening = std::min(((below < 0 ? glyph.height : below) - above) << glyph.scale, 127);
  }
  SISITS_GLYPH& quarter = shape.scratch_glyph;
  glyph_crop(quarter, glyph, {0, glyph.width / 2, glyph.height / 2, glyph.width - 1});
  int ink = 0;
  for (int row = 0; row < quarter.height; ++row) ink += std::popcount(quarter.row_pixels(row));
  // The product binds before the shift, so scale 1 multiplies the ink, an area, by 4, while the
  // opening, a length, was multiplied by 2.
  shape.rule_extra = (opening + (has_bar ? 128 : 0)) << 8 | std::min(ink << 2 * glyph.scale, 255);
}

}  // namespace tevk
