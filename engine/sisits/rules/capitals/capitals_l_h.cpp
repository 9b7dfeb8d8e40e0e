#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// L

/// Answers how deep the left side's bay is, in percent; none when the side isn't smooth.
std::optional<int> judge_left(const GlyphView& view, int slant) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int bend = steepest_inside(view);
  if (bend >= 0 && L.poly.angle[bend] >= 21 && (L.poly.angle[bend] > 65 || L.poly.dx[bend] > 2)) return {};
  const int bay = highest(L.poly_a);
  const int depth = pct(L.poly_a.y[bay], W);
  if (depth > 27 || (depth != 0 && pct(L.poly.y[bay], W) > 55)) return {};
  if (slant < 0 && L.poly.vertices >= 3 && pct(prof_max(L.poly.y, 1, L.poly.pieces - 1), W) >= 26 && depth < 15)
    return {};
  return depth;
}

/// Answers the width of the foot in percent; 0 when there is none.
int width_of_foot(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  int width = pct(prof_max(ink.y, first_from(ink, H - (H >> 2)), ink.pieces), W);
  if (width < 70) return 0;
  if (width < 90) width = pct(profile_jump_scan(B.poly_b, 0, 20, true).length, W);
  if (width < 65) return 0;

  const int quarter = W >> 2;
  const int rise = prof_argmax(B.poly.angle, first_from(B.poly, quarter), last_up_to(B.poly, 3 * quarter));
  if (rise >= 0 && rise != B.poly.pieces - 1) {
    const int slope = B.poly.angle[rise];
    const int length = B.poly.dx[rise];
    if ((slope >= 31 && length > 2) || slope > 65 || (length == 2 && slope > 50)) return 0;
  }
  const int roughness = mean_abs_slope(B.poly);
  return roughness > 20 && (pct(G.ink(H - 2), W - 1) < 80 || roughness > 23) ? 0 : width;
}

/// The white on the right, from the top down to the foot.
bool has_open_right(const GlyphView& view, bool leans) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int slope = mean_slope(R.poly);
  if (slope < -15 || slope > 25) return false;
  const int quarter = H >> 2;
  const int last = first_from(R.poly, 2 * quarter);
  if (last < 0 || last >= R.poly.pieces) return false;
  for (int k = last_up_to(R.poly, quarter); k <= last; ++k)
    if (R.poly.y[k] < frac(W, leans ? 26 : 51) || R.poly.angle[k] > 45) return false;
  const int foot = prof_first_le(R.poly.angle, last, R.poly.pieces - 1, (W < 13 ? -50 : -60) - 1);
  return foot > 0 && pct(R.poly.y[foot], W) >= (leans ? 40 : 45);
}

bool has_narrow_top(const GlyphView& view, int foot) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int width = pct(prof_max(ink.y, 0, last_up_to(ink, H >> 2)), W);
  if (width > 70 || foot - width < 15) return false;
  const int dent = prof_argmax_back(T.poly_a.y, 0, T.poly_a.pieces);
  return pct(T.poly_a.y[dent], H) <= 15 || T.poly_a.x[dent] >= W >> 1 || T.poly_a.angle[dent] >= -20;
}

// H

bool has_runs_of_h(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(0) == 0 && Gt.share(0) == 0 && G.share(4) == 0 && Gt.share(4) == 0 && G.share(3) <= 7 &&
         G.share(2) >= 55 && Gt.share(3) <= 50 && std::abs(50 - G.mean(2)) <= 10 && Gt.share(1) >= 10 &&
         std::abs(50 - Gt.mean(1)) < 16;
}

/// The one peak among the rows' ink that is the bar; -1 for none.
int find_bar(const GlyphView& view, const ProminentPeaks& wide) {
  const POLYLINE& ink = view.G.ink_poly();
  int bar = -1;
  for (int i = 0; i < wide.count; ++i) {
    if (std::abs(pct(ink.x[wide.at[i]], view.H - 1) - 50) >= 21) continue;
    if (bar >= 0) return -1;
    bar = i;
  }
  if (bar < 0 || pct(ink.y[wide.at[bar]], view.W - 1) < 55) return -1;
  for (int k = wide.valleys[bar].first; k < wide.valleys[bar].last; ++k) {
    const int slope = std::abs(ink.angle[k]);
    if (slope > 75 || (slope > 60 && std::abs(ink.dy[k]) >= 5)) return bar;
  }
  return -1;
}

