/*
 * Tells a percent sign from other shapes: sisits_rule63 answers '%' or kRejected. Tests on the
 * glyph and its transposed twin come first: run shares, spread of the ink and the notches of the
 * four sides. What passes is sheared into scratch_glyph until its bar stands upright, then
 * transposed into scratch_glyph2. The last tests look for a ring on either side of that bar, in
 * run counts and side profiles that they build on those two copies. The first failed test ends the
 * rule, so later helpers lean on what earlier ones checked.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

/// How the ink is spread; none when it is that of another sign.
enum class Balance { off, uneven, even };

// Halves are compared so that quarters cancel: left minus bottom leaves upper left against lower
// right, where the rings are, and right minus bottom leaves upper right against lower left, the
// ends of the bar. The limits differ by direction, so the order of each subtraction matters.
Balance judge_balance(const GlyphView& view) {
  const int left = ink_of_half(view.Gt, false);
  const int right = ink_of_half(view.Gt, true);
  const int top = ink_of_half(view.G, false);
  const int bottom = ink_of_half(view.G, true);
  const int all = left + right;
  const int tenth = frac(all, 10);
  if (right - left > frac(all, 26) || right - left < -frac(all, 17) || top - bottom >= frac(all, 40) ||
      top - bottom < -tenth || std::abs(left - bottom) >= frac(all, 15) || std::abs(right - bottom) > frac(all, 19))
    return Balance::off;
  // A bottom heavier by more than `tenth` has already returned off, so the second test here
  // catches a heavier top.
  return std::abs(right - bottom) >= frac(all, 13) || std::abs(bottom - top) > tenth ? Balance::uneven : Balance::even;
}

struct Notches {
  SideNotch left, right, top, bottom;
};

// Has to pass before the other helpers run: they use the left and right vertices without looking
// at the counts again.
bool has_side_notches(const GlyphView& view, const Notches& n) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (n.left.count == 0 || n.right.count == 0 || n.left.depth < 8 || n.right.depth < 10 ||
      !is_near(n.left.place, 43, 24) || !is_near(n.right.place, 53, 24) ||
      !is_near((n.left.place + n.right.place) / 2, 49, 7))
    return false;
  const int left_row = L.poly.x[n.left.vertex];
  const int right_row = R.poly.x[n.right.vertex];
  const int ring_end = prof_argmin_back(L.values, 0, left_row);
  const int ring_start = prof_argmin(R.values, right_row, R.count - 1);
  if (ring_end < frac(H, 19) || ring_start > frac(H, 109)) return false;
  // Fails only when both sides change between nearest and deepest within a single row, such as 12
  // to 13 on the left and 29 to 30 on the right; a gradual change on one side is enough.
  return ring_start - prof_argmax_back(R.values, right_row, ring_start) != 1 ||
         prof_argmax(L.values, ring_end, left_row) - ring_end != 1;
}

// Left and top are measured from their start to the notch, right and bottom from the notch to
// their end, hence the opposite signs of the limits.
bool has_slopes_of_percent(const GlyphView& view, const Notches& n) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return mean_slope(L.poly, 0, n.left.vertex) <= 20 && mean_slope(R.poly, n.right.vertex, R.poly.pieces) >= -20 &&
         (n.top.count == 0 || mean_slope(T.poly, 0, n.top.vertex) <= 20) &&
         (n.bottom.count == 0 || mean_slope(B.poly, n.bottom.vertex, B.poly.pieces) >= -20);
}

/// Without a notch below, the corners tell where the rings and the bar end.
bool has_corners_of_percent(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // For W = 40 the bottom stretch must begin at column 10 or later and end at 33 or later, while
  // the top one must begin by column 6 and end by 29.
  const PolylineStretch bottom = within(B.poly, frac(H, 26) - 1);
  const PolylineStretch top = within(T.poly, frac(H, 26) - 1);
  const PolylineStretch left = within(L.poly, frac(W, 26) - 1);
  const PolylineStretch right = within(R.poly, frac(W, 26) - 1);
  return B.poly.x[bottom.first] >= (W + 1) >> 2 && B.poly.x[bottom.last] >= (109 * W - 45) >> 7 &&
         T.poly.x[top.first] <= (19 * W + 45) >> 7 && T.poly.x[top.last] <= (96 * W - 32) >> 7 &&
         L.poly.x[left.first] <= (H + 1) >> 2 && L.poly.x[left.last] <= (105 * H - 41) >> 7 &&
         R.poly.x[right.first] >= (23 * H + 41) >> 7 && R.poly.x[right.last] >= (96 * H - 32) >> 7;
}

bool has_end_notches(const GlyphView& view, const Notches& n, Balance balance) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int sum = n.left.count + n.bottom.count + n.top.count + n.right.count;
  if ((sum >= 6 && (n.top.depth > 10 || n.bottom.depth > 10)) || n.top.count > 1 || n.bottom.count > 1) return false;
  // Uneven ink makes the bottom notch compulsory and allows no more than a shallow one at the top.
  if (balance == Balance::uneven && ((n.top.count > 0 && n.top.depth > pct(2, H - 1)) || n.bottom.count == 0))
    return false;
  if (n.top.count > 0 && n.top.depth >= 11 && !is_near(n.top.place, 50, 25)) return false;
  if (n.bottom.count == 0) return n.left.place < n.right.place && has_corners_of_percent(view);

  const int vertex = n.bottom.vertex;
  if (B.poly.y[vertex] - B.poly_a.y[vertex] < 3) {
    const int rise = mean_slope(B.poly, valley(B.poly, vertex).first, vertex);
    if (std::abs(n.left.depth - n.right.depth) > 11 || n.bottom.depth < 14 || rise < 40 || rise > 75) return false;
  }
  return n.bottom.depth <= 10 || is_near(n.bottom.place, 50, 25);
}

/// The angle of the bar against the rows; 0 when it isn't straight.
int angle_of_bar(const GlyphView& view, const Notches& n) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left_from = L.poly_a.x[n.left.vertex];
  const int right_to = R.poly_a.x[n.right.vertex];
  // Rows count downward and are flipped here, so that a bar rising to the right gets a positive
  // angle. With H = 40, row 39 at column 2 and row 0 at column 38 give 47.
  const auto slope = [&](int lower, int upper) {
    return vector_angle(L.values[lower], H - lower - 1, W - R.values[upper], H - upper - 1);
  };
  // Both join the bar's foot on the left outline to its head on the right one; `outer` takes the
  // first row of each nearest place, `inner` the last. The mean of an accepted pair is at least 8,
  // so 0 is free to mean failure.
  const int outer = slope(prof_argmin(L.values, left_from, H - 1), prof_argmin(R.values, 0, right_to));
  const int inner = slope(prof_argmin_back(L.values, left_from, H - 1), prof_argmin_back(R.values, 0, right_to));
  return outer < 11 || outer > 75 || std::abs(outer - inner) > 6 ? 0 : (outer + inner + 1) >> 1;
}

/// With the bar upright, between the rings.
bool has_runs_of_upright_percent(SISITS_GLYPH& upright, SISITS_GLYPH& columns) {
  glyph_row_crossings(columns);
  const int few = pct(3, columns.height - 1);
  if (columns.share(3) > few || columns.share(4) > few ||
      (columns.share(1) > few && !is_near(columns.mean(1), 45, 10)) ||
      (columns.share(2) > few && !is_near(columns.mean(2), 52, 12)))
    return false;
  glyph_row_crossings(upright);
  // The more rows have four runs, the closer to the middle their mean place must be: with a share
  // of 20, a mean of 56 passes and 58 doesn't.
  const int crowded = upright.share(4);
  const int off = std::abs(upright.mean(4) - 50);
  if (crowded > 60 || (crowded > 30 && off > 5) || (crowded > 15 && off > 7) || (crowded > 5 && off > 20)) return false;
  const int some = 2 * pct(4, upright.height - 1);
  return (upright.share(1) <= some || is_near(upright.mean(1), 48, 15)) &&
         (upright.share(2) <= some || is_near(upright.mean(2), 50, 26)) &&
         (upright.share(3) <= some || is_near(upright.mean(3), 40, 20));
}

/// The white lies below the left ring and above the right one.
bool has_opposite_rings(SISITS_GLYPH& columns, int height) {
  // Rows of `columns` are columns of the upright glyph, so its right profile sees that glyph from
  // below and its left one from above.
  side_profiles_build(columns);
  const int width = columns.height;
  const auto areas = [&](const POLYLINE& line, int first_end) {
    return std::pair(area(line, 0, last_up_to(line, frac(first_end, 70))),
                     area(line, first_from(line, frac(width, 58)), line.pieces));
  };
  const auto [below_left, below_right] = areas(columns.right_profile.poly, width);
  const auto [above_left, above_right] = areas(columns.left_profile.poly, height);
  // With 160 below the right ring, the left side needs more than 160 + 80 + 20 + 10 = 270. With
  // 160 above the left ring, the right side needs at least 200.
  return below_left > below_right + (below_right >> 1) + (below_right >> 3) + (below_right >> 4) &&
         above_right >= above_left + above_left / 4;
}

bool has_rings_beside_bar(SISITS_GLYPH& upright, const POLYLINE& columns, int bar) {
  side_profiles_build(upright);
  const int h = upright.height;
  const int w = upright.width;
  const int level = frac(columns.y[bar], 86);
  const int start = columns.x[prof_last_le(columns.y, 0, bar, level)];
  const int end = columns.x[prof_first_le(columns.y, bar, columns.pieces, level)];
  const POLYLINE& left = upright.left_profile.poly;
  const PolylineStretch upper_ring = within(left, start - 1);
  const int left_first = left.x[upper_ring.first];
  const int left_last = left.x[upper_ring.last];
  // The last test wants three times as much room below the left ring as above it: with h = 40 and
  // a start at row 5, an end at row 25 passes and 26 doesn't.
  if (left_first > frac(h, 19) || left_last > frac(h, 102) || h - left_last < 3 * left_first) return false;
  const POLYLINE& right = upright.right_profile.poly;
  const PolylineStretch lower_ring = within(right, w - end - 2);
  const int right_first = right.x[lower_ring.first];
  const int below = h - right.x[lower_ring.last];
  if (right_first < (h + 2) >> 2 || h - below < frac(h, 96) || right_first < below + below / 4) return false;
  const auto deepest = [w](const POLYLINE& depths) { return pct(prof_max(depths.y, 0, depths.pieces), w); };
  return pct(end - start, w) <= 30 && deepest(upright.right_profile.poly_a) <= 7 &&
         deepest(upright.left_profile.poly_a) < 8;
}

}  // namespace

int sisits_rule63(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || Gt.share(0) != 0 || G.share(4) > 25 || Gt.share(4) > 58) return kRejected;
  const Balance balance = judge_balance(view);
  const Notches notches{deepest_notch(L, PercentOf::last_place), deepest_notch(R, PercentOf::last_place),
                        deepest_notch(T, PercentOf::last_place), deepest_notch(B, PercentOf::last_place)};
  const POLYLINE& ink = G.ink_poly();
  const int widest = prof_argmax_back(ink.y, 0, ink.pieces);
  if (balance == Balance::off || (pct(ink.y[widest], W - 1) > 93 && pct(ink.x[widest], H) > 66)) return kRejected;
  if (!has_side_notches(view, notches) || !has_slopes_of_percent(view, notches) ||
      !has_end_notches(view, notches, balance))
    return kRejected;

  const int slope = angle_of_bar(view, notches);
  if (slope == 0) return kRejected;
  SISITS_GLYPH& upright = shape.scratch_glyph;
  SISITS_GLYPH& columns = shape.scratch_glyph2;
  // Using the transposed glyph for a flat bar keeps the shear at 45 degrees or less: slopes of 30
  // and 60 both need 30. Transposing leaves the upper left and lower right corners in place, so
  // the rings stay where the later tests expect them.
  if (slope < 45) {
    glyph_shear_64(upright, Gt, slope);
  } else {
    glyph_shear_64(upright, G, 90 - slope);
  }
  glyph_transpose(columns, upright);
  // Ink per row of the transposed copy is ink per column of the upright one, where the bar shows
  // as the peak.
  glyph_row_ink_build(columns);
  const POLYLINE& column_ink = columns.ink_poly();
  const int bar = highest(column_ink);
  if (pct(column_ink.y[bar], upright.height - 1) < 61 || !is_near(pct(column_ink.x[bar], upright.width - 1), 50, 5))
    return kRejected;
  return has_runs_of_upright_percent(upright, columns) && has_opposite_rings(columns, upright.height) &&
                 has_rings_beside_bar(upright, column_ink, bar)
             ? '%'
             : kRejected;
}

}  // namespace tevk
