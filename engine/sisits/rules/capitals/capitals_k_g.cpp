/*
 * Decides whether a glyph is a 'K' or a 'G'. The 'K' rule checks the notches on the whole glyph,
 * cuts away serifs that have joined into bars, and then judges arms and stem on what is left. The
 * 'G' rule wants a round back with an arc above and below, then looks for the bar in the mouth on
 * the right, from outside, in the columns and from within. Vertex numbers and -1 for "not found"
 * are passed from step to step, so each result must be tested before it is used as an index. Both
 * rules write to the shape's scratch glyphs.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// K

/// Whether a vertex is the farthest inside.
bool is_farthest_inside(const POLYLINE& line, int vertex) {
  return vertex == prof_argmax(line.y, 1, line.vertices - 2);
}

/// The notches on top, at the bottom and on the right.
bool has_notches_of_k(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || Gt.share(0) != 0 || G.share(4) != 0) return false;
  // The ends are left out so that serifs don't count, unless the line has no inner vertex.
  const int inner = L.poly.vertices < 3 ? highest(L.poly) : prof_argmax(L.poly.y, 1, L.poly.vertices - 2);
  if (pct(L.poly.y[inner], W - 1) > 40) return false;
  // A left side without dents could be a round back, so it must keep close to the direction of its
  // longest piece.
  if (convex(L.poly) && mean_slope_dev(L.poly, L.poly.angle[polyline_longest_piece(L.poly)]) > 15) return false;

  const int top = highest(T.poly_a);
  const int depth = pct(T.poly_a.y[top], H - 1);
  // Distance minus depth is the height of the notch's rim. At a distance of 14 and a depth of 13
  // the rim is one pixel from the top, so the notch is open; more than two would put it under a
  // roof.
  if (depth > 62 || depth < 20 || T.poly.y[top] - T.poly_a.y[top] > 2 || pct(depth_of_bays(B), H - 1) < 20)
    return false;
  const int right = highest(R.poly_a);
  const int right_depth = pct(R.poly_a.y[right], W - 1);
  // The right notch must lie between 20 and 60 percent of the height. A shallow one of 13 to 19
  // percent passes if the outline there is far enough inside, and the left side may not have a bay
  // of similar depth.
  if (right_depth < 13 || (right_depth < 20 && pct(R.poly.y[right], W - 1) < 30) ||
      std::abs(pct(R.poly.x[right], H - 1) - 40) > 20 || !is_farthest_inside(R.poly, right) ||
      depth_of_bays(L) >= frac(R.poly_a.y[right], 96))
    return false;
  // A corner of 90 or more in the middle rows on either side would be a spur or a bar, not the
  // fork of the arms.
  for (const POLYLINE* line : {&L.poly, &R.poly})
    if (prof_max(line->turn, first_from(*line, (H + 2) >> 2), last_up_to(*line, frac(H, 96))) >= 90) return false;
  return true;
}

/// The rows between serifs that have joined into bars; none when there are no such.
struct Rows {
  // The first row to keep and the row after the last one: cut_rows crops up to end - 1.
  int first;
  int end;
};
std::optional<Rows> rows_between_serifs(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  if (wide.count < 2) return {};
  const int top = wide.at[0];
  const int bottom = wide.at[wide.count - 1];
  const int fall = prof_argmin(ink.angle, top, valley(ink, top).last);
  // The ink must fall off sharply and near the top, as it does below a solid bar. A gradual fall
  // is just the arms drawing together.
  if (fall >= last_up_to(ink, frac(H, 36)) || ink.angle[fall] >= -39) return {};
  const int rise = prof_argmax(ink.angle, valley(ink, bottom).first, bottom);
  const int low = first_from(ink, frac(H, 90));
  // The same test mirrored for the bottom bar.
  if (low < 0 || low > rise || ink.angle[rise] < 40) return {};
  const Rows rows{ink.x[fall + 1], ink.x[rise]};
  // The right edge must also step back below the upper bar. Otherwise nothing is cut and the whole
  // glyph is judged.
  if (rows.end <= rows.first || prof_max(R.poly.angle, 0, last_up_to(R.poly, rows.first)) <= 0) return {};
  return rows;
}

std::optional<GlyphView> cut_rows(ShapeContext& shape, const GlyphView& view, const Rows& rows) {
  SISITS_GLYPH& transposed = shape.scratch_glyph;
  SISITS_GLYPH& part = shape.scratch_glyph2;
  // The cut is made in the transposed glyph, where the rows to keep are a range of columns. The
  // upright part is then made from it, and the two fill both scratch glyphs.
  glyph_crop(transposed, view.Gt, {0, rows.first, view.W - 1, rows.end - 1});
  // An empty answer here makes sisits_rule51 reject; it doesn't fall back to the whole glyph.
  if (transposed.is_empty()) return {};
  side_profiles_build(transposed);
  side_profile_bumps(transposed, GlyphSide::left, false);
  side_profile_bumps(transposed, GlyphSide::right, false);
  side_profile_build(transposed, GlyphSide::right);
  glyph_row_ink_build(transposed);
  glyph_transpose(part, transposed);
  side_profiles_build(part);
  GlyphView cut = view_of(part, transposed);
  cut.H = rows.end - rows.first + 1;
  return cut;
}

/// The only bay deeper than one pixel, open to the edge; -1 for none.
int only_open_bay(const SIDE_PROFILE& side) {
  const PolylinePeaks all = bays(side);
  int found = -1;
  for (int i = 0; i < all.count; ++i) {
    if (side.poly_a.y[all.at[i]] <= 1) continue;
    // Two bays of that depth answer the same as none.
    if (found >= 0) return -1;
    found = all.at[i];
  }
  return found >= 0 && side.poly.y[found] - side.poly_a.y[found] <= 2 ? found : -1;
}

/// Answers the bay between the feet; -1 when the arms aren't those of a 'K'.
int judge_arms(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int below = only_open_bay(B);
  const int above = only_open_bay(T);
  // Notches that together take up the whole height overlap in rows. That is possible only if the
  // upper one lies left of the lower: with 40 rows, depths of 18 and 23 and the upper tip at
  // column 12 against 9, no arm could pass between them.
  if (below < 0 || above < 0 || (B.poly_a.y[below] + T.poly_a.y[above] >= H && T.poly_a.x[above] >= B.poly_a.x[below]))
    return -1;
  const int upper_end = valley(T.poly_a, above).last;
  // The flat floor of the notch is skipped, so that the slope is that of the arm alone.
  const int upper_start = prof_first_le(T.poly.angle, above, upper_end, -15);
  const int upper = mean_slope(T.poly, upper_start, upper_end);
  if (upper_start < 0 || upper < -75 || upper > -25) return -1;

  const PolylinePeaks right = bays(R);
  const int fork = right.at[0];
  if (right.count != 1) return -1;
  const int lower_start = valley(R.poly_a, fork).first;
  const int lower_end = prof_first_le(R.poly.angle, lower_start, fork, 15);
  // One slope is measured from the top and the other from the right, so for the same arm their
  // sizes add up to about a right angle. An upper slope of -45 and a right one of 42 miss the
  // expected 85 by 2.
  if (lower_end < 0 || std::abs(upper - mean_slope(R.poly, lower_start, lower_end) + 85) > 22 ||
      prof_max(R.poly.angle, lower_start, fork) > 75)
    return -1;
  return below;
}

/// Answers the slope of the stem; none when it isn't straight or full.
std::optional<int> find_stem(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch edge = profile_jump_scan(L.poly, kOwnSlope, 15, true);
  const POLYLINE& columns = Gt.ink_poly();
  const int fullest = prof_max(columns.y, 0, last_up_to(columns, frac(W, 26)));
  // Either sign of a stem will do: a long straight edge, or a nearly full column close to the
  // left.
  if (pct(edge.length, H) < 65 && fullest < frac(H, 109)) return {};
  const int slope = mean_slope(L.poly, edge.first, edge.last);
  // An unusual slope may come from serifs or a worn edge. It is forgiven when a column lacks at
  // most two pixels of the full height.
  if ((slope > 10 || slope < -25) && fullest < H - 2) return {};
  return slope;
}

// G

/// The top or the bottom is an arc, open at most at its end on the right.
bool is_arc(const GlyphView& view, const SIDE_PROFILE& side, int most_depth) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = side.poly;
  const PolylinePeaks dents = bays(side);
  if (dents.count == 0) {
    // The upper bound is kept at 1 or more so that a short line still has a vertex to look at.
    const int notch = prof_argmin(line.turn, 1, std::max(line.pieces - 1, 1));
    if (line.turn[notch] >= 0 || pct(line.y[notch], H - 1) < 16) return true;
    const int steep = prof_first_ge(line.angle, notch, line.pieces, frac(H, 70));
    // A notch without a bay is accepted if the outline climbs steeply soon after it, as it does at
    // the open end of the arc.
    return pct(line.x[steep < 0 ? line.pieces : steep] - line.x[notch], W - 1) < 21;
  }
  int left = std::min(dents.count, 2);
  const int first = dents.at[0];
  const int third = side.range / 3;
  // A deep bay, or the second of two, is taken for the open end on the right. From there on the
  // outline must stay away from the edge; that bay is then done with, and if it was the only one
  // the arc is accepted.
  if (line.y[first] > third || left == 2) {
    if (prof_min(line.y, dents.at[left - 1], line.vertices - 1) < third) return false;
    if (--left == 0) return true;
  }
  if (pct(line.x[first], W) < 50 || pct(line.y[first], H) > most_depth) return false;
  // The bottom must come back near the edge after its dent, the top needn't. The side is told by
  // its address, so callers must pass the view's own profile; a copy of the top would be judged as
  // a bottom.
  return &side == &T || pct(prof_min(line.y, first, line.vertices - 1), H - 1) < 13;
}

/// The white that the bar of a 'G' stands in.
struct Mouth {
  int vertex = 0;
  int depth = 0;
  int first = 0;  // vertices
  int last = 0;
  int upper_row = 0;
  int lower_row = 0;
};

bool find_mouth(const GlyphView& view, Mouth& mouth) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks all = bays(R);
  // A second bay is tolerated only while it is shallow, such as the nick below the bar.
  if (all.count == 0 || all.count > 2 || (all.count == 2 && pct(R.poly_a.y[all.at[1]], W) > 10)) return false;
  mouth.vertex = all.at[0];
  mouth.depth = R.poly_a.y[mouth.vertex];
  const PolylineStretch lips = valley(R.poly_a, mouth.vertex);
  mouth.first = lips.first;
  mouth.last = lips.last;
  mouth.upper_row = R.poly_a.x[lips.first];
  mouth.lower_row = R.poly_a.x[lips.last];
  // Rows 12 and 24 of 40 put the centre at 18, which is 45 percent and still high enough. The bar
  // pushes the white of a 'G' into the upper half.
  const int place = pct((mouth.upper_row + mouth.lower_row) / 2, H);
  if (pct(mouth.depth, W) < 45 || !convex(R.poly, 0, lips.first) || place < 20 || place > 50) return false;
  int k = mouth.vertex;
  while (k < mouth.last && R.poly.angle[k] >= -30) ++k;
  // Below the deepest point the outline must soon come back out, either within a few rows or along
  // a steep edge. A slow return is an open curve without a bar.
  return pct(mouth.lower_row - R.poly.x[k], H) <= 15 || mean_slope(R.poly, k, mouth.last) <= -70;
}

/// The bar as columns with three runs tell it: it ends below the mouth.
bool has_bar_in_columns(const GlyphView& view, const Mouth& mouth) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  int doubles = 0;
  for (int row = H / 2; row < H; ++row) doubles += G.runs(row) > 1;
  if (pct(doubles, H) < 20) return false;
  // With hardly any three-run columns there is no bar end to locate, so the later tests decide.
  if (Gt.share(3) <= 10) return true;
  const int ground = R.poly.y[mouth.vertex];
  // From the mean place of the three-run columns the walk goes left to the first two-run column
  // after them, where the bar ends. If there is none, the column reaches 0 and fails the 30
  // percent below.
  int column = Gt.mean(3) * W / 100;
  for (int triples = 0; column > 0; --column) {
    if (Gt.runs(column) == 3) {
      ++triples;
    } else if (Gt.runs(column) == 2 && triples > 0) {
      if (W - ground - 1 > column) return false;
      break;
    }
  }
  // How far the bar's end lies right of the back of the mouth. With 40 columns, a ground of 25 and
  // the end at 22 it is 7, or 17 percent; below 20 the shape of the lips has to support it.
  const int overlap = pct(column + ground - W, W);
  return pct(column, W) >= 30 && overlap >= 1 &&
         (overlap >= 20 || mean_slope(R.poly, 0, mouth.vertex) <= 20 ||
          pct(prof_min(R.poly.y, mouth.vertex, R.poly.pieces), W) <= 10);
}

/// What the right part looks like from within: one hollow, or two with the bar's end between them.
struct InnerSide {
  // Unsettled is no refusal: has_bar then goes on to weigh the lips.
  enum class Verdict { has_bar, no_g, unsettled } verdict = Verdict::unsettled;
  int first = 0;  // hollows; vertices
  int second = -1;
};

InnerSide judge_inner_side(const SIDE_PROFILE& side, int width, int full_width) {
  const POLYLINE& line = side.poly;
  const PolylinePeaks hollows = bays(side);
  using enum InnerSide::Verdict;
  int skipped = 0;
  // A distance equal to the width is a row with no ink in the crop, which is the mouth itself. A
  // first hollow that isn't that open is passed over, unless the ink after it comes back to the
  // cut.
  if (hollows.count > 1 && line.y[hollows.at[0]] != width) {
    if (prof_min(line.y, hollows.at[0], hollows.at[1]) < 2) return {no_g, 0, -1};
    skipped = 1;
  }
  const int first = hollows.at[skipped];
  if (hollows.count - skipped <= 1) return {unsettled, first, -1};
  const int second = hollows.at[skipped + 1];
  if (hollows.count - skipped > 2 || line.y[first] != width) return {no_g, first, second};
  // The bar's end has to stand out between the hollows: on 40 columns two pixels are enough, one
  // isn't.
  const bool is_parted = pct(line.y[second] - prof_min(line.y, first, second), full_width) > 4;
  return {is_parted ? has_bar : unsettled, first, second};
}

/// The lower lip has to be the heavier one when nothing else shows the bar.
bool has_heavy_lower_lip(const GlyphView& view, const Mouth& mouth, const POLYLINE& inner, const InnerSide& side) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int nearest_above = prof_argmin_back(R.poly.y, 0, mouth.vertex);
  const int nearest_below = prof_argmin(R.poly.y, mouth.vertex, R.poly.pieces);
  // Positive when the lower lip ends farther inside than the upper one.
  const int overhang = R.poly.y[nearest_below] - R.poly.y[nearest_above];
  const int start = valley(inner, side.first).first;
  const int end = valley(inner, side.second >= 0 ? side.second : side.first).last;
  const int upper_end = prof_last_ge(inner.angle, 0, side.first - 1, 15) + 1;
  const int lower_start = prof_first_le(inner.angle, side.first, end - 1, -15);
  // Without a clear return of the inner edge the ink below the mouth is solid, which is the bar.
  if (lower_start < 0) return true;
  const int upper_slope = mean_slope(inner, start, upper_end);
  const int lower_slope = mean_slope(inner, lower_start, end);
  // The upper slope is normally positive and the lower negative, so their sum compares the
  // steepness. 50 and -8 give 42 and settle it for the bar; a steeper lower lip settles it
  // against.
  if (upper_slope + lower_slope < 0 || lower_slope < -38) return false;
  if (upper_slope + lower_slope >= 40) return true;
  const int lower_rows = inner.x[end] - inner.x[lower_start];
  const int upper_rows = inner.x[upper_end] - inner.x[start];
  if (pct(lower_rows - upper_rows, H) >= 25) return true;
  // Compares how far in the ink begins above and below. The overhang is taken off twice, so that a
  // lip that is merely set back doesn't pass for a heavy one.
  const int difference =
      mean_height(inner, start, upper_end) - std::max(2 * overhang, 0) - mean_height(inner, lower_start, end);
  if (pct(difference, W) >= 15) return true;
  const int upper_piece = prof_argmax(inner.dx, start, upper_end - 1);
  const int lower_piece = prof_argmax(inner.dx, lower_start, end - 1);
  return inner.dx[lower_piece] > inner.dx[upper_piece] && inner.angle[lower_piece] + inner.angle[upper_piece] > 45;
}

bool has_bar(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  Mouth mouth;
  if (!find_mouth(view, mouth) || !has_bar_in_columns(view, mouth)) return false;
  SISITS_GLYPH& right = shape.scratch_glyph;
  // The crop reaches to the back of the mouth but not beyond the middle, so that the round back on
  // the left stays out of it.
  const int width = std::min(mouth.depth, W / 2);
  glyph_crop(right, G, {0, W - width, H - 1, W - 1});
  side_profile_build(right, GlyphSide::left);
  const InnerSide side = judge_inner_side(right.left_profile, width, W);
  if (side.verdict != InnerSide::Verdict::unsettled) return side.verdict == InnerSide::Verdict::has_bar;
  const int notch = prof_first_le(R.poly.turn, mouth.last, R.poly.pieces - 1, -1);
  // An outline that bends in again just below the lower lip shows the corner of a bar.
  if (notch >= 0 && pct(R.poly.x[notch] - mouth.lower_row, H) < 20) return true;
  return 3 * mouth.upper_row <= W - mouth.lower_row - 1 ||
         has_heavy_lower_lip(view, mouth, right.left_profile.poly, side);
}

}  // namespace

int sisits_rule51(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  if (!has_notches_of_k(source)) return kRejected;
  const std::optional<Rows> rows = rows_between_serifs(source);
  // Without joined serifs the glyph is used as it is. If the cut fails there is no view, and the
  // -1 and the empty stem below carry that on to the rejection.
  const std::optional<GlyphView> view = rows ? cut_rows(shape, source, *rows) : source;
  const int gap = view ? judge_arms(*view) : -1;
  const std::optional<int> stem = gap >= 0 ? find_stem(*view) : std::nullopt;
  if (!stem) return kRejected;
  // Negated because the left outline's slope runs against the slant: -12 is stored as 12.
  shape.rule_slant = -*stem;
  const int H = view->H;
  const int foot = view->B.poly.y[prof_last_le(view->B.poly_a.y, 1, gap, H < 15 ? 1 : 2) + 1];
  const int below = std::min(foot + 1, H - 1);
  if (profile_plateau_test(source.G, {foot, below, below, H - 1, 2})) {
    shape.rule_variant = 1;
  } else if (pct(source.Gt.ink(1), H) >= 91) {
    shape.rule_variant = 2;
  }
  return 'K';
}

int sisits_rule50(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!convex(view.L.poly) || view.G.share(3) > 25 || view.G.share(2) > 90 || view.Gt.share(4) > 5) return kRejected;
  // The bottom may have a deeper dent than the top, since the bar or its foot can break the arc
  // there. The bar comes last, as it needs a crop of its own.
  if (!is_arc(view, view.T, 15) || !is_arc(view, view.B, 25) || !has_bar(shape, view)) return kRejected;
  // A top much flatter than the bottom isn't an arc of the same letter: 15 against 40 fails.
  return mean_abs_slope(view.T.poly) - mean_abs_slope(view.B.poly) < -20 ? kRejected : 'G';
}

}  // namespace tevk
