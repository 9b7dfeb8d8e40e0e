/*
 * Judges a glyph by chains of threshold tests on its run counts, side profiles and row widths;
 * sisits_rule22 answers any_of("vV"), sisits_rule19 any_of("wW"), and a failed test gives
 * kRejected. The first takes its measurements once into MeasuresOfV and then chooses between a
 * test for leaning shapes and one for even arms. The second judges the sides, the white below and
 * the two notches above, in that order, and compares what these steps recorded. Cropped or sheared
 * copies live in the scratch glyphs of the ShapeContext, and pointers to their profiles stay in
 * use, so nothing may overwrite them in between.
 */
#include <algorithm>
#include <bit>
#include <cstdlib>
#include <optional>

#include "engine/sisits/letter_parts.h"

namespace tevk {
namespace {

/// The rows or columns whose ink comes near to a side.
struct Touch {
  int first;
  int last;
};
Touch touch_of(const SIDE_PROFILE& side, int level = 1) {
  return {prof_first_le(side.values, 0, side.count - 1, level), prof_last_le(side.values, 0, side.count - 1, level)};
}

int last_deepest(const POLYLINE& depths) { return prof_argmax_back(depths.y, 0, depths.pieces); }

// v

/// What the steps of the rule look at again and again.
struct MeasuresOfV {
  Touch left;
  Touch right;
  Touch bottom;
  int box = 0;    // area
  int notch = 0;  // vertex of the deepest dent of the top
  int notch_column = 0;
  // Depth below the line that closes the dent, whereas notch_rows starts at the top of the box.
  // Their difference tells how low the dent opens.
  int notch_depth = 0;
  int notch_rows = 0;  // how far its ground is from the top
  int deep_dents = 0;
  int first_dent = 0;
  int left_bay = 0;  // vertex
  int left_bay_depth = 0;
  // Start and end stay 0 when left_bay_depth is 0, so a reader has to test the depth or the area
  // first.
  int left_bay_start = 0;  // row
  int left_bay_end = 0;
  int bottom_area = 0;  // of the bays, in percent
  int right_area = 0;
  int ink_peak = 0;  // vertex of the widest row, the last one of equals
  bool has_flat_top = false;
};

MeasuresOfV measure_v(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  MeasuresOfV found{.left = touch_of(L), .right = touch_of(R), .bottom = touch_of(B), .box = (H - 1) * (W - 1)};
  found.notch = highest(T.poly_a);
  found.notch_column = T.poly_a.x[found.notch];
  found.notch_depth = T.poly_a.y[found.notch];
  found.notch_rows = T.poly.y[found.notch];
  const PolylinePeaks dents = bays(T);
  // Going backwards leaves first_dent at the leftmost dent that counts. Dents of depth 1 or less
  // are passed over.
  for (int i = dents.count - 1; i >= 0; --i) {
    if (T.poly_a.y[dents.at[i]] <= 1) continue;
    ++found.deep_dents;
    found.first_dent = dents.at[i];
  }
  found.left_bay = highest(L.poly_a);
  found.left_bay_depth = L.poly_a.y[found.left_bay];
  if (found.left_bay_depth != 0) {
    const PolylineStretch around = valley(L.poly_a, found.left_bay);
    found.left_bay_start = L.poly_a.x[around.first];
    found.left_bay_end = L.poly_a.x[around.last];
  }
  found.bottom_area = pct(area(B.poly_a), found.box);
  found.right_area = pct(area(R.poly_a), found.box);
  found.ink_peak = last_deepest(G.ink_poly());
  return found;
}

bool has_runs_of_v(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(0) == 0 && Gt.share(0) == 0 && G.share(4) == 0 && Gt.share(4) == 0 && H >= 3 && G.share(3) <= 40 &&
         Gt.share(3) <= 15 && G.mean(3) <= 40 && Gt.mean(3) <= 40;
}

/// A bay may only lie where the serifs are.
bool has_plain_sides(const GlyphView& view, const MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // frac counts in 128ths: 104 is about 81 percent of the width and 83 about 65 percent of the
  // height.
  if (v.bottom.last > frac(W, 104) || v.right.last > frac(H, 83)) return false;
  if (v.right_area != 0) {
    const int bay = highest(R.poly_a);
    // A bay on the right passes only in the lowest third, no deeper than about two columns, and
    // closed by a line at least 30 percent of the width in from the edge.
    if (v.right_area > 2 || pct(R.poly_a.y[bay], W) > pct(2, W) || pct(R.poly_a.x[bay], H) < 66 ||
        pct(R.poly.y[bay] - R.poly_a.y[bay], W) < 30)
      return false;
  }
  if (v.bottom_area != 0) {
    const int bay = last_deepest(B.poly_a);
    if (v.bottom_area > 3 || pct(B.poly_a.x[bay], W) > 25 || pct(B.poly.y[bay] - B.poly_a.y[bay], H) < 50) return false;
  }
  return true;
}

// Has to run before has_even_arms, since besides judging it records has_flat_top in v.
bool has_notch(const GlyphView& view, MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (v.notch_depth < frac(W, 38)) {
    const POLYLINE& ink = G.ink_poly();
    // A shallow notch is excused only when the widest row covers more than 80 percent of the width
    // within the top 15 percent: a bar over the arms then hides the real depth. has_angles_of_v
    // may measure it again after cutting the serifs off.
    if (ink.y[v.ink_peak] <= frac(W, 102) || ink.x[v.ink_peak] > frac(H, 19)) return false;
    v.has_flat_top = true;
  }
  const int last = L.poly.pieces - 1;
  const int length = pct(L.poly.dx[last], H);
  const bool ends_inward = length >= 31 && length <= 49 && L.poly.turn[last] < -23 && v.notch_depth < H / 2;
  return v.notch_rows - v.notch_depth <= 3 && !ends_inward && v.deep_dents <= 2 &&
         (v.left_bay_depth <= 1 || L.poly_a.x[v.left_bay] <= (H + 1) / 2);
}

/// Whether the arms are those of a leaning or uneven 'v', which has tests of its own.
bool is_uneven(const GlyphView& view, const MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The tests up to the one with the mean slope name uneven shapes outright, that one clears
  // ordinary shapes, and only what remains is judged by how the edges begin. Moving a test changes
  // which of the two judgements a glyph gets.
  if (v.left_bay_depth >= 2 && v.left_bay_end < H - 1) return true;
  if (v.bottom_area != 0 || G.share(3) != 0 || v.deep_dents > 1) return true;
  if (v.left.first >= 3 && v.left.last < H - 1) return true;
  if (v.left.first < 3 && v.left.last < H - 1 && v.left.last > frac(H, 70) && v.right.last > frac(H, 51)) return true;
  if (v.left.last < frac(H, 26) && convex(R.poly) && R.poly.angle[0] < 0 && v.right.last - v.left.last >= frac(H, 24))
    return true;
  if (v.bottom.last >= (W + 1) / 2 || v.right.last <= frac(H, 19) || mean_slope(R.poly) >= 31 ||
      prof_max(R.poly.angle, 0, R.poly.pieces) >= 50)
    return false;
  // An angle below 0 means that the edge first moves outwards on its way down. A first piece of 2
  // rows, or a second one of the same sign, keeps a single stray pixel from counting.
  const bool starts_inward = R.poly.angle[0] < 0 && (R.poly.x[1] >= 2 || R.poly.angle[1] < 0);
  const bool starts_upright = R.poly.angle[0] < 10 && R.poly.x[1] >= (H + 2) / 4 && R.poly.x[1] <= frac(H, 70) - 1;
  return (starts_inward || starts_upright) && ((L.poly.angle[0] < 0 && L.poly.x[1] > 1) || v.left.last <= frac(H, 19));
}

/// Whether the notch is as deep as the thickness of the strokes lets it be.
bool has_deep_notch(const GlyphView& view, const MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (v.has_flat_top || v.notch_depth >= frac(H, 77)) return true;
  const int offset = std::max(v.notch_column - v.bottom.last, 0);
  // Turns a percentage into 128ths, then into rows, less the columns by which the notch lies right
  // of the last contact below. For 40 rows, 55 percent and an offset of 2: 7090 / 100 = 70, 40 *
  // 70 / 128 = 21, so 19 rows are demanded.
  const auto least = [&](int percent) { return H * ((128 * percent + 50) / 100) / 128 - offset; };
  // More ink in the box lowers the demand, as thick strokes fill the notch. The white under the
  // letter gives a second limit, and meeting either is enough.
  return v.notch_depth >= least(100 - pct(area(G.ink_poly()), v.box)) ||
         v.notch_depth >= least(pct(area(B.poly), W * H));
}

// The outline must not fold back into the ink near the tip. One index runs through the first two
// loops: down to the base, then up from there until 70 percent of the height or the last column.
// Bends above that height are ignored.
bool has_pointed_bottom(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& bottom = B.poly_c;
  const int limit = frac(H, 90);
  const auto bends_back = [&](int k) { return k > 0 && bottom.turn[k] < 0; };
  int k = 0;
  for (; k < bottom.vertices && bottom.y[k] >= 2; ++k)
    if (bottom.y[k] < limit && bends_back(k)) return false;
  for (; k < bottom.vertices && bottom.y[k] < limit && bottom.x[k] < W - 1; ++k)
    if (bends_back(k)) return false;
  for (const SIDE_PROFILE* side : {&L, &R})
    for (int i = side->poly_c.pieces - 1; i >= 0 && side->poly_c.x[i] > frac(H, 45); --i)
      if (side->poly_c.turn[i] < 0) return false;
  return true;
}

bool has_even_arms(const GlyphView& view, const MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int row = frac(H, 77);
  // From the row at 60 percent to the last but one, the white on both sides together has to grow
  // by 2 columns, or the arms do not close in. Short letters skip the test; 30 rows leave 30 - 18
  // - 2 = 10, which is enough.
  if (H - row - 2 > 5 && (L.values[H - 2] + R.values[H - 2]) - (L.values[row] + R.values[row]) < 2) return false;
  if (touch_of(T, 2).last < W - 3 || v.right.first > 2) return false;
  if (v.left_bay_depth > 1 && (v.left_bay_depth > (W + 2) / 4 || L.poly_a.x[v.left_bay] > frac(H, 38))) return false;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  const int last = wide.at[wide.count - 1];
  if (wide.count > 0 && ink.x[last] > frac(H, 96)) {
    const int rise = ink.y[last] - ink.y[valley(ink, last).first];
    if (rise > 5 || (rise == 5 && ink.x[last] != ink.x[v.ink_peak])) return false;
  }
  const int longest = polyline_longest_piece(R.poly);
  return has_deep_notch(view, v) && !(R.poly.angle[longest] < 5 && R.poly.dx[longest] > frac(H, 38)) &&
         !(v.left.last > frac(H, 96) && v.bottom.first > 2) && has_pointed_bottom(view);
}

/// The row below the serifs; 0 when the letter has none worth cutting off.
int end_of_serifs(const GlyphView& view, int ink_peak) {
  const int H = view.H;
  const POLYLINE& ink = view.G.ink_poly();
  if (ink.x[ink_peak] > frac(H, 45)) return 0;
  const int end = valley(ink, ink_peak).last;
  if (ink.y[ink_peak] <= prof_max(ink.y, end, ink.pieces) || ink.y[ink_peak] - ink.y[end] < 4) return 0;
  int steepest = ink.angle[ink_peak];
  int k = ink_peak + 1;
  // Follows the fall in width until it flattens. If 20 columns shrink to 10 within two rows, the
  // angle is about -79, steep enough, and the vertex after that piece is where the cut goes.
  for (; k <= end && !(ink.turn[k] > 0 && ink.angle[k] > -45); ++k) steepest = std::min(steepest, ink.angle[k]);
  return steepest < -44 && ink.x[k] <= frac(H, 49) ? ink.x[k] : 0;
}

/// Judges the angles of the arms, without the serifs.
bool has_angles_of_v(ShapeContext& shape, const GlyphView& view, const MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  // The condition yields 0 or 1: the top row is dropped when the second is wider by more than 2.
  // The bottom row is treated likewise below.
  int first = ink.angle[0] >= 45 && G.ink(1) - G.ink(0) > 2;
  const int last = ink.turn[ink.pieces] >= 45 && G.ink(H - 2) - G.ink(H - 1) > 2 ? H - 2 : H - 1;
  first = std::max(first, end_of_serifs(view, v.ink_peak));

  const SIDE_PROFILE* left = &L;
  const SIDE_PROFILE* right = &R;
  const SIDE_PROFILE* top = &T;
  int rows = H;
  int columns = W;
  if (first != 0 || last != H - 1) {
    SISITS_GLYPH& transposed = shape.scratch_glyph;
    SISITS_GLYPH& part = shape.scratch_glyph2;
    glyph_crop(transposed, Gt, {0, first, Gt.height - 1, last});
    if (glyph_trim(transposed, transposed) == 0) return false;
    glyph_transpose(part, transposed);
    side_profiles_build(transposed);
    side_profiles_build(part);
    // The pointers switch to the scratch glyphs, and the top is the left profile of the transposed
    // copy. Trimming may have taken columns away, so their number is read anew.
    left = &part.left_profile;
    right = &part.right_profile;
    top = &transposed.left_profile;
    rows = last - first + 1;
    columns = transposed.height;
  }
  const POLYLINE& depths = top->poly_a;
  const int depth = prof_max(depths.y, 0, depths.pieces);
  if (bays(*top).count > 1 || depth < 3 || pct(depth, rows) < 27 || depth == rows - 1) return false;
  // The halvings add up to 1.875 times the width: 16 + 8 + 4 + 2 = 30. From that height on, the
  // notch needs 40 percent of the rows.
  if (rows >= columns + columns / 2 + columns / 4 + columns / 8 && depth < frac(rows, 51)) return false;
  if (prof_max(left->poly_a.y, 0, left->poly_a.pieces) > 1) return false;

  const int left_slope = mean_slope(left->poly);
  const int right_slope = mean_slope(right->poly);
  if (right_slope < 15 && std::abs(left_slope - right_slope) > 5) return false;
  const int sum = left_slope + right_slope;
  // The sum of the slopes is the angle at the tip, and the inward turns of the notch add the rest.
  // Edges of 20 degrees each and a notch turning by 140 give 180, as for strokes of even
  // thickness.
  int total = sum;  // of the triangle
  for (int k = 0; k < depths.vertices; ++k) total -= std::min(depths.turn[k], 0);
  // Narrow tips of 14 to 19 degrees have to meet the 180 almost exactly; wider ones up to 65 get
  // 40 degrees of play around 175.
  if (sum >= 20) return sum <= 65 && std::abs(175 - total) <= 40;
  return sum >= 14 && std::abs(180 - total) < 6;
}

bool is_leaning_v(const GlyphView& view, const MeasuresOfV& v) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (v.notch_depth < (H + 1) / 2 || v.right_area != 0 || !convex(R.poly) || v.bottom.first < frac(W, 6) ||
      v.bottom.last > frac(W, 96))
    return false;
  if (v.deep_dents == 2 && (pct(T.poly_a.y[v.first_dent], H) > 15 || pct(T.poly_a.x[v.first_dent], W) > 45))
    return false;
  if (convex(L.poly)) {
    const POLYLINE& line = L.poly;
    // For 40 rows the central ones are 7 to 33. A knee there means a bent arm, while one near
    // either end is tolerated.
    const auto is_central = [H](int row) { return row > frac(H, 20) && row < frac(H, 109); };
    if (line.vertices < 3 || line.vertices > 4 || line.y[1] > 1 || is_central(line.x[1]) || line.angle[0] >= 0 ||
        line.angle[1] < 0 || R.poly.angle[0] >= 0)
      return false;
    if (line.vertices == 3 ? line.angle[1] == 0 : line.angle[1] != 0 || is_central(line.x[2])) return false;
  }
  const int left_area = area(L.poly_a);
  if (left_area > 0 && v.left_bay_start > frac(H, 58)) return false;
  if ((v.left.first > frac(H, 38) && v.right.last < frac(H, 38)) ||
      (v.left.last > frac(H, 96) && v.right.last < frac(H, 13)) ||
      (v.left.last < frac(H, 26) && v.bottom.first < frac(W + 2, 32) && v.bottom.last > frac(W, 90)))
    return false;
  return left_area < 1 || L.poly.y[v.left_bay] < T.poly.x[v.notch];
}

// w

/// How a side runs between its ends.
struct SideOfW {
  int mean = 0;
  // Slopes of both signs cancel in the mean but not in the mean of absolute values: equal pieces
  // of 10 and -10 give mean 0 and spread 10. An edge that moves inwards all the way has spread 0.
  int spread = 0;  // of its slopes
  bool is_convex = false;
};
SideOfW side_of_w(const POLYLINE& line, int height) {
  const int first = last_up_to(line, 1);
  const int last = first_from(line, height - 2);
  const int mean = mean_slope(line, first, last);
  return {mean, mean_abs_slope(line, first, last) - mean, convex(line)};
}

bool has_steps(const POLYLINE& line, int width) {
  for (int k = 1; k <= line.pieces - 2; ++k)
    if (std::abs(line.angle[k]) > 70 && std::abs(line.dy[k]) > width / 4) return true;
  return false;
}

bool judge_left_of_w(ShapeContext& shape, const GlyphView& view, SideOfW& side) {
  const POLYLINE& line = view.L.poly;
  const int H = view.H;
  if (line.angle[line.pieces - 1] < -30 || has_steps(line, view.W)) return false;
  if (line.vertices > 3) {
    const int notch = prof_argmin(line.turn, 1, line.pieces - 1);
    if (line.turn[notch] < -65 && pct(line.x[notch], H - 1) > 30) {
      if (line.angle[notch] < -40) return false;
      // Stays in the context even if a later test rejects the glyph; sisits_rule19 may replace it
      // by 1.
      shape.rule_variant = 4;
    }
  }
  side = side_of_w(line, H);
  // A side that is not convex passes here and is left to the joint tests in has_leaning_sides.
  return !side.is_convex || (side.mean >= -9 && side.spread <= (H < 18 ? 10 : 22));
}

bool judge_right_of_w(const GlyphView& view, SideOfW& side) {
  const POLYLINE& line = view.R.poly;
  const int H = view.H;
  if (mean_slope(line, last_up_to(line, 2), line.pieces) < 0 || has_steps(line, view.W)) return false;
  const int middle = last_up_to(line, H / 2);
  if (middle >= 0 && line.y[middle] > H / 4 && mean_slope(line, middle, line.pieces) < 5) return false;
  side = side_of_w(line, H);
  return !side.is_convex || (side.mean >= -2 && side.spread < 23);
}

bool has_runs_of_w(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(3) >= 41 || (Gt.share(3) >= 18 && Gt.mean(3) > 60)) return false;
  int crowded = 0;
  for (int row = 0; row < H; ++row) crowded += G.runs(row) > 4;
  const int box = (W - 1) * (H - 1);
  if (pct(crowded, H) > 35 || pct(area(R.poly_a), box) > 2 || pct(area(L.poly_a), box) > 8) return false;
  const int left = last_deepest(L.poly_a);
  if (L.poly_a.y[left] > 1 && L.poly_a.x[left] > frac(H, 70)) return false;
  if (pct(depth_of_bays(R), H) >= 10) {
    int doubles = 0;
    for (int column = W / 2; column < W / 2 + W / 2; ++column) doubles += Gt.runs(column) > 1;
    if (doubles > W / 4) return false;
  }
  return mean_abs_slope(T.poly_b) <= 15 && pct(area(T.poly_b), box) <= 15;
}

