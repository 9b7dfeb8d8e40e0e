/*
 * Tests a glyph for the shape of a 'k' (sisits_rule23) and of an 'x' (sisits_rule24); each rule is
 * a chain of measurements that ends in kRejected at the first that fails. The 'k' rule first
 * measures the stem and the gap between the feet, shears the glyph upright if the stem leans, and
 * then looks for the fork between arm and leg. From there the helpers take both the untouched
 * source and the upright view, which must not be mixed up. The sheared glyph lives in the scratch
 * glyphs of the ShapeContext. rule_variant and rule_slant are written on the way, so a rejected
 * glyph can leave them changed.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

/// Sets the glyph upright, into the first two scratch glyphs; none when nothing is left of it.
std::optional<GlyphView> upright_view(ShapeContext& shape, const SISITS_GLYPH& glyph, int slant) {
  glyph_shear_64(shape.scratch_glyph, glyph, slant);
  // Leaves before the transpose, so that no features are built for an empty glyph.
  if (shape.scratch_glyph.is_empty()) return {};
  glyph_transpose(shape.scratch_glyph2, shape.scratch_glyph);
  glyph_features_build(shape.scratch_glyph);
  glyph_features_build(shape.scratch_glyph2);
  return view_of(shape.scratch_glyph, shape.scratch_glyph2);
}

// k

bool has_runs_of_k(const GlyphView& view) {
  const SISITS_GLYPH& G = view.G;
  // Rows with one run of ink have to lie high on average and rows with two lower down, as under an
  // ascender that parts into arm and leg. A few rows with three runs are allowed for.
  return G.share(0) < 5 && G.share(1) >= 21 && G.share(1) <= 79 && G.mean(1) >= 6 && G.mean(1) <= 49 &&
         G.share(2) >= 21 && G.share(2) <= 79 && G.mean(2) >= 46 && G.mean(2) <= 79 && G.share(3) < 35 &&
         G.share(4) < 5;
}

bool starts_leaning(const GlyphView& view) {
  return view.L.poly.angle[0] < -30 && view.L.poly.dx[0] > frac(view.H, 15);
}

// Besides judging, this sets rule_variant to 4 for a letter whose left side starts with a lean,
// and find_fork reads that later to be milder about a second hollow.
bool has_proportions_of_k(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int widest = highest(ink);
  // A row inked almost from edge to edge that ends in a sharp turn is a bar, and is allowed only
  // near the foot. frac counts in 128ths, unlike pct, so 102 stands for about 80 percent of the
  // height.
  if (ink.y[widest] >= W - 1 && ink.turn[widest] < -100 && ink.x[widest] < frac(H, 102)) return false;
  const int gap = highest(B.poly_a);
  // When the white at the gap runs through the whole height, its depth tells nothing, and the
  // widest row is measured instead.
  if (B.poly.y[gap] != H ? pct(B.poly_a.y[gap], H - 1) > 50 : pct(ink.y[widest], W) > 72) return false;
  // Height to width in 64ths: 30 rows by 24 columns give 80, which is enough for a plain start but
  // not for a leaning one, where 85 is asked.
  const int ratio = 64 * H / W;
  if (ratio < 50) return false;
  if (starts_leaning(view)) {
    if (ratio < 85) return false;
    shape.rule_variant = 4;
  }
  // A left side of a single piece has no inner piece in which a fall could be looked for.
  if (L.poly.vertices <= 2) return true;
  const int fall = prof_argmin(L.poly.angle, 1, L.poly.pieces - 1);
  // The steepest inner fall may go beyond -45 only if it moves the edge by no more than 26 percent
  // of the width.
  return L.poly.angle[fall] >= -45 || pct(-L.poly.dy[fall], W - 1) <= 26;
}

/// What is known of the letter before it is set upright.
struct FrameOfK {
  int arm_row = 0;  // where the white beside the ascender ends
  int stem = 0;     // the slope of its left edge
  int gap = 0;      // the column of the white between the feet
  // Stays false when the feet run together. The letter can still pass, but has_joint then takes
  // another way, and sisits_rule23 skips the test for two feet.
  bool has_gap = false;
  // Set only together with has_gap: the larger distance from the foot line at the two ends of the
  // gap.
  int gap_height = 0;
};

// Fills the frame step by step, so after a false answer it may be half filled and must not be
// used. It has to run on the source, because the stem slope found here decides whether the glyph
// is sheared.
bool find_frame(const GlyphView& view, FrameOfK& frame) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch recess = profile_find_bump(R.poly, {-1, 50, H / 5, frac(H, 83)});
  // The vertex after the recess is where the arm comes out, so it has to be within 30 percent of
  // the width from the right edge.
  if (recess.length == 0 || recess.first == recess.last || pct(R.poly.y[recess.last + 1], W) > 30) return false;
  frame.arm_row = R.poly.x[recess.last];
  // For a height of 128 the arm may begin in rows 20 to 77. A depth of W would mean a row without
  // ink.
  if (frame.arm_row > frac(H, 77) || frame.arm_row < frac(H, 20) || R.poly.y[recess.last] == W) return false;
  if (runs_of_rows(G, 0, frame.arm_row).bin_share[2] > 5) return false;
  const PolylineStretch edge = profile_jump_scan(L.poly, kOwnSlope, 15, true);
  // An edge shorter than 40 percent of the height is too little to take the slope of the stem
  // from.
  if (pct(edge.length, H) < 40) return false;
  frame.stem = angle(L.poly, edge.first, edge.last);

  const PolylinePeaks gaps = bays(B);
  // A bay is raised if its own depth falls short of its distance from the foot line by more than
  // 2, that is, if the ink beside it doesn't come down fully.
  const auto is_raised = [&](int k) { return B.poly_a.y[k] < B.poly.y[k] - 2; };
  bool any_raised = false;
  for (int i = 0; i < gaps.count; ++i) any_raised |= is_raised(gaps.at[i]);
  if (gaps.count > 1 && !any_raised) return false;
  // Without a bay the middle of the width serves, since has_joint needs a right bound for its
  // window in either case.
  frame.gap = gaps.count > 0 ? B.poly_a.x[gaps.at[0]] : W >> 1;

  const PolylineStretch found = profile_find_bump(B.poly_a, {0, 20, 1, W});
  frame.has_gap = found.length != 0;
  // Without a gap the bottom must be close to a flat line, or the feet can't be taken as joined.
  if (!frame.has_gap)
    return pct(area(B.poly_a), H * W) <= 2 && mean_height(B.poly) <= frac(H, 13) && mean_abs_slope(B.poly) <= 10;
  if ((B.poly_a.x[found.first] + B.poly_a.x[found.last]) >> 1 > frac(W, 86)) return false;
  frame.gap_height = std::max(B.poly.y[found.first], B.poly.y[found.last]);
  // Depths on the bottom side count from the foot, so H - depth - 1 turns them into rows of the
  // left side: height 30 and gap_height 3 give row 26.
  const int first = first_from(L.poly, H - frame.gap_height - 1);
  const int last = last_up_to(L.poly, H - B.poly.y[found.first - 1] - 1);
  // Beside the gap the left edge may not lie further right than the column where the gap begins.
  // An empty span has nothing to break this and passes.
  return first >= last || prof_max(L.poly.y, first, last) <= B.poly_a.x[found.first];
}

/// The hollow between arm and leg.
struct Fork {
  // An index that holds for both R.poly and R.poly_a; the row and the depth below are read from
  // it.
  int vertex = 0;
  int row = 0;
  int depth = 0;
  int column = 0;   // of its ground
  int top_row = 0;  // of the rows that are white as deep as that
};

// The hollows come from the view, which may be sheared, while Gt and the frame are those of the
// source.
bool find_fork(ShapeContext& shape, const GlyphView& view, const SISITS_GLYPH& Gt, const FrameOfK& frame, Fork& fork) {
  const int H = view.H;
  const int W = view.W;
  const SIDE_PROFILE& R = view.R;
  const PolylinePeaks tops = bays(view.T);
  const POLYLINE& top = view.T.poly_a;
  if (tops.count > 2 || (tops.count == 2 && top.y[tops.at[0]] > 1 && pct(top.y[tops.at[1]], H) > 17)) return false;

  const PolylinePeaks hollows = bays(R);
  // A second hollow is accepted if the first is shallower than 21 percent of the width, or if
  // has_proportions_of_k has already chosen variant 4.
  if (hollows.count == 0 || (hollows.count > 1 && pct(R.poly_a.y[hollows.at[0]], W) >= 21 && shape.rule_variant != 4))
    return false;
  // Passes over the recess beside the ascender and over dents of depth 1 or less; the first hollow
  // left is the fork.
  int i = 0;
  while (i < hollows.count && (R.poly_a.x[hollows.at[i]] <= frame.arm_row || R.poly_a.y[hollows.at[i]] <= 1)) ++i;
  if (i == hollows.count) return false;
  fork.vertex = hollows.at[i];
  fork.row = R.poly.x[fork.vertex];
  fork.depth = R.poly.y[fork.vertex];
  // Depth counts from the right edge, the column from the left: width 24 and depth 9 give column
  // 14, the last inked one before the white.
  fork.column = W - fork.depth - 1;
  fork.top_row = fork.row;
  while (fork.top_row > 0 && R.values[fork.top_row - 1] >= fork.depth) --fork.top_row;

  if (Gt.share(2) > Gt.share(3) && pct(fork.depth, W - 1) + Gt.mean(2) < 75) return false;
  // Turned down is only a fork in the upper half with a short piece after it that then takes a
  // positive turn.
  return fork.vertex >= R.poly.pieces - 1 || pct(fork.row, H) >= 50 || pct(R.poly.dx[fork.vertex], H) >= 15 ||
         R.poly.turn[fork.vertex + 1] <= 0;
}

/// Arm and leg must meet the stem at one height.
bool has_joint(ShapeContext& shape, const GlyphView& source, const GlyphView& view, const FrameOfK& frame,
               const Fork& fork) {
  const int H = view.H;
  const int W = view.W;
  const SISITS_GLYPH& G = source.G;
  // Many rows with three runs below the fork are accepted only from a leaning letter. A stem of -6
  // or less is what sisits_rule23 calls leaning too, and there form_of_k isn't called, so the 4
  // lasts unless the gap is missing.
  if (runs_of_rows(G, fork.row, H - fork.row).bin_share[3] > 17) {
    if (frame.stem > -6) return false;
    shape.rule_variant = 4;
  }
  const POLYLINE& columns = source.Gt.ink_poly();
  const int stem = columns.x[highest(columns)];
  // Between the column with the most ink and the gap the rows should meet one stroke. The test has
  // no window if the stem doesn't lie left of the gap.
  if (stem < frame.gap && row_crossings_in_window(G, {0, stem, H - 1, frame.gap}).bin_share[2] > 38) return false;

  const int level = H - fork.top_row - 1;
  if (frame.has_gap) {
    const auto& below = view.B.values;
    const int last = prof_last_ge(below, 1, fork.column, level);
    const int first = std::max(prof_last_le(below, 1, last - 1, level - 1), 0);
    // White from below that reaches as high as the fork must be a narrow slot, at most 6 columns
    // for a width of 24.
    return last - first <= (W + 1) >> 2;
  }
  if (G.runs(fork.top_row) == 2) {
    int row = fork.top_row + 1;
    while (row < H && G.runs(row) != 1) ++row;
    // Two strokes at the fork must have become one within 16 percent of the height; row equals H
    // if they never do.
    if (row != H && pct(row - fork.top_row, H) < 16) return true;
  }
  SISITS_GLYPH& lower = shape.scratch_glyph3;
  // The view is cropped in its transposed form, so the left profile of the crop is the top side of
  // the part below the fork. The third scratch glyph is taken because the first two may hold the
  // view itself.
  glyph_crop(lower, view.Gt, {0, fork.top_row, W - 1, H - 1});
  side_profile_build(lower, GlyphSide::left);
  return depth_of_bays(lower.left_profile) <= frac(H, 19);
}

/// The white between ascender and arm. Answers whether it runs down to the foot; none when it isn't that of a 'k'.
std::optional<bool> judge_upper_white(const GlyphView& source, const GlyphView& view, const FrameOfK& frame,
                                      const Fork& fork) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  bool reaches_foot = false;
  const int deepest = highest(T.poly_a);
  // Only white that is deep and lies left of the ground of the fork can run on between stem and
  // leg, so only that is followed.
  if (pct(T.poly_a.y[deepest], H) > 30 && W - T.poly.x[deepest] > fork.depth && pct(T.poly.y[deepest], H) > 65) {
    const POLYLINE& ink = source.G.ink_poly();
    const int end = first_from(ink, fork.top_row);
    const int widest = prof_argmax_back(ink.y, last_up_to(ink, frame.arm_row), end);
    // A row much wider than the one at the fork, and close above it, speaks for a bar. Against 13
    // inked cells, 20 are too many (40 > 39) and 19 are not (38 < 39).
    if (2 * ink.y[widest] > 3 * ink.y[end] && pct(ink.x[widest] - frame.arm_row, fork.top_row - frame.arm_row) > 60)
      return {};
    const GlyphPoint start{T.poly.y[deepest] - 1, T.poly.x[deepest]};
    reaches_foot = glyph_edge_walk(source.G, start, EdgeWalk::down_right).row == H - 1;
  }
  const int before_arm = prof_argmax(T.poly_a.y, 0, prof_last_le(T.poly.y, 0, T.poly.pieces, H >> 1));
  const int depth = T.poly_a.y[before_arm];
  if (W - T.poly_a.x[before_arm] - 1 < fork.depth && fork.row < T.poly.y[before_arm]) return {};
  // A depth of 0 is taken out first because it is the divisor.
  if (depth != 0 && pct(fork.depth, depth) < 25) return {};
  return reaches_foot;
}

bool has_slanted_fork(const GlyphView& source, const GlyphView& view, const FrameOfK& frame, const Fork& fork) {
  const int H = view.H;
  const int W = view.W;
  const POLYLINE& depths = view.R.poly_a;
  const POLYLINE& left = source.L.poly;
  const PolylineStretch lips = valley(depths, fork.vertex);
  if (depths.x[lips.first] < frame.arm_row) return false;
  const int slope = mean_abs_slope(depths, lips.first, lips.last);
  // A left side that starts with a long lean needs a more slanted fork, with a mean slope of 23 or
  // more.
  if (pct(left.dx[0], H - 1) > 12 && left.angle[0] >= -69 && left.angle[0] < -30 && slope < 23) return false;
  // Half the slope is read as a percentage and put into the 128ths that frac expects: slope 40
  // gives 20 percent, then 26. With 65 columns that asks for a fork at least 12 deep.
  const int share = ((slope >> 1) * 128 + 50) / 100;
  return frac(W - 1, share) <= depths.y[fork.vertex] + 1;
}

bool has_fitting_rows(const GlyphView& source, const GlyphView& view, const FrameOfK& frame, const Fork& fork,
                      bool reaches_foot) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int triples = runs_of_rows(source.G, frame.arm_row + 1, fork.row - frame.arm_row).bin_share[3];
  if (triples > (H < 20 ? 17 : 22) &&
      ((frame.has_gap && frame.gap_height < frac(H, 22)) || depth_of_bays(T) > frac(H, 38) || frame.stem > 0))
    return false;
  // White that runs down to the foot parts stem and leg, so the leg must touch the foot line in
  // the last fifth of the width.
  if (reaches_foot && (triples > 10 || pct(prof_last_le(B.values, 0, W - 1, 0), W) < 80)) return false;
  const GlyphWindow arm{frame.arm_row, T.poly_a.x[highest(T.poly_a)], fork.row, W - 1};
  if (row_crossings_in_window(G, arm).bin_share[2] > 30 && std::min(mean_slope(source.L.poly), frame.stem) > -8)
    return false;
  const POLYLINE& left = source.L.poly;
  // A sharp outward or inward corner in the upper middle of the left edge speaks for a stroke that
  // crosses the stem.
  for (int k = 0; k <= left.pieces - 2; ++k)
    if (left.turn[k] > 80 && left.x[k] > frac(H, 26) && left.x[k] < (H + 1) >> 1) return false;
  return row_crossings_in_window(Gt, {fork.column, fork.row, W - 1, H - 1}).bin_share[2] <= 35;
}

bool has_two_feet(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int gap = prof_argmax_back(B.poly_a.y, 0, B.poly_a.pieces);
  const int column = B.poly_a.x[gap];
  // Columns right of the gap should cut arm and leg, which gives two runs or more.
  const CROSSING_PROFILE behind = runs_of_rows(Gt, column, W - column);
  if (behind.bin_share[2] < 15 && behind.bin_share[3] < 15) return false;
  if (behind.bin_share[3] > 15 && pct(B.poly_a.y[gap], H) < 15) return false;
  const POLYLINE& ink = Gt.ink_poly();
  const int stem_end = ink.x[valley(ink, highest(ink)).last];
  const int middle = B.poly_a.x[highest(B.poly_a)];
  // The window between stem and gap would be empty or too narrow to judge here, or it holds no
  // column with two runs.
  if (stem_end >= middle - 2 || runs_of_rows(Gt, stem_end, middle - stem_end).bin_share[2] == 0) return true;
  return pct(middle - stem_end, W) <= 15 || pct(H, W) >= 95;
}

/// 1 with serifs, 2 without.
int form_of_k(const GlyphView& view, int before) {
  const int gap = prof_argmax_back(view.B.poly_a.y, 0, view.B.poly_a.pieces);
  // Three quarters of the way up the gap: a gap 12 deep in a glyph of 30 rows gives row 21.
  const int row = view.H - frac(view.B.poly.y[gap], 96);
  if (profile_plateau_test(view.G, {row, row + 1, row, view.H - 1, 2})) return 1;
  return pct(view.Gt.ink(1), view.H) >= 91 ? 2 : before;
}

// x

/// Where a side is drawn in to the crossing.
struct Notch {
  // Measured along the side, while the depth is measured inwards from the edge of the box.
  int place;
  int depth;
};

std::optional<Notch> find_notch(const SIDE_PROFILE& side) {
  const POLYLINE& line = side.poly;
  const int limit = frac(side.range, 77);
  const PolylinePeaks all = bays(side);
  if (all.count == 0) return {};
  int deep = 0;
  for (int i = 0; i < all.count; ++i) deep += line.y[all.at[i]] >= 2 && line.y[all.at[i]] < limit;
  if (all.count > 1 && deep > 1) return {};
  int found = 0;
  int depth = 0;
  for (int k = 0; k < line.vertices; ++k) {
    // Takes the deepest vertex that lies in a real bay and stays short of the limit, about 60
    // percent of the range. Of equal depths the first one is kept.
    if (side.poly_a.y[k] <= 1 || line.y[k] >= limit || line.y[k] <= depth) continue;
    found = k;
    depth = line.y[k];
  }
  const int bay = side.poly_a.y[found];
  // Vertex 0 stands for nothing found. A bay that makes up too little of its depth is refused too:
  // depth 10 with a bay of 3 is only 30 percent.
  if (found == 0 || (depth - bay > 2 && pct(bay, depth) < 40)) return {};
  const int before = std::abs(line.angle[found - 1]);
  const int behind = std::abs(line.angle[found]);
  int place = line.x[found];
  // If one flank is steep and the other flat, the notch has a flat ground and the vertex is only
  // its corner. The place then moves to the middle of the ground: from 12 by half of a piece of 6
  // to 15.
  if ((before > 70 && behind < 30) || (before >= 41 && behind < 5)) {
    place += line.dx[found] >> 1;
  } else if ((before < 30 && behind > 70) || (before < 5 && behind >= 31)) {
    place -= line.dx[found - 1] >> 1;
  }
  return Notch{place, depth};
}

bool has_runs_of_x(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || Gt.share(0) != 0 || Gt.share(3) > 45) return false;
  const int rows = G.share(3) + G.share(4);
  const int columns = Gt.share(3) + Gt.share(4);
  if ((rows >= 26 && columns > 10) || (columns >= 26 && rows > 10)) return false;
  // The middle third may not hold a row with three runs; for a height of 30 that means rows 10 to
  // 19.
  if (prof_first_ge(G.row_crossings.values, H / 3, H / 3 + H / 3 - 1, 3) >= 0) return false;
  return pct(area(L.poly_a), H * W) >= 4 && pct(area(R.poly_a), H * W) >= 4 && depth_of_bays(T) <= H >> 1;
}

/// The slant of the line between the middles of top and bottom; none when these aren't alike.
std::optional<int> axis_of_x(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int level = (H + 1) >> 1;
  const PolylineStretch top = within(T.poly, level);
  const PolylineStretch bottom = within(B.poly, level);
  const int ratio = pct(top.length, bottom.length);
  const auto middle = [](const auto& numbers, const PolylineStretch& span) {
    return (numbers[span.first] + numbers[span.last]) >> 1;
  };
  const int slant = vector_angle(middle(T.poly.y, top), middle(B.poly.x, bottom), H - middle(B.poly.y, bottom),
                                 middle(T.poly.x, top));
  // A slant from -10 to 3 is accepted, but sisits_rule24 shears only from 4 upwards.
  if (ratio < 70 || ratio > 133 || slant < -10) return {};
  return slant;
}

/// The notches of opposite sides meet in the middle.
bool has_crossing(const GlyphView& source, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const std::optional<Notch> left = find_notch(L);
  const std::optional<Notch> right = find_notch(R);
  const std::optional<Notch> top = find_notch(T);
  const std::optional<Notch> bottom = find_notch(B);
  // All four are dereferenced below, so a side without a single clear notch ends the test here.
  if (!left || !right || !top || !bottom) return false;

  const CROSSING_PROFILE below = row_crossings_in_window(source.Gt, {0, left->place, left->depth, H - 1});
  if (below.bin_share[2] >= 41 || below.bin_share[3] != 0 || below.bin_share[4] != 0) return false;
  const int sides = left->depth + right->depth;
  // Halfway between the side notches the strokes must be one run, and the notches together must
  // take 40 to 100 percent of the width.
  if (G.runs((left->place + right->place) >> 1) != 1 || sides > W || pct(sides, W) < 40) return false;
  if (pct(std::abs(left->place - right->place), H) >= 36 ||
      !is_within(pct((left->place + right->place) >> 1, H), 25, 75) ||
      !is_within(pct((left->depth + W - right->depth) >> 1, W), H < 16 ? 35 : 38, 60))
    return false;
  if (pct(area(T.poly_a), sides) < 4 || pct(area(B.poly_a), sides) < 4) return false;
  // Two runs midway between the grounds of the top and bottom notches mean that the strokes pass
  // each other without meeting.
  if (G.runs((H - bottom->depth + top->depth) / 2) == 2) return false;
  const int gap = highest(B.poly_a);
  if (pct(prof_min(B.poly.y, gap, B.poly_a.pieces), H - 1) >= 13) return false;
  if (row_crossings_in_window(source.Gt, {0, 0, top->place, left->place}).bin_share[2] >= 36) return false;
  if (bottom->depth + top->depth > H || pct(std::abs(top->place - bottom->place), W) >= 31 ||
      !is_within(pct((bottom->place + top->place) >> 1, W), 35, 65) ||
      !is_within(pct((H - bottom->depth + top->depth) >> 1, H), 35, 65))
    return false;

  const auto upright_length = [](const POLYLINE& depths) {
    int longest = 0;
    // A piece of slope 0 counts only from depth 2 on, so that the parts where the side has no bay
    // don't pass for a long upright.
    for (int k = 0; k < depths.pieces; ++k)
      if (std::abs(depths.angle[k]) < 10 && (depths.angle[k] != 0 || depths.y[k] >= 2))
        longest = std::max(longest, depths.dx[k]);
    return longest;
  };
  const int left_length = upright_length(L.poly_a);
  const int right_length = upright_length(R.poly_a);
  if (left_length > frac(H, 51) && right_length < (left_length + 1) >> 1 && pct(left->depth, right->depth) < 75)
    return false;
  if (left_length > frac(H, 83) && right_length > frac(H, 83)) return false;
  const GlyphPoint start{H - bottom->depth, bottom->place};
  // Starts in the highest white cell of the bottom notch. An edge that climbs from there out to
  // either side of the box would cut a leg off.
  return glyph_edge_walk(G, start, EdgeWalk::up_right).col != W - 1 &&
         glyph_edge_walk(G, start, EdgeWalk::up_left).col > 0;
}

}  // namespace

int sisits_rule23(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  FrameOfK frame;
  if (!has_runs_of_k(source) || !has_proportions_of_k(shape, source) || !find_frame(source, frame)) return kRejected;
  // Written before the verdict, and with the sign turned: a stem of -12 gives a slant of 12.
  shape.rule_slant = -frame.stem;
  const bool leans = frame.stem < -5;
  const std::optional<GlyphView> view = leans ? upright_view(shape, source.G, -frame.stem) : source;

  Fork fork;
  if (!view || !find_fork(shape, *view, source.Gt, frame, fork)) return kRejected;
  if (!has_joint(shape, source, *view, frame, fork)) return kRejected;
  const std::optional<bool> reaches_foot = judge_upper_white(source, *view, frame, fork);
  if (!reaches_foot) return kRejected;
  const int behind = runs_of_rows(source.Gt, fork.column, view->W - fork.column).bin_share[3];
  // An upright letter with many triple columns right of the fork needs some white on its left side
  // to pass.
  if (!leans && behind >= 21 && !starts_leaning(source) && pct(area(source.L.poly_a), view->H * view->W) < 6)
    return kRejected;
  if (!has_slanted_fork(source, *view, frame, fork) || !has_fitting_rows(source, *view, frame, fork, *reaches_foot))
    return kRejected;
  // With joined feet there is nothing for has_two_feet to measure, so the form is settled here.
  if (!frame.has_gap) {
    shape.rule_variant = 1;
    return 'k';
  }
  if (!has_two_feet(*view)) return kRejected;
  // A leaning letter keeps the variant that the earlier steps chose.
  if (!leans) shape.rule_variant = form_of_k(source, shape.rule_variant);
  return 'k';
}

int sisits_rule24(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  if (!has_runs_of_x(source)) return kRejected;
  const std::optional<int> slant = axis_of_x(source);
  if (!slant) return kRejected;
  // The balance and the notches are judged on the upright glyph, since a slant moves white from
  // one side to the other.
  const std::optional<GlyphView> view = *slant >= 4 ? upright_view(shape, source.G, *slant) : source;
  if (!view) return kRejected;
  const int balance = pct(area(view->L.poly), area(view->R.poly));
  // Both cases share one shape, so the answer covers either.
  return is_within(balance, 50, 200) && has_crossing(source, *view) ? any_of("xX") : kRejected;
}

}  // namespace tevk