bool has_plain_corners(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (L.poly.angle[0] >= -66 && L.poly.angle[0] < -33 && pct(L.poly.dx[0], H - 1) >= 16 && L.poly.turn[1] > 40)
    return false;
  if (pct(L.poly.y[farthest_inside(L.poly)], W - 1) > 35 || pct(R.poly.y[farthest_inside(R.poly)], W - 1) > 35)
    return false;
  return T.poly.angle[0] < 21 || T.poly.angle[0] >= 70 || pct(T.poly.dx[0], W) <= 20;
}

/// A side that comes in below an upper serif and out again above a lower one.
bool has_serifs_at_ends(const POLYLINE& line, int height, int least_bend) {
  if (line.x[1] >= height >> 1) return false;
  int bend = 0;
  int k = 1;
  for (; k < line.pieces && line.turn[k] >= 1 && line.x[k + 1] < height >> 1; ++k) bend += line.turn[k];
  if (bend < least_bend || line.x[k - 1] > frac(height, 19)) return false;
  while (k < line.pieces && line.turn[k] <= 0) ++k;
  const int start = k;
  for (bend = 0; k < line.pieces && line.turn[k] >= 1; ++k) bend += line.turn[k];
  return bend >= 60 && k == line.pieces && k > start && line.x[k - 1] >= frac(height, 109);
}

/// Wide rows at both ends, and both sides draw in between them.
bool has_serifs(const GlyphView& view, const ProminentPeaks& wide) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (wide.count != 3) return false;
  const POLYLINE& ink = G.ink_poly();
  const int top = ink.y[wide.at[0]];
  const int bar = ink.y[wide.at[1]];
  const int bottom = ink.y[wide.at[2]];
  if (bar + bar / 4 > std::min(top, bottom) || std::abs(top - bottom) >= 4 || ink.x[wide.at[0]] > (H + 2) >> 2 ||
      ink.x[wide.at[2]] < frac(H, 96))
    return false;
  const PolylinePeaks left = bays(L);
  const PolylinePeaks right = bays(R);
  return left.count == 1 && right.count == 1 && L.poly_a.x[valley(L.poly_a, left.at[0]).first] <= frac(H, 19) &&
         R.poly_a.x[valley(R.poly_a, right.at[0]).last] >= frac(H, 109) && has_serifs_at_ends(L.poly, H, 65) &&
         has_serifs_at_ends(R.poly, H, 60);
}

/// Cuts out the rows between the serifs.
std::optional<GlyphView> without_serifs(ShapeContext& shape, const GlyphView& view, const ProminentPeaks& wide) {
  const POLYLINE& ink = view.G.ink_poly();
  const int top = wide.at[0];
  const int bottom = wide.at[2];
  const int first = ink.x[1 + prof_argmin(ink.angle, top, valley(ink, top).last)];
  const int last = ink.x[prof_argmax(ink.angle, valley(ink, bottom).first, bottom)];
  SISITS_GLYPH& transposed = shape.scratch_glyph;
  SISITS_GLYPH& part = shape.scratch_glyph2;
  glyph_crop(transposed, view.Gt, {0, first, view.W - 1, last});
  if (glyph_trim(transposed, transposed) == 0) return {};
  side_profiles_build(transposed);
  side_profile_bumps(transposed, GlyphSide::left, false);
  side_profile_bumps(transposed, GlyphSide::right, false);
  side_profiles_build(transposed);
  glyph_row_ink_build(transposed);
  glyph_transpose(part, transposed);
  side_profiles_build(part);
  glyph_row_crossings(part);
  GlyphView cut = view_of(part, transposed);
  cut.H = last - first + 1;
  return cut;
}

/// The slopes of both stems.
struct Stems {
  int left = 0;
  int right = 0;
};

bool find_stems(const GlyphView& view, Stems& stems) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch left = profile_jump_scan(L.poly, kOwnSlope, 21, true);
  const PolylineStretch right = profile_jump_scan(R.poly, kOwnSlope, 21, true);
  if (pct(left.length, H - 1) < 50 && pct(right.length, H - 1) < 50) {
    const POLYLINE& ink = Gt.ink_poly();
    if (prof_max(ink.y, 0, last_up_to(ink, (W + 2) >> 2)) < H - 3 ||
        prof_max(ink.y, first_from(ink, frac(W, 96)), ink.pieces) < H - 3)
      return false;
  }
  stems = {mean_slope(L.poly, left.first, left.last), mean_slope(R.poly, right.first, right.last)};
  if (std::abs(stems.left + stems.right) > 15 || stems.left < -25 || stems.left > 10) return false;

  for (const POLYLINE* line : {&L.poly, &R.poly}) {
    const int first = first_from(*line, (H + 2) >> 2) + 1;
    for (int k = first; k < last_up_to(*line, frac(H, 96)); ++k)
      if (std::abs(line->turn[k]) > 15) return false;
    for (int k = 0; k < line->vertices; ++k) {
      const bool is_central = line->x[k] >= frac(H, 45) && line->x[k] <= frac(H, 83);
      if (is_central && line->turn[k] < -30 && (line == &L.poly || line->angle[k] < 0)) return false;
    }
  }
  return true;
}