bool has_leaning_sides(ShapeContext& shape, const GlyphView& view, SideOfW& left, SideOfW& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!judge_left_of_w(shape, view, left) || !judge_right_of_w(view, right)) return false;
  const int last = L.poly.pieces - 1;
  if (pct(L.poly.x[last], H - 1) > 55 && pct(L.poly.dx[last], H - 1) >= 26 && L.poly.turn[last] < -30 &&
      R.poly.angle[R.poly.pieces - 1] > 50)
    return false;
  if (L.poly.vertices == 2 && R.poly.vertices > 2) {
    const int behind = polyline_longest_piece(R.poly) + 1;
    if (behind < R.poly.pieces && R.poly.turn[behind] < -30) return false;
  }
  if (L.poly.vertices > 2 && concave(L.poly) && left.mean < 5 && right.mean < 15) return false;
  // Two convex sides may not draw apart towards the bottom. If both stand nearly upright, their
  // spreads together are limited to 29.
  if (left.is_convex && right.is_convex &&
      (left.mean + right.mean < 0 || (left.mean < 10 && right.mean < 10 && left.spread + right.spread > 29)))
    return false;
  return mean_abs_slope(B.poly) >= 15;
}

/// The white below the middle tip.
struct MiddleBay {
  int column = -1;  // -1 for none
  int rows = 0;
};

