/*
 * Accepts or rejects a glyph as an 'h' by measuring its outlines and the runs of ink in its rows
 * and columns. The entry function runs a chain of tests and stops at the first that fails. The
 * right outline is searched early, because the row of the shoulder found there divides the
 * ascender from the legs in later tests, and the slope of the left edge then serves as the
 * reference for other slopes. Some tests also write the variant into the shared context; the form
 * is worked out separately only if none has done so.
 */
#include <algorithm>
#include <bit>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

bool has_runs_of_h(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(1) >= 16 && G.share(1) < 65 && G.mean(1) >= 6 && G.mean(1) < 45 && G.share(2) >= 26 &&
         G.share(2) < 90 && G.mean(2) >= 51 && G.mean(2) < 82 && G.share(3) < 40 && G.share(4) < 5 && pct(H, W) >= 80;
}

/// The white beside the ascender: vertices of the right outline, the last one at the shoulder.
struct Recess {
  int top;
  int shoulder;
  int row;  // of the shoulder
};

std::optional<Recess> find_recess(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const PolylineStretch found = profile_find_bump(line, {-1, 50, frac(H, 26), frac(H, 79)});
  if (found.length == 0 || found.first == found.last) return {};
  const Recess recess{found.first, found.last, line.x[found.last]};
  // A depth of W would mean a row without ink. The shoulder must lie neither too low nor too high:
  // with H = 40 the upper limit is (520 + 51) >> 7 = 4, so a shoulder in row 3 is refused.
  if (line.y[recess.shoulder] == W || recess.row > frac(H, 79) || recess.row < (13 * H + 51) >> 7 ||
      line.x[recess.top] > H / 7)
    return {};
  const CROSSING_PROFILE ascender = runs_of_rows(G, 0, recess.row);
  if (ascender.bin_share[2] > 5 || ascender.bin_share[3] > 5 || G.ink(recess.row) > W >> 1) return {};

  const int low = (96 * H - 32) >> 7;
  if (line.x[recess.shoulder + 1] >= low) return {};
  int bend = 0;
  // Adds up the turns until the outline bends the other way or comes to about three quarters of
  // the height, row 29 for H = 40. Turns of 30, 40 and 15 make 85 and pass as an arch; a lone 40
  // is too little.
  for (int k = recess.shoulder + 1; k < line.vertices && line.turn[k] > 0 && line.x[k] < low; ++k) bend += line.turn[k];
  if (bend < 50 || bend > 115) return {};
  return recess;
}

bool has_plain_left(const GlyphView& view) {
  const POLYLINE& line = view.L.poly;
  const int H = view.H;
  if (line.vertices > 2 && line.angle[0] >= -59 && line.angle[0] < -30 && line.turn[1] >= 61 && line.turn[1] < 100 &&
      pct(line.dx[0], H) > 15)
    return false;
  if (line.angle[0] < 0 && line.x[1] < H >> 1 && line.turn[1] < -20) return false;
  // y is the white to the left of the ink, so a negative dy means that the outline moves out to
  // the left.
  for (int k = 1; k < line.pieces; ++k)
    if (line.turn[k] < -45 && line.x[k] > frac(H, 38) && line.x[k] < frac(H, 90) && line.dy[k] < -2 &&
        line.angle[k] < -50)
      return false;
  return true;
}

/// The slope of the stem's left edge; none when no long part of it is straight.
std::optional<int> find_stem(const SIDE_PROFILE& side) {
  // The second polyline is tried only when the first has no straight stretch over 40 percent of
  // the side.
  for (const POLYLINE* line : {&side.poly, &side.poly_c}) {
    const PolylineStretch edge = profile_jump_scan(*line, kOwnSlope, 15, true);
    if (pct(edge.length, side.count) >= 40) return angle(*line, edge.first, edge.last);
  }
  return {};
}

bool has_legs(const GlyphView& view, const Recess& recess, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int above = mean_slope(R.poly, recess.top, recess.shoulder);
  const int below = mean_slope(R.poly, recess.shoulder + 1, R.poly.pieces);
  // The two sides are measured from opposite edges, so parallel edges have slopes of opposite
  // sign: a stem of -10 and a right edge of 10 add up to 0.
  if (stem - above > 30 || above > 30 || stem + below < -30 || (stem >= -4 && below > 9)) return false;
  const auto triple_columns = [&](int first) {
    return row_crossings_in_window(Gt, {first, recess.row, W - 1, H - 1}).bin_share[3];
  };
  if (triple_columns(0) > 15) return false;

  const int thick = prof_last_ge(G.row_ink.values, 0, H - 1, 2);
  // Makes up for a thin tip below the last row with two pixels of ink: with H = 40 and that row at
  // 37, the level is 2 + 39 - 37 = 4 instead of 2.
  const int level = 2 + H - 1 - thick;
  const int start = prof_first_le(B.values, 0, B.count - 1, level);
  const int left_gap = start < 0 ? B.count : start;
  if (left_gap > frac(W, 26)) return false;
  // A wider glyph must still have its deepest bottom column in the right third, or few columns
  // with three runs from there on.
  if (H >= W) return true;
  const int deepest = prof_argmax(B.values, left_gap, B.count - 1);
  return 3 * deepest >= 2 * W || triple_columns(deepest) <= 10;
}