/// The white above or below the bar: the pieces that form its walls.
struct Notch {
  int depth = 0;  // in percent
  int first = 0;
  int last = 0;
  int width = 0;
};

std::optional<Notch> find_notch(const SIDE_PROFILE& side, int height) {
  const POLYLINE& depths = side.poly_a;
  const ProminentPeaks found = polyline_prominent_peaks(depths, 2);
  if (found.count != 1) return {};
  Notch notch{pct(depths.y[found.at[0]], height - 1), prof_argmax(depths.angle, 0, depths.vertices - 1),
              prof_argmin_back(depths.angle, 0, depths.vertices - 1), 0};
  notch.width = depths.x[notch.last + 1] - depths.x[notch.first];
  return notch;
}

/// Steep walls and a level ground.
struct NotchLimits {
  int rise;
  int roughness;
  int slope;
};
bool is_square(const SIDE_PROFILE& side, const Notch& notch, const NotchLimits& limits) {
  const POLYLINE& depths = side.poly_a;
  const int rise = depths.angle[notch.first];
  const int fall = depths.angle[notch.last];
  if (rise < limits.rise || fall > -limits.rise) return false;
  const int ground = notch.first + 1;
  if (notch.last + 1 - notch.first < 3) return std::abs(rise + fall) <= 10;
  const int range = prof_max(depths.y, ground, notch.last) - prof_min(depths.y, ground, notch.last);
  return range <= 2 || (mean_abs_slope(side.poly, ground, notch.last) < limits.roughness &&
                        std::abs(mean_slope(side.poly, ground, notch.last)) <= limits.slope);
}

bool has_notches(const GlyphView& view, int single_rows, int full_width) {
  const std::optional<Notch> below = find_notch(view.B, view.H);
  const std::optional<Notch> above = find_notch(view.T, view.H);
  if (!below || !above || below->depth < 35 || above->depth < 22) return false;
  const int bar = 100 - above->depth - below->depth;
  if (bar < 0 || std::abs(bar - single_rows) > 13) return false;
  const int difference = std::abs(above->width - below->width);
  return (difference <= 3 || pct(difference, full_width - 1) <= 15) && is_square(view.B, *below, {65, 15, 10}) &&
         is_square(view.T, *above, {63, 25, 15});
}

}  // namespace

int sisits_rule45(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (pct(H, W) < 80) return kRejected;
  const std::optional<CapitalStem> stem = find_capital_stem(shape, view, {15, -25, -5});
  if (!stem) return kRejected;
  const std::optional<int> left_bay = judge_left(view, shape.rule_slant);
  const int foot = left_bay ? width_of_foot(view) : 0;
  if (foot == 0 || !has_open_right(view, stem->leans()) || !has_narrow_top(view, foot)) return kRejected;
  if (Gt.share(3) > (stem->leans() ? 20 : 5)) return kRejected;
  if (pct(depth_of_bays(R), W) + *left_bay < 10 && Gt.share(2) > 30) return kRejected;
  if (G.share(2) >= 5) {
    shape.rule_variant = 1;
  } else if (pct(Gt.ink(1), H) > 90 || shape.rule_slant >= 5) {
    shape.rule_variant = 2;
  }
  return 'L';
}

int sisits_rule44(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  const POLYLINE& ink = source.G.ink_poly();
  if (!has_runs_of_h(source)) return kRejected;
  const ProminentPeaks wide = polyline_prominent_peaks(ink, 4);
  if (wide.count < 1 || find_bar(source, wide) < 0 || !has_plain_corners(source)) return kRejected;
  const bool has_cut = has_serifs(source, wide);
  const std::optional<GlyphView> view = has_cut ? without_serifs(shape, source, wide) : source;
  Stems stems;
  if (!view || !find_stems(*view, stems) || !has_notches(*view, view->G.share(1), source.W)) return kRejected;

  shape.rule_slant = (stems.right - stems.left) >> 1;
  const int upper = ink.x[valley(ink, wide.at[0]).last];
  const int lower = ink.x[valley(ink, wide.at[1]).first];
  if (wide.count == 3 && profile_plateau_test(source.G, {upper, lower, 0, upper, 2})) {
    shape.rule_variant = 1;
  } else if (pct(source.Gt.ink(1), view->H) > 90 || shape.rule_slant >= 5) {
    shape.rule_variant = 2;
  }
  return 'H';
}

}  // namespace tevk