bool judge_middle_bay(const GlyphView& view, MiddleBay& middle) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& depths = B.poly_a;
  const PolylinePeaks gaps = bays(B);
  // Without a gap middle.column stays -1, which later skips the comparison with the notches but
  // also closes the mended path in sisits_rule19.
  if (gaps.count == 0) return convex(B.poly) && G.share(3) >= 35 && area(T.poly_a) >= frac((W - 1) * (H - 1), 15);
  if (gaps.count > 2) return false;
  const int first = gaps.at[0];
  const int gap = gaps.at[gaps.count - 1];
  // Of two gaps the last is the middle one. The first may only be a recess at the left end whose
  // closing line runs more than 2 rows above the bottom.
  if (gaps.count == 2 &&
      (depths.y[first] >= B.poly.y[first] - 2 || pct(depths.x[first], W) > 14 || depths.y[gap] > frac(H, 84)))
    return false;
  if (gap == 0) return true;

  int rows = B.poly.y[gap];
  const int start = depths.x[gap];
  int end = start;
  while (end < W && B.values[end] == rows) ++end;
  // The scan stops one past the flat ground, so a ground from column 10 to 13 gives end 14 and the
  // centre 12.
  const int column = middle.column = (start + end) / 2;
  if (depths.y[gap] < rows - 2 || (G.share(4) >= 51 && rows < frac(H, 38)) || column < W / 4 || column > frac(W, 84))
    return false;
  const PolylineStretch around = valley(depths, gap);
  if (mean_slope(depths, around.first, around.last) < -27 || prof_min(depths.turn, around.first, gap - 1) < -60)
    return false;
  // H - rows is the uppermost white row of the gap. An edge that climbs more than 15 percent of
  // the height above it rejects.
  if (glyph_edge_walk(G, {H - rows, column}, EdgeWalk::up_right).row < H - rows - frac(H, 19)) return false;
  const CROSSING_PROFILE left = row_crossings_in_window(Gt, {0, 0, column, H - 1});
  if (left.bin_share[4] != 0 || left.bin_share[3] > 23 ||
      std::abs(mean_abs_slope(B.poly, 0, gap) - mean_abs_slope(B.poly, gap, B.poly.pieces)) > 26)
    return false;
  if (rows > 2) {
    const int beside = std::max(B.values[column - 1], B.values[column + 1]);
    // A ground that is a spike one column wide is lowered to its neighbours: 9 rows beside 5 and 6
    // count as 5.
    if (beside < rows - 2) rows = std::min(B.values[column - 1], B.values[column + 1]);
    const auto weight = [&](int first_column, int last_column) {
      const GlyphWindow window{H - rows, first_column, H - 1, last_column};
      // Converts a percentage back to rows with rounding: 60 percent of 9 rows is (540 + 50) / 100
      // = 5.
      return (row_crossings_in_window(G, window).bin_share[2] * rows + 50) / 100;
    };
    if (std::abs(weight(0, start) - weight(start, W - 1)) > frac(H, 38)) return false;
  }
  middle.rows = rows;
  return true;
}