bool has_ascender_on_left(const GlyphView& view, int shoulder_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(T);
  if (dents.count > 0) {
    const int last = dents.at[dents.count - 1];
    if (T.poly.y[last] == H) return false;
    if (T.poly_a.y[last] > 1 && T.poly_a.x[last] > frac(W, 90) && T.poly.y[last] < frac(H, 90)) return false;
  } else if (direction_signature(G.row_crossings, frac(H, 13)) == 01212) {
    // The signature above is compared with an octal literal, because of its leading zero; in
    // decimal it is 650.
    return false;
  }
  const int high = prof_first_le(T.poly.y, 0, T.poly.pieces, shoulder_row / 3);
  return high < 0 || T.poly.x[high] <= frac(W, 38) || mean_slope(T.poly, 0, high) < -29;
}

/// The inner edge of the arch must not run down to the foot.
bool has_open_arch(ShapeContext& shape, const GlyphView& view, const Recess& recess, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  // The scan starts in the first white column beside the shoulder: with W = 30 and a depth of 8
  // the ink ends in column 21 and the scan begins in 22.
  const int end = glyph_edge_scan(G, {recess.row, W - line.y[recess.shoulder]}, EdgeScan::down).row;
  const auto bends_back = [&](int k) { return line.turn[k] < -50 && line.angle[k - 1] + stem > 30; };
  if (recess.shoulder - recess.top > 1) {
    bool is_notched = line.turn[recess.shoulder] < -120;
    // Stops at 1 because bends_back reads the piece before the vertex.
    for (int k = recess.shoulder - 1; k >= 1; --k) is_notched |= bends_back(k);
    if (is_notched) {
      if (end <= recess.row + 2) return false;
      shape.rule_variant = 4;
    }
  }
  return end <= frac(H - recess.row, 77) + recess.row;
}

bool has_fitting_foot(ShapeContext& shape, const GlyphView& view, int stem) {
  const POLYLINE& line = view.B.poly;
  const int last = prof_last_le(line.y, 0, line.pieces, 1);
  if (last <= 0 || line.dx[last] <= 2 || line.angle[last] < 31 || line.angle[last] >= 50) return true;
  // Gt has rows and columns swapped, so its rows here are the columns above the slanting last
  // piece of the foot.
  if (runs_of_rows(view.Gt, line.x[last], line.dx[last]).bin_share[2] >= 31 && stem > -4) return false;
  shape.rule_variant = 4;
  return true;
}

/// The bottom up to a level, and the row half way between the shoulder and the foot.
struct Base {
  int middle_row;
  int first;  // columns that reach down
  int last;
  int span;  // of the ink in the middle row

  int contact() const { return last - first + 1; }
};
Base base_of(const GlyphView& view, const Recess& recess) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // With H = 40 and the shoulder in row 16 the middle row is 28, and the level is a share of the
  // 12 rows below it.
  const int middle = (H + recess.row) >> 1;
  const int level = frac(H - middle, 26);
  return {middle, B.poly.x[prof_first_le(B.poly.y, 0, B.poly.pieces, level)],
          B.poly.x[prof_last_le(B.poly.y, 0, B.poly.pieces, level)], W - L.values[middle] - R.values[middle]};
}

/// The white between the legs, as vertices of the bottom.
std::optional<PolylineStretch> find_gap(const GlyphView& view, const Recess& recess) {
  const POLYLINE& line = view.B.poly;
  // The gap is searched in poly_a but read in poly, so both must number their vertices alike.
  const PolylineStretch gap = profile_find_bump(view.B.poly_a, {0, 40, 1, view.G.width});
  if (gap.length == 0 || std::max(line.y[gap.first], line.y[gap.last]) <= frac(view.H - recess.row, 42)) return {};
  return gap;
}

