#pragma once
// The notation that rules are written in.
//
// A rule looks at a glyph from its four sides, one test after the other, and gives up at the first that fails:
//
//   int sisits_rule12(ShapeContext& shape) {
//     const auto [H, W, G, Gt, L, R, T, B] = view_of(shape);
//     const PolylinePeaks openings = bays(R);
//     if (openings.count != 1 || pct(R.poly_a.y[openings.at[0]], W) < 43) return kRejected;
//     ...
//
// What has to be known:
// - Directions. On L and R a polyline's x is the ROW and y the distance from that side; on T and B x is the column. Row
//   0 is on top. A stroke leans to the right when L's angles are negative and R's are positive.
// - Empty rows have the value W on L and R, empty columns H on T and B.
// - G.runs(r), G.ink(r): ink runs and ink pixels of row r. G.share(k), G.mean(k): how many percent of the rows have k
//   runs, and where they lie on the average, in percent of the height; k = 4 stands for more as well. Gt has the same
//   of the columns.
// - Searches answer -1 when they find nothing; whatever is read there, or behind the last vertex, is 0. Where that
//   would let a wrong glyph through, test for it.
// - Numbers are whole. `/` truncates toward zero, `>>` rounds down, pct and frac round.
// - A rule changes nothing but `rule_slant`, `rule_variant`, `rule_extra` and the scratch glyphs of the context. To go
//   on with a changed glyph, make a view of it: shear into `scratch_glyph`, transpose that into `scratch_glyph2`,
//   glyph_features_build both, then view_of(scratch_glyph, scratch_glyph2).
// - A rule answers its character, any_of("cC") for characters that look alike to it, kRejected or kNoOpinion.
//   Characters beyond ASCII have the codes of internal_codes.h.
// - Tests that a rule is made of are functions of the unnamed namespace, named by what they ask; they take the view, or
//   the side they look at. What they find out beside their answer they return.
//
// Each file in rules/ holds the rules of one letter or of a few that resemble each other. Unbuilt ones have no opinion.
// tests/engine/sisits/drawn_letter.h asks one rule, or all of them, about a letter of a font; bench_shape_rules
// prints which letters are taken for which.
#include "engine/sisits/glyph_transforms.h"
#include "engine/sisits/polyline.h"
#include "engine/sisits/rules.h"
#include "engine/sisits/shape_classes.h"
#include "engine/sisits/shape_measures.h"
#include "engine/sisits/side_profile.h"