/// Both dents of the top, on the glyph or on what is left of it without a bar, or upright.
struct Notches {
  // Points to the top of the view or, after mend_top, into scratch_glyph, which therefore must
  // stay unchanged while the notches are judged.
  const SIDE_PROFILE* top = nullptr;
  int height = 0;
  int width = 0;
  int first = 0;  // vertices
  int second = 0;
  bool starts_at_first = false;  // of three
};

// not_found leaves room for a second try on a mended top, whereas no_w ends the search.
enum class NotchSearch { found, not_found, no_w };
NotchSearch find_notches(const GlyphView& view, Notches& notches, bool is_second_try) {
  const SISITS_GLYPH& Gt = view.Gt;
  const POLYLINE& line = notches.top->poly;
  const POLYLINE& depths = notches.top->poly_a;
  const int H = notches.height;
  const PolylinePeaks all = bays(*notches.top);
  notches.starts_at_first = all.count == 3 && depths.y[all.at[0]] > frac(H, 13);
  if (all.count > 3) return NotchSearch::no_w;
  if (all.count < 2) return NotchSearch::not_found;
  notches.first = all.at[0];
  notches.second = all.at[all.count - 1];
  if (all.count == 3) {
    // Of three dents a shallow first one is skipped. Otherwise the outer two are taken, and
    // has_fitting_notches tests the one between them.
    if (!notches.starts_at_first) notches.first = all.at[1];
  } else {
    for (const int k : {notches.first, notches.second})
      if (depths.y[k] < line.y[k] - frac(H, 19)) return NotchSearch::no_w;
    if (!is_second_try && ((depths.x[notches.first] > frac(H, 90) && mean_abs_slope(line, 0, notches.first) > 15) ||
                           (Gt.share(2) >= 36 && Gt.mean(2) >= 66 && Gt.share(1) >= 61 && Gt.mean(1) < 40)))
      return NotchSearch::no_w;
  }
  if (line.y[notches.first] == H || line.y[notches.second] == H) return NotchSearch::no_w;
  const int first = pct(depths.y[notches.first], H);
  const int second = pct(depths.y[notches.second], H);
  // Depths of 40 and 20 percent fail the first try at 25 but pass the second at 20. The first
  // notch may be deeper by 50 points, the second by only 30.
  const int level = is_second_try ? 20 : 25;
  return first >= level && second >= level && first - second < 51 && second - first < 31 ? NotchSearch::found
                                                                                         : NotchSearch::not_found;
}

