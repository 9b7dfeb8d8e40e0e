/*
 * Decides whether a glyph is an 'r', answering that letter or kRejected. The entry point first
 * finds the arm on the right side, then checks the left side, the ends, the head and the foot on
 * the glyph as given. A leaning glyph is next sheared upright into the scratch glyphs of the
 * ShapeContext, and the remaining tests read that copy. A DentsOfR record travels along the chain:
 * its top depth is set first, finding the arm adds the right side, and has_smooth_left adds the
 * left vertex that later tests use.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/letter_parts.h"
#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// Rounds to the nearest whole, halves upwards: 9 gives 2, 10 gives 3.
int quarter(int length) { return (length + 2) >> 2; }

// Records left_vertex before the first test; foot_width, has_stem_on_left and set_upright depend
// on it. If the right side comes back at the foot, a left dent of 15 to 35 percent is required,
// not merely allowed.
bool has_smooth_left(const GlyphView& view, DentsOfR& dents) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  dents.left_vertex = highest(L.poly_a);
  const int depth = pct(L.poly_a.y[dents.left_vertex], W - 1);
  if (depth > 35 || (dents.comes_back && depth < 15)) return false;
  // A deepest point in the lower half is accepted if its valley already begins in the upper
  // quarter.
  if (L.poly_a.x[dents.left_vertex] > H >> 1 && L.poly_a.x[valley(L.poly_a, dents.left_vertex).first] > quarter(H))
    return false;
  // A sharp first corner in the upper half is refused unless the piece before it already slants by
  // 10 or more.
  return L.poly.turn[1] >= -40 || L.poly.x[1] >= H >> 1 || L.poly.angle[0] >= 10;
}

/// The farthest vertex of the left side between the upper and the lower quarter.
int inner_left(const GlyphView& view, int margin) {
  const POLYLINE& line = view.L.poly;
  return prof_argmax(line.y, last_up_to(line, margin), first_from(line, view.H - margin));
}

bool has_closed_ends(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& top = T.poly_b;
  const int first = prof_first_le(top.y, 0, top.pieces, quarter(H));
  const int last = prof_last_le(top.y, 0, top.pieces, quarter(H));
  // Takes the stretch of the top that lies within a quarter of the height. Slopes over 25 and up
  // to 30 pass only when the stretch leans one way, with a mean of -5 or less.
  const int slope = mean_abs_slope(top, first, last);
  if (slope > 30 || (slope > 25 && mean_slope(top, first, last) > -5)) return false;
  const int dent = highest(B.poly_a);
  const int depth = pct(B.poly_a.y[dent], H - 1);
  // A bottom dent of more than 15 and up to 50 percent passes only where poly is at least 2 deeper
  // than poly_a at that vertex.
  return depth <= 50 && (depth <= 15 || B.poly.y[dent] - B.poly_a.y[dent] >= 2);
}

/// The arm is the widest part, and lies high.
bool has_wide_head(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax(ink.y, 0, last_up_to(ink, H >> 1));
  const int width = pct(ink.y[widest], W);
  const int place = pct(ink.x[widest], H);
  // The widest row must exceed the narrowest by 20 points of the width, so a plain stem of even
  // width fails.
  if (width < 35 || width - pct(ink.y[lowest(ink)], W) < 20 || place > 30) return false;
  if (width >= 71 && place >= 23) {
    const int start = prof_first_le(T.poly_b.y, 0, T.poly_b.pieces, frac(H, 13));
    if (pct(T.poly_b.x[start], W) > 20 && mean_slope(T.poly_b, 0, start) < -10) return false;
  }
  // In a narrow glyph whose widest row is below 20 percent, the ink must not turn outwards on the
  // way there. With widest below 2 there is no vertex in between to test.
  return place <= 20 || pct(W, H) >= 60 || widest < 2 || prof_max(ink.turn, 1, widest - 1) <= 0;
}

/// Answers the width of the foot; none when a wide one has no notch above it.
std::optional<int> foot_width(const GlyphView& view, const DentsOfR& dents) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int start = first_from(ink, frac(H, 77));
  const int width = prof_max(ink.y, start, ink.pieces);
  const int dent = dents.left_vertex;
  if (W >> 1 < width && dent != 0 && L.poly.y[dent] > frac(W, 45) && prof_max(R.poly_a.y, start, R.poly_a.pieces) < 3)
    return {};
  return width;
}

bool has_stem_on_left(const GlyphView& view, const DentsOfR& dents) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (mean_slope(L.poly) > 15) return false;
  // A convex left side must also keep close to the slant of its longest piece; a rounded one, as
  // in a bowl, strays too far.
  if (convex(L.poly_c) && mean_slope_dev(L.poly_c, L.poly_c.angle[polyline_longest_piece(L.poly_c)]) > 15) return false;
  if (dents.top == 0 && dents.left_vertex >= 1 && pct(L.poly.y[dents.left_vertex], W) > 40) return false;
  // The ink of Gt is counted per column, so this finds the first and last heavy columns. With W =
  // 21, columns 2 and 6 have their middle at 4, or 20 percent, and pass; 8 and 12 give 50 and
  // fail. No heavy column at all passes too.
  const POLYLINE& ink = Gt.ink_poly();
  const int first = prof_first_ge(ink.y, 0, ink.pieces, frac(H, 102));
  const int last = prof_last_ge(ink.y, 0, ink.pieces, frac(H, 102));
  return first < 0 || pct((ink.x[first] + ink.x[last]) >> 1, W - 1) <= 46;
}

/// Sets a leaning letter upright, into the first two scratch glyphs. Answers the length of the left edge, 0 for letters
/// that stand, none when it is no 'r'.
std::optional<int> set_upright(ShapeContext& shape, const GlyphView& view, const DentsOfR& dents, int foot) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int right = prof_argmax(R.poly.dx, 1, R.poly.pieces - 1);
  const POLYLINE& columns = Gt.ink_poly();
  // Small glyphs that already have a nearly full column and an upper left side close to the edge
  // are left as they are under the conditions below.
  if (H < 28 && pct(columns.y[highest(columns)], H) > 85 && prof_min(L.poly.y, 0, last_up_to(L.poly, H >> 1)) < 3 &&
      (foot > W >> 1 || R.poly.angle[right] < 10))
    return 0;
  const int dent = dents.left_vertex;
  const int left = prof_argmax(L.poly.dx, L.poly.x[dent] < H >> 1 ? dent : 0, L.poly.pieces - 1);
  if (L.poly.angle[left] > 30) return {};
  const int length = L.poly.dx[left];
  // The longer of the two edges sets the slant. The left angle has the opposite sign: a left piece
  // of length 20 at -12 against a right one of length 14 gives 12. A slant below 3, including any
  // lean the other way, leaves the glyph unsheared.
  const int slant = R.poly.dx[right] > length ? R.poly.angle[right] : -L.poly.angle[left];
  if (slant < 3) return 0;

  SISITS_GLYPH& upright = shape.scratch_glyph;
  SISITS_GLYPH& transposed = shape.scratch_glyph2;
  glyph_shear_64(upright, G, slant);
  if (upright.is_empty()) return {};
  glyph_transpose(transposed, upright);
  // Both copies need their own features, since the caller makes a view of the pair and the check
  // below reads the new left outline.
  glyph_features_build(upright);
  glyph_features_build(transposed);
  const POLYLINE& edge = upright.left_profile.poly;
  const int longest = polyline_longest_piece(edge);
  // A long left piece that is still steep after the shear shows that the slant did not fit, so
  // this is no 'r'.
  if (edge.dx[longest] > quarter(upright.height) && edge.angle[longest] >= 26) return {};
  return length;
}

bool has_runs_of_r(ShapeContext& shape, const GlyphView& view, int arm, int sheared_edge) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The third scratch glyph is used because the view may itself rest on the first two.
  SISITS_GLYPH& head = shape.scratch_glyph3;
  // Rows of Gt are columns of the glyph, so the crop keeps the full width down to the row of the
  // arm. Two runs in a column there mean a second stroke in the head, and the limits are looser
  // for sheared glyphs, the second one just for narrow ones.
  glyph_crop(head, Gt, {0, 0, W - 1, arm});
  glyph_row_crossings(head);
  if (head.share(2) > (sheared_edge > 4 ? 19 : 16)) return false;
  const CROSSING_PROFILE upper = row_crossings_in_window(Gt, {0, 0, W - 1, frac(H, 83)});
  if (upper.bin_share[2] + upper.bin_share[3] > (sheared_edge != 0 && W < 18 ? 35 : 20)) return false;
  const int ratio = pct(W, H);
  return W >= 4 && ratio >= 30 && ratio <= 150;
}

bool has_fitting_dents(const GlyphView& view, const DentsOfR& dents, int inner_row, bool was_sheared) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int top = depth_of_bays(T) != 0 ? highest(T.poly_a) : 0;
  const int right = highest(R.poly_a);
  if (top == 0 && pct(R.poly_a.y[right], W) > 20 && convex(L.poly) && (was_sheared || mean_abs_slope(L.poly) > 10))
    return false;
  if (dents.top == 0) {
    const int low = prof_argmin(R.poly.y, last_up_to(R.poly, H - quarter(H)), R.poly.pieces);
    // The division is whole: H = 39 and W = 20 give 1 and the limit 40, while H = 40 gives 2 and
    // the limit 50.
    if (pct(R.poly.y[low], W) < 20 && pct(R.poly.y[right], W) < (H / W < 2 ? 40 : 50)) return false;
  }
  const int depth = pct(T.poly_a.y[top], H);
  if (depth > 50 || pct(area(T.poly_a), H * W) > 10) return false;
  if (depth > 20 && valley(T.poly_a, top).length == 2) return false;
  // A shallow top dent, or an inner point of the left side in the upper 30 percent, settles the
  // matter. The rest must not have a moderate bend, from -89 to -16, after a piece rising by 1 to
  // 49.
  if (depth <= 25 || pct(inner_row, H) <= 30) return true;
  const int k = inner_left(view, quarter(W));
  return k <= 0 || L.poly.turn[k] < -89 || L.poly.turn[k] > -16 || L.poly.angle[k - 1] < 1 || L.poly.angle[k - 1] > 49;
}

/// A serif above on both sides, at the same height, is that of a 'T' or 'I'.
bool has_serifs_on_both_sides(const GlyphView& view, const DentsOfR& dents, int top_corner, bool was_sheared) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const bool may_have = dents.top == 0 || (W >= 18 && dents.top <= 2 && pct(dents.top, H) < 10);
  if (!may_have) return false;
  const int steep = steepness_of_bar(W);
  const int right = prof_first_ge(R.poly.angle, 0, R.poly.pieces - 1, steep);
  const int left = prof_first_ge(L.poly.angle, 0, L.poly.pieces - 1, steep);
  if (right < 0 || R.poly.pieces - right <= 1 || left < 0 || left >= L.poly.pieces - 1) return false;
  const int difference =
      prof_max(R.poly.y, right + 1, R.poly.pieces - 1) - prof_max(L.poly.y, left + 1, L.poly.pieces - 1);
  if (pct(difference, W) >= 15 || pct(R.poly.x[right] - L.poly.x[left], H) >= 15) return false;
  // Upright or wide glyphs end here with serifs confirmed. In a small sheared glyph the corners
  // are less certain, so the serifs are dropped if the top corner crossing exceeds 500 or the
  // bottom has dents just before its lowest vertex.
  if (!was_sheared || W >= 20) return true;
  if (T.poly.vertices < 3) return true;
  const int foot = lowest(B.poly);
  const bool leans_out = prof_max(B.poly_a.y, 0, foot) > 0 && prof_max(B.poly_a.y, foot, B.poly_a.vertices - 1) == 0;
  return top_corner <= 500 && !leans_out;
}

/// Rows that widen again below the arm belong to a second bar.
bool has_second_bar(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  const int step = frac(view.W, 19);
  const int end = last_up_to(ink, frac(view.H, 77));
  bool fell = false;
  bool rose = false;
  // Needs a fall, a rise and another fall: widths of 18, 6, 16 and 6 with steep changes answer
  // true at the last one. A foot that widens and stays wide has no second fall and is not counted.
  for (int k = 0; k < end; ++k) {
    if (ink.angle[k] < -30 && ink.dy[k] < -step) {
      if (rose) return true;
      fell = true;
    } else if (fell && ink.angle[k] > 30 && ink.dy[k] > step && ink.x[k] > frac(view.H, 13)) {
      rose = true;
    }
  }
  return false;
}

/// The head reaches farther to the right than the foot.
bool has_overhanging_head(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int level = quarter(H);
  const int top_last = T.poly.x[prof_last_le(T.poly.y, 0, T.poly.pieces, level)];
  const int top_width = top_last - T.poly.x[prof_first_le(T.poly.y, 0, T.poly.pieces, level)];
  const int first = prof_first_le(B.poly.y, 0, B.poly.pieces, level);
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, level);
  const int foot_width = B.poly.x[last] - B.poly.x[first];
  // The head may be up to 2 narrower than the foot, so widths 10 and 12 still pass, but its right
  // end must reach at least as far.
  return top_width - foot_width >= -2 && top_last >= B.poly.x[last] &&
         (foot_width <= frac(W, 77) || mean_abs_slope(B.poly, first, last) <= 18);
}

bool has_foot_serif(const GlyphView& view, int height) {
  const PROFILE& ink = view.G.row_ink;
  // With a height of 40 this is 3418 >> 7 = 26. Ink of 8 in that row and 11 further down is a
  // serif: 11 is more than 8 + 2, and 8 is under 82 percent of 11.
  const int row = (86 * height - 22) >> 7;
  const int widest = prof_max(ink.poly.y, first_from(ink.poly, row), ink.poly.pieces);
  return widest > ink.values[row] + 2 && pct(ink.values[row], widest) < 82;
}

}  // namespace

// Answers the row where the right side starts to bend back under the arm, 0 for no arm. It reads
// dents.top, which the caller must set beforehand, and fills comes_back and right on the way.
int find_arm_of_r(const GlyphView& view, DentsOfR& dents) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int low = frac(H, 77);
  const int stem = prof_argmax(line.y, last_up_to(line, H >> 1), first_from(line, low));
  if (pct(line.y[stem], W) < 40) return 0;
  const int nearest = prof_min(line.y, stem, line.pieces);
  dents.comes_back = nearest <= 1 || pct(nearest, W) < 10;

  const PolylinePeaks all = bays(R);
  int deep = 0;
  // Adds one per bay deeper than 1; a second such bay rules out an arm.
  for (int i = 0; i < all.count; ++i) deep += R.poly_a.y[all.at[i]] > 1;
  dents.right = depth_of_bays(R);
  if (deep > 1 || pct(dents.right, W) > 60 || (pct(dents.top, H) > 30 && dents.right > 2) || line.vertices < 3)
    return 0;
  if (runs_of_rows(G, 0, low).bin_share[3] >= 19 && dents.top <= 1 && dents.right > 1) return 0;

  const int end = last_up_to(line, low);
  int bend = 0;
  int notch = 0;  // the first vertex that bends towards the side
  int k = 1;
  // Sums the first unbroken group of negative turns and leaves k on its last vertex. Turns of 5,
  // -20, -30 and 10 at vertices 1 to 4 give notch 2, bend -50 and k 3. A sharp outward turn with a
  // large step right after the group rejects.
  for (; k <= end; ++k) {
    if (line.turn[k] < 0) {
      bend += line.turn[k];
      if (notch == 0) notch = k;
    } else if (notch != 0) {
      if (k < end && line.turn[k] > 45 && line.dy[k] > std::max(2, frac(W, 19))) return 0;
      --k;
      break;
    }
  }
  // A bend weaker than 10 is no arm. One of 10 to 34 is doubted just when the top has a deep dent
  // and no row has three runs.
  if (notch == 0 || bend > -10 || (bend >= -34 && dents.top > quarter(H) && G.share(3) == 0)) return 0;
  if (k < line.vertices && line.y[k] - line.y[notch - 1] < frac(H, 19)) return 0;
  return line.x[notch];
}

int sisits_rule07(ShapeContext& shape) {
  const GlyphView source = view_of(shape);
  const SISITS_GLYPH& G = source.G;
  if (G.share(2) > 60 || (G.share(2) >= 1 && G.mean(2) > 50)) return kRejected;
  const int low = frac(source.H, 77);
  if (runs_of_rows(G, low, source.H - low, 3).bin_share[2] > 25) return kRejected;

  // The top depth must be in place before find_arm_of_r, which weighs it against the right side.
  DentsOfR dents{.top = depth_of_bays(source.T)};
  const int arm = find_arm_of_r(source, dents);
  if (arm == 0 || !has_smooth_left(source, dents)) return kRejected;
  const int inner = inner_left(source, quarter(source.H));
  if (pct(source.L.poly.y[inner], source.W) > 50 || !has_closed_ends(source) || !has_wide_head(source))
    return kRejected;
  const std::optional<int> foot = foot_width(source, dents);
  if (!foot || !has_stem_on_left(source, dents)) return kRejected;

  // Measured on the glyph as given, since the shear would move the corner;
  // has_serifs_on_both_sides uses it later.
  const int top_corner = polyline_crossing_x_fwd(source.T.poly, 0, 0);
  const std::optional<int> edge = set_upright(shape, source, dents, *foot);
  if (!edge) return kRejected;
  // An empty optional has already rejected, while 0 means the glyph stands and keeps its own view.
  const bool was_sheared = *edge != 0;
  const GlyphView view = was_sheared ? view_of(shape.scratch_glyph, shape.scratch_glyph2) : source;
  if (!has_runs_of_r(shape, view, arm, *edge)) return kRejected;
  if (!has_fitting_dents(view, dents, source.L.poly.x[inner], was_sheared)) return kRejected;
  if (has_serifs_on_both_sides(view, dents, top_corner, was_sheared) || has_second_bar(view)) return kRejected;
  if (!has_overhanging_head(view)) return kRejected;
  // A foot serif does not change the answer; it is passed on through rule_variant.
  if (dents.top != 0 && has_foot_serif(source, view.H)) shape.rule_variant = 1;
  return 'r';
}

}  // namespace tevk