namespace tevk {

/// A glyph from all sides.
struct GlyphView {
  int H;  // rows
  int W;  // columns
  const SISITS_GLYPH& G;
  const SISITS_GLYPH& Gt;  // transposed: its rows are the columns
  const SIDE_PROFILE& L;
  const SIDE_PROFILE& R;
  const SIDE_PROFILE& T;
  const SIDE_PROFILE& B;
};

inline GlyphView view_of(const SISITS_GLYPH& glyph, const SISITS_GLYPH& transposed) {
  return {glyph.height,
          glyph.width,
          glyph,
          transposed,
          glyph.left_profile,
          glyph.right_profile,
          transposed.left_profile,
          transposed.right_profile};
}
inline GlyphView view_of(const ShapeContext& shape) { return view_of(*shape.glyph, *shape.glyph_t); }

/// a in percent of b, rounded.
constexpr int pct(int a, int b) { return percent_of(a, b); }
/// k / 128 of a length, rounded.
constexpr int frac(int length, int k) { return (k * length + 64) >> 7; }
constexpr bool is_within(int number, int least, int most) { return number >= least && number <= most; }
constexpr bool is_near(int number, int middle, int most) { return is_within(number, middle - most, middle + most); }

// Of a polyline between two vertices, or of all.
inline int mean_slope(const POLYLINE& p, int from, int to) { return polyline_mean_slope(p, from, to); }
inline int mean_slope(const POLYLINE& p) { return mean_slope(p, 0, p.pieces); }
inline int mean_abs_slope(const POLYLINE& p, int from, int to) { return polyline_mean_abs_slope(p, from, to); }
inline int mean_abs_slope(const POLYLINE& p) { return mean_abs_slope(p, 0, p.pieces); }
inline int mean_slope_dev(const POLYLINE& p, int from, int to, int slope) {
  return polyline_mean_slope_dev(p, from, to, slope);
}
inline int mean_slope_dev(const POLYLINE& p, int slope) { return mean_slope_dev(p, 0, p.pieces, slope); }
inline int mean_height(const POLYLINE& p, int from, int to) { return polyline_mean_height(p, from, to); }
inline int mean_height(const POLYLINE& p) { return mean_height(p, 0, p.pieces); }
inline int area(const POLYLINE& p, int from, int to) { return polyline_area(p, from, to); }
inline int area(const POLYLINE& p) { return polyline_area_all(p); }
/// No turn towards the side between the two vertices.
inline bool convex(const POLYLINE& p, int from, int to) { return prof_none_negative(p, from, to); }
inline bool convex(const POLYLINE& p) { return profile_none_negative_rec(p); }
/// No turn away from it.
inline bool concave(const POLYLINE& p, int from, int to) { return polyline_none_positive(p, from, to); }
inline bool concave(const POLYLINE& p) { return polyline_none_positive_all(p); }

/// The direction from one vertex to another.
inline int angle(const POLYLINE& p, int from, int to) { return vector_angle(p.x[from], p.y[from], p.x[to], p.y[to]); }

// Vertices.
/// The first of the highest and of the lowest.
inline int highest(const POLYLINE& p) { return polyline_highest_vertex(p); }
inline int lowest(const POLYLINE& p) { return polyline_lowest_vertex(p); }
inline PolylinePeaks peaks(const POLYLINE& p) { return prof_count_peaks(p); }
inline PolylinePeaks bays(const SIDE_PROFILE& side) { return prof_count_peaks(side.poly_a); }
/// Where the valley around a vertex ends on each side.
inline PolylineStretch valley(const POLYLINE& p, int vertex) { return profile_local_min(p, vertex); }
inline int last_deepest_bay(const SIDE_PROFILE& side) { return prof_argmax_back(side.poly_a.y, 0, side.poly_a.pieces); }
/// How deep the deepest one is; 0 without any.
inline int depth_of_bays(const SIDE_PROFILE& side) { return prof_max(side.poly_a.y, 0, side.poly_a.pieces); }
/// The first one from a vertex on that doesn't bend away from the side; the last one when all do.
inline int next_flat(const POLYLINE& p, int from) {
  const int k = prof_first_le(p.turn, from, p.pieces - 1, 0);
  return k < 0 ? p.pieces : k;
}
/// The farthest one apart from both ends; of all when there are only those.
inline int farthest_inside(const POLYLINE& p) {
  return p.vertices < 3 ? highest(p) : prof_argmax(p.y, 1, p.vertices - 2);
}
/// Where the longest step towards the side begins, with a bend that way; 0 for none.
inline int steepest_fall(const POLYLINE& p, int from) {
  int found = 0;
  for (int k = from, least = 0; k < p.pieces; ++k) {
    if (p.turn[k] >= -15 || p.dy[k] >= least) continue;
    least = p.dy[k];
    found = k;
  }
  return found;
}
/// The first one at x or behind it; the last one at x or before it.
inline int first_from(const POLYLINE& p, int x) { return polyline_first_x_ge(p, x); }
inline int last_up_to(const POLYLINE& p, int x) { return profile_last_le_rec(p, x); }
/// From the first to the last one that comes within `level` of the side; -1 when none does.
inline PolylineStretch within(const POLYLINE& p, int level) {
  const int first = prof_first_le(p.y, 0, p.pieces, level);
  const int last = prof_last_le(p.y, 0, p.pieces, level);
  return {first, last, p.x[last] - p.x[first]};
}

/// As many as the glyph had before it was halved or doubled.
inline int rows_in_print(const SISITS_GLYPH& glyph) { return (glyph.height << glyph.scale) >> 1; }

/// The ink of the rows before `end`.
inline int ink_of_rows(const SISITS_GLYPH& glyph, int from, int end) {
  int sum = 0;
  for (int row = from; row < end; ++row) sum += glyph.ink(row);
  return sum;
}
/// An odd row in the middle counts for both halves.
inline int ink_of_half(const SISITS_GLYPH& glyph, bool second) {
  const int half = glyph.height / 2;
  return second ? ink_of_rows(glyph, half, glyph.height) : ink_of_rows(glyph, 0, glyph.height - half);
}

/// The slope of the line through the middles of the upper and the lower rows.
inline int mid_line_angle(const GlyphView& view) {
  const auto middle = [&](int row) { return (view.L.values[row] - view.R.values[row] + view.W) >> 1; };
  return vector_angle(2, middle(2), view.H - 3, middle(view.H - 3));
}

/// The rows from one place on by their runs, as counted for the whole glyph.
inline CROSSING_PROFILE runs_of_rows(const SISITS_GLYPH& glyph, int first, int count, int bins = 5) {
  return bin_distribution(glyph.row_crossings.values, first, count, bins);
}

}  // namespace tevk