/// Cuts a bar off the top, or sets a leaning letter upright; whether there was one or the other to do.
bool mend_top(ShapeContext& shape, const GlyphView& view, Notches& notches) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (mean_abs_slope(T.poly_b) > 11) return false;
  SISITS_GLYPH& changed = shape.scratch_glyph;
  const POLYLINE& ink = G.ink_poly();
  const int widest = peaks(ink).at[0];
  if (ink.x[widest] <= frac(H + 2, 32) && ink.y[widest] >= frac(W, 90)) {
    const int end = ink.x[valley(ink, widest).last];
    if (pct(end, H) > 40) return false;
    // In the transposed glyph rows are columns, so changed.width is the number of rows left, and
    // its left profile is the new top.
    glyph_crop(changed, Gt, {0, end, Gt.height - 1, Gt.width - 1});
    notches.height = changed.width;
  } else {
    const int slant = (mean_slope(L.poly) + mean_slope(R.poly)) >> 1;
    if (slant < 6) return false;
    glyph_shear_64(shape.scratch_glyph2, G, slant);
    glyph_transpose(changed, shape.scratch_glyph2);
    notches.width = changed.width;
  }
  if (changed.is_empty()) return false;
  side_profile_build(changed, GlyphSide::left);
  notches.top = &changed.left_profile;
  return true;
}