bool has_even_gap(const GlyphView& view, const Recess& recess, const Base& base, const PolylineStretch& gap, int stem) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = B.poly;
  const int middle = (line.x[gap.first] + line.x[gap.last]) >> 1;
  // The middle of the gap has to lie between a quarter and two thirds of the width, columns 7 to
  // 20 for W = 30.
  if (3 * middle > 2 * W || middle < W >> 2) return false;
  // One less than the shallower edge of the gap, so that the feet are the nearest vertices on both
  // sides that reach lower than either edge.
  const int level = std::min(line.y[gap.first], line.y[gap.last]) - 1;
  const int left_foot = line.x[prof_last_le(line.y, 0, gap.first, level)];
  const int right_foot = line.x[prof_first_le(line.y, gap.last, line.pieces, level)];
  if (stem > -5) {
    const uint64_t pixels = G.row_pixels(base.middle_row);
    const int leg = std::countl_zero(pixels);
    // The highest bit is column 0. For a row that begins 00111100, leg is 2, and the shift brings
    // four ones to the front, so leg_end is 6, the first column past the leg.
    const int leg_end = leg + std::countl_one(pixels << leg);
    const int inner_serif = left_foot - leg_end;
    const int outer_serif = leg - base.first;
    if (inner_serif > std::max(1, outer_serif) && pct(inner_serif - outer_serif, W) > 17) return false;
  }
  // The remaining tests concern only a right side that is convex down to its end, where the legs
  // need further proof of being apart.
  if (!convex(R.poly, recess.shoulder, R.poly.pieces)) return true;
  const int nearest = prof_argmin_back(R.poly.y, recess.shoulder, R.poly.pieces);
  if (R.poly.x[nearest] < frac(H, 102) && mean_slope(R.poly, nearest, R.poly.pieces) > 40) return false;
  const int width = right_foot - left_foot;
  return (width > 2 && width >= W >> 2) || base.contact() >= base.span - 1 ||
         mean_slope(R.poly, lowest(R.poly), R.poly.pieces) + stem <= 5;
}

/// Legs that have grown together below.
bool has_closed_foot(const GlyphView& view, const Base& base) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int right = R.values[base.middle_row];
  if (mean_abs_slope(B.poly) > 20 || mean_slope(B.poly) > 10 || base.contact() <= frac(H, 4) + base.span ||
      base.last < W - right - 1 || right == 0)
    return false;
  // 1 when the last row holds less than two pixels, so that the corners are taken one level higher
  // and not at a stray tip.
  const int thin = G.ink(H - 1) < 2;
  const int left_corner = polyline_crossing_x_fwd(B.poly, 0, thin);
  const int right_corner = polyline_crossing_x(B.poly, 0, thin);
  return right_corner - left_corner <= 256 || pct(left_corner, right_corner) >= 60;
}

bool has_right_leg(ShapeContext& shape, const GlyphView& view, const Recess& recess, int stem) {
  const SIDE_PROFILE* side = &view.R;
  // A slanted glyph is sheared by its own slope first, as the slant would otherwise distort the
  // bays. The result overwrites the scratch glyph, and the shoulder row of the unsheared glyph is
  // still used with it.
  if (stem < -5) {
    glyph_shear_64(shape.scratch_glyph, view.G, -stem);
    side_profile_build(shape.scratch_glyph, GlyphSide::right);
    side = &shape.scratch_glyph.right_profile;
  }
  const PolylinePeaks dents = bays(*side);
  for (int i = 0; i < dents.count; ++i)
    if (side->poly_a.x[dents.at[i]] > recess.row && side->poly_a.y[dents.at[i]] > 2) return false;
  return side->values[recess.row] >= view.W >> 2;
}

/// 1 with serifs, 2 without, 4 with an arch that comes out of the foot.
int form_of(const GlyphView& view, const Recess& recess, bool has_gap, int slant) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_gap) return 1;
  if (G.share(3) >= 16) return 4;
  const int notch = prof_argmin(R.poly.turn, recess.shoulder + 1, R.poly.pieces - 1);
  if (R.poly.turn[notch] < -25 && R.poly.x[notch] > (H + recess.shoulder) >> 1) return 1;
  if (profile_plateau_test(G, {frac(H, 77), frac(H, 96), frac(H, 96), H - 1, 2})) return 1;
  // The condition covers both comparisons; 0 means that no form was recognised.
  return pct(Gt.ink(1), H) > 90 || slant >= 5 ? 2 : 0;
}

}  // namespace

int sisits_rule09(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!has_runs_of_h(view)) return kRejected;
  const std::optional<Recess> recess = find_recess(view);
  if (!recess || !has_plain_left(view)) return kRejected;
  const std::optional<int> stem = find_stem(view.L);
  if (!stem || !has_legs(view, *recess, *stem) || !has_ascender_on_left(view, recess->row)) return kRejected;
  if (!has_open_arch(shape, view, *recess, *stem) || !has_fitting_foot(shape, view, *stem)) return kRejected;

  const Base base = base_of(view, *recess);
  const std::optional<PolylineStretch> gap = find_gap(view, *recess);
  // Without a gap the glyph can still pass, but only with legs joined at the foot.
  if (gap ? !has_even_gap(view, *recess, base, *gap, *stem) : !has_closed_foot(view, base)) return kRejected;
  if (!has_right_leg(shape, view, *recess, *stem)) return kRejected;
  // The slant has the opposite sign of the stem's slope: -12 becomes 12. It must be set before
  // form_of, which takes a slant of 5 or more as a sign of form 2.
  shape.rule_slant = -*stem;
  if (shape.rule_variant == 0) shape.rule_variant = form_of(view, *recess, gap.has_value(), shape.rule_slant);
  return 'h';
}

}  // namespace tevk
