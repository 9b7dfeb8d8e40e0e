/*
 * Recognises '=', '#' and '?' from run counts and the outlines of the four sides, answering the
 * character or kRejected. The equals sign needs two even bars with white rows between them, or a
 * thin link when no gap is found. The number sign needs white coming in from all four sides and
 * two wide rows. The steps for the question mark have a fixed order, because the rows of the
 * separation and the notch are needed to judge the right side. That test takes its glyphs as
 * arguments, so sisits_rule82 can run it on turned ones.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/marks/dot_gap.h"

namespace tevk {
namespace {

// =

/// Two bars that a thin link joins.
bool has_linked_bars(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks bars = peaks(ink);
  const int upper = bars.at[0];
  const int lower = bars.at[1];
  // The count is tested before the peaks serve as indices. With W = 20 the glyph may be at most 10
  // rows high and both bars need 18 pixels of ink.
  return W >= 2 * H && bars.count == 2 && ink.y[upper] >= W - 2 && ink.y[lower] >= W - 2 &&
         ink.x[upper] <= frac(H, 51) && ink.x[lower] >= frac(H, 77) && prof_min(ink.y, upper, lower) <= frac(W, 13);
}

// #

/// The only bay that is open to the edge; -1 when there are others.
int only_open_bay(const SIDE_PROFILE& side) {
  const PolylinePeaks all = bays(side);
  int found = -1;
  for (int i = 0; i < all.count; ++i) {
    const int k = all.at[i];
    // A bay counts as open when its distance from the edge and its depth in poly_a nearly agree: 9
    // against 7 is open, 9 against 5 closed. A closed bay deeper than 2 fails the side, a
    // shallower one is passed over.
    if (std::abs(side.poly.y[k] - side.poly_a.y[k]) < 3) {
      if (found >= 0) return -1;
      found = k;
    } else if (side.poly_a.y[k] > 2) {
      return -1;
    }
  }
  return found;
}

// Compares the extent of the ink in three rows, which are 2, 10 and 17 for H = 20. The middle may
// be wider than the outer two by any amount, but narrower by 2 at most.
bool has_even_width(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto width = [&](int row) { return W - L.values[row] - R.values[row]; };
  const int margin = std::max(H >> 3, 1);
  const int upper = width(margin);
  const int lower = width(H - margin - 1);
  const int middle = width(H >> 1);
  return std::abs(upper - lower) <= 2 && upper - middle <= 2 && lower - middle <= 2;
}

/// The white between the strokes comes in from all four sides.
bool has_four_bays(const GlyphView& view, const PolylinePeaks& left, const PolylinePeaks& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (left.count < 1 || left.count > 2 || right.count < 1 || right.count > 2) return false;
  const int above = only_open_bay(T);
  const int below = only_open_bay(B);
  if (above < 0 || below < 0 || !has_even_width(view)) return false;
  const int left_end = L.poly.y[left.at[0]];
  int right_depth = R.poly.y[right.at[0]];
  if (right.count == 2) right_depth = std::max(right_depth, R.poly.y[right.at[1]]);
  const int right_end = W - right_depth;
  const int upper_column = T.poly.x[above];
  const int lower_column = B.poly.x[below];
  // Fewer than 4 rows between the upper and lower bay are allowed if the upper one lies further
  // right, as with slanted strokes: H = 24 with depths 8 and 13 leaves 3.
  return right_end - left_end >= 1 && left_end < upper_column && right_end > lower_column &&
         (H - B.poly.y[below] - T.poly.y[above] >= 4 || upper_column > lower_column);
}

/// The rows of both bars.
struct Bars {
  int upper;
  int lower;
};
// Splits the peaks of ink at the middle row, which relies on their coming in row order, and takes
// the widest of either group. Among equals, >= above and > below both choose the one nearest the
// middle.
std::optional<Bars> find_bars(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  int upper_count = 0;
  while (upper_count < std::min(wide.count, 7) && ink.x[wide.at[upper_count]] < (H + 1) >> 1) ++upper_count;
  int upper = wide.at[0];
  for (int i = 1; i < upper_count; ++i)
    if (ink.y[wide.at[i]] >= ink.y[upper]) upper = wide.at[i];
  if (upper_count >= wide.count) return {};
  int lower = wide.at[upper_count];
  for (int i = upper_count + 1; i < wide.count; ++i)
    if (ink.y[wide.at[i]] > ink.y[lower]) lower = wide.at[i];

  const int sum = ink.y[upper] + ink.y[lower];
  if (std::abs(ink.y[upper] - ink.y[lower]) > 2 || sum / 2 < (W + 1) / 2 || ink.x[upper] < H >> 2 ||
      ink.x[lower] > H - (H >> 2))
    return {};
  // The ink must thin out between the bars: with W = 20 and bars of 16 and 15 the mean is 15, so
  // the thinnest place between them may hold 10 at most.
  const int fall = (sum >> 1) - prof_min(ink.y, upper, lower);
  if (fall < W >> 2 || fall < 3) return {};
  return Bars{ink.x[upper], ink.x[lower]};
}

// ?

/// The rows between hook and dot.
struct Separation {
  int row = 0;  // the last white one, or the narrowest
  int stem_end = 0;
  bool is_white = false;
};

// Starts at the mean white row and moves down to the last one of that gap; without white rows it
// takes the narrowest place in the lower half. The part below must then be roughly as high as
// wide: 6 rows on a width of 5 give 120, while a width of 0 gives 0 and fails.
std::optional<Separation> find_separation(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  Separation found;
  int place = 0;
  if (G.share(0) != 0) {
    found.row = (H - 1) * G.mean(0) / 100;
    // Read before the loop moves found.row down. has_dot_below uses it only for a white
    // separation, so the other branch can leave it 0.
    found.stem_end = R.poly.x[last_up_to(R.poly, found.row)] - 1;
    place = G.mean(0);
    if (G.runs(found.row) == 0) {
      while (found.row < H - 1 && G.runs(found.row + 1) == 0) ++found.row;
      place = pct(found.row, H - 1);
      found.is_white = true;
    }
  } else {
    const POLYLINE& ink = G.ink_poly();
    const int neck = prof_argmin_back(ink.y, last_up_to(ink, H >> 1), ink.vertices - 2);
    found.row = ink.x[neck];
    place = pct(found.row, H - 1);
    const int width = prof_max(ink.y, neck, ink.pieces);
    const int ratio = width <= 0 ? 0 : 100 * (H - found.row - 1) / width;
    if (ratio < 70 || ratio > 160) return {};
  }
  if (place < 65 || place > 95) return {};
  return found;
}

/// The white below the hook's end; answers its row, 0 when it isn't that of a question mark.
int find_notch(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(L);
  const int notch = dents.at[0];
  if (dents.count == 0 || dents.count > 2) return 0;
  const int row = L.poly.x[notch];
  const int depth = L.poly.y[notch];
  const int start = valley(L.poly, notch).first;
  const int place = pct(row, H);
  if (pct(L.poly.x[start], H) >= 50 || place > 50 || G.runs(row) != 1) return 0;
  if (place < 40 && (pct(depth - L.poly.y[start], W) < 30 || pct(G.ink(row) + depth, W) < 70)) return 0;
  const int doubles = prof_first_ge(G.row_crossings.values, 0, row - 1, 2);
  if (doubles < 0) return row;
  const auto reaches = [&](GlyphPoint end, int most) {
    return pct(end.col, W) >= 30 && end.row != 0 && pct(end.row - doubles, H) <= most;
  };
  // Starts in the white two columns before the ink. One of the two ways up must end at most 10
  // percent of H below the first doubled row: with H = 30 and doubles = 4, in row 7 or higher. Row
  // 0 counts as a miss.
  const GlyphPoint from{row, depth - 2};
  return reaches(glyph_edge_scan(G, from, EdgeScan::up), 10) ||
                 reaches(glyph_edge_walk(G, from, EdgeWalk::up_right), 10)
             ? row
             : 0;
}

/// Round the hook and in to the stem. Answers the number of bays on the right; none when it isn't that.
std::optional<int> judge_right(const GlyphView& view, int notch_row, int separation) {
  const POLYLINE& line = view.R.poly;
  const int H = view.H;
  const int tip = prof_argmin_back(line.y, 0, line.pieces);
  if (!convex(line, 0, first_from(line, notch_row)) || pct(line.x[tip], H) > 55) return {};
  const PolylinePeaks dents = bays(view.R);
  if (dents.count == 0) {
    const int bend = prof_last_le(line.turn, tip, line.pieces - 1, -1);
    if (bend < 0 || bend == tip || pct(line.x[bend], H) < 50 || mean_slope(line, tip, line.pieces) < 15) return {};
    return 0;
  }
  const int first = dents.at[0];
  if (dents.count > 2 || pct(line.x[first], H - 1) < (dents.count == 2 ? 45 : 55) ||
      mean_slope(line, tip, first) < 10 || (dents.count == 2 && line.x[dents.at[1]] > separation))
    return {};
  return dents.count;
}

// The dot is the stretch of the bottom outline that stays below the separation. With W = 20, 9
// white columns to the right of the stem and a dot ending at column 15, the overhang is 15 + 9 -
// 20 = 4, or 20 percent, within the 35 allowed.
bool has_dot_below(const GlyphView& view, const Separation& separation) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch dot = within(B.poly, H - separation.row);
  if (dot.first == dot.last) return pct(B.poly.x[dot.first], W) >= 20;
  if (pct(dot.length, W) > 55) return false;
  return !separation.is_white || pct(R.values[separation.stem_end] + B.poly.x[dot.last] - W, W) <= 35;
}

bool has_round_top(const GlyphView& view, bool is_parted) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch top = within(T.poly, frac(H, 51));
  return convex(T.poly, top.first, top.last) && pct(top.length, W - 1) >= (is_parted ? 40 : 80) &&
         mean_abs_slope(T.poly, top.first, top.last) >= (is_parted ? 10 : 14);
}

}  // namespace

int sisits_rule62(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(H, W) >= 101 || G.share(2) + G.share(3) + G.share(4) >= 9) return kRejected;
  DotGap gap;
  if (!find_dot_gap(view, gap)) return has_linked_bars(view) ? '=' : kRejected;
  if (gap.rows() > 1 && runs_of_rows(G, gap.upper, gap.rows(), 2).bin_share[1] != 0) return kRejected;
  const int thickness = pct(gap.upper, gap.lower);
  // Heights that differ by 2 rows or less pass without the percentage, which is too coarse for
  // thin bars.
  if (3 * gap.upper > gap.upper_width || (std::abs(gap.upper - gap.lower) > 2 && (thickness < 80 || thickness > 125)))
    return kRejected;
  const int width = pct(gap.upper_width, gap.lower_width);
  return std::abs(gap.upper_width - gap.lower_width) < 3 || (width >= 80 && width < 126) ? '=' : kRejected;
}

int sisits_rule61(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || Gt.share(0) != 0 || G.share(3) != 0 || G.share(4) != 0 || Gt.share(3) > 50 ||
      Gt.share(4) > 15 || L.poly.vertices < 6)
    return kRejected;
  const PolylinePeaks left = bays(L);
  const PolylinePeaks right = bays(R);
  if (!has_four_bays(view, left, right)) return kRejected;
  const std::optional<Bars> bars = find_bars(view);
  if (!bars) return kRejected;
  const auto lies_between = [&](const POLYLINE& line, const PolylinePeaks& dents) {
    for (int i = 0; i < dents.count; ++i)
      if (line.x[dents.at[i]] >= bars->upper && line.x[dents.at[i]] <= bars->lower) return true;
    return false;
  };
  return lies_between(L.poly, left) && lies_between(R.poly, right) ? '#' : kRejected;
}

// The hooked flag is left aside here; sisits_rule82 reads it.
int sisits_rule60(ShapeContext& shape) {
  return sisits_rule60_aux1(shape, *shape.glyph, *shape.glyph_t).found ? '?' : kRejected;
}

QuestionMark sisits_rule60_aux1(ShapeContext& shape, const SISITS_GLYPH& glyph, const SISITS_GLYPH& transposed) {
  const GlyphView view = view_of(glyph, transposed);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // White rows are counted on the shape's own glyph even when turned copies are passed in; a half
  // turn doesn't change their share.
  if (shape.glyph->share(0) > 30) return {};
  const std::optional<Separation> separation = find_separation(view);
  const int notch_row = separation ? find_notch(view) : 0;
  const std::optional<int> right_bays = notch_row == 0 ? std::nullopt : judge_right(view, notch_row, separation->row);
  if (!right_bays) return {};
  bool hooked = false;
  if (*right_bays != 2) {
    if (row_crossings_in_window(Gt, {0, notch_row, W - 1, separation->row}).bin_share[2] > 25) return {};
    hooked = runs_of_rows(G, notch_row, separation->row - notch_row).bin_share[2] != 0;
    if (row_crossings_in_window(Gt, {0, 0, W - 1, separation->row}).bin_share[3] >= 31) return {};
  }
  return {has_dot_below(view, *separation) && has_round_top(view, separation->is_white), hooked};
}

}  // namespace tevk