bool has_fitting_notches(const GlyphView& view, const Notches& notches, const MiddleBay& middle, const SideOfW& left,
                         const SideOfW& right) {
  const SISITS_GLYPH& G = view.G;
  const SISITS_GLYPH& Gt = view.Gt;
  const POLYLINE& line = notches.top->poly;
  const POLYLINE& depths = notches.top->poly_a;
  const int first = depths.x[notches.first];
  const int second = depths.x[notches.second];
  if (notches.starts_at_first && pct(depths.y[bays(*notches.top).at[1]], notches.height) > 45) return false;
  if (runs_of_rows(Gt, second, notches.width - second).bin_share[3] > 20) return false;
  // The shift drops the columns left of the first notch, and the leading zeros count the way to
  // the next ink: a notch at 3 and two zeros give column 5. A row without further ink gives a
  // count past the glyph, hence the cut to the last column.
  const int column = first + std::countl_zero(G.row_pixels(line.y[notches.first]) << first);
  if (std::min(column, notches.width - 1) > second) return false;
  if (middle.column >= 0 && (middle.column < first || middle.column > second)) return false;
  // Nearly upright sides say little, so the middle tip must then rise at least 8 percent of the
  // height above the ground of the first notch.
  if (left.spread < 16 && right.spread < 16 && left.mean < 10 && right.mean < 10 &&
      pct(line.y[notches.first] - prof_min(line.y, notches.first, notches.second), notches.height) < 8)
    return false;
  const POLYLINE& ink = Gt.ink_poly();
  const PolylinePeaks strokes = peaks(ink);
  return strokes.count != 3 || pct(ink.y[strokes.at[1]], ink.y[strokes.at[0]]) >= 25;
}

}  // namespace

// Looks for the notches alone, without testing the sides or the base. After a mending,
// scratch_glyph holds the changed copy.
TopNotches find_notches_of_w(ShapeContext& shape, const GlyphView& view) {
  Notches notches{.top = &view.T, .height = view.H, .width = view.W};
  NotchSearch search = find_notches(view, notches, false);
  if (search == NotchSearch::found) return TopNotches::plain;
  if (search == NotchSearch::no_w || !mend_top(shape, view, notches)) return TopNotches::none;
  return find_notches(view, notches, true) == NotchSearch::found ? TopNotches::mended : TopNotches::none;
}

int sisits_rule22(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!has_runs_of_v(view)) return kRejected;
  MeasuresOfV v = measure_v(view);
  if (!has_plain_sides(view, v) || !has_notch(view, v)) return kRejected;
  // Exactly one of the two judgements runs, and both rely on v as has_notch left it.
  const bool fits =
      is_uneven(view, v) ? is_leaning_v(view, v) : has_even_arms(view, v) && has_angles_of_v(shape, view, v);
  return fits ? any_of("vV") : kRejected;
}

int sisits_rule19(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  SideOfW left;
  SideOfW right;
  MiddleBay middle;
  if (!has_runs_of_w(view) || !has_leaning_sides(shape, view, left, right) || !judge_middle_bay(view, middle))
    return kRejected;

  Notches notches{.top = &view.T, .height = view.H, .width = view.W};
  NotchSearch search = find_notches(view, notches, false);
  const bool was_mended = search == NotchSearch::not_found;
  if (was_mended) {
    if (!mend_top(shape, view, notches)) return kRejected;
    search = find_notches(view, notches, true);
    // Once the top was changed, the white below must have a known column and at least 17 percent
    // of the height to confirm the letter.
    if (middle.column < 0 || pct(middle.rows, view.H) < 17) return kRejected;
  }
  if (search != NotchSearch::found || !has_fitting_notches(view, notches, middle, left, right)) return kRejected;
  // Overrides the 4 that judge_left_of_w may have left.
  if (was_mended || has_serifs_on_top(view)) shape.rule_variant = 1;
  return any_of("wW");
}

}  // namespace tevk
