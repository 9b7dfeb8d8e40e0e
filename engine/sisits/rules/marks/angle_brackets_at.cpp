/*
 * Recognises the less-than, greater-than and at signs from side outlines, ink profiles and run
 * counts. The bracket rule first finds the one side with a bay, then checks that bay, the tip
 * opposite, the sloping top and bottom and the balance of ink. The at rule counts ink peaks along
 * rows and columns, then uses columns of four runs to choose between two sets of limits, for a
 * sign open on the left or on the right. Both rules answer a character or kRejected.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// < >

/// The side with the tip: two straight pieces.
bool is_pointed(const SIDE_PROFILE& side, int height, int width) {
  const POLYLINE& line = side.poly;
  // In a symmetric tip the two slopes cancel, so their mean is near 0 while the mean of their
  // absolute values stays high. Both are needed, as a flat side also has a mean near 0.
  if (!convex(side.poly_c) || line.vertices > 5 || std::abs(mean_slope(line)) > 12 || mean_abs_slope(line) < 30)
    return false;
  const PolylineStretch tip = within(line, width < 10 ? 1 : 2);
  // Pixel steps bend the outline of a small glyph more, so it may stray further from a straight
  // line.
  const int most = height < 18 ? 16 : height < 29 ? 12 : 8;
  const auto is_straight = [&](int from, int to) {
    // The longest piece gives the direction the others are compared with. A piece is numbered by
    // its first vertex, so the last one before vertex to is to - 1.
    return mean_slope_dev(line, from, to, line.angle[prof_argmax(line.dx, from, to - 1)]) <= most;
  };
  return pct(tip.length, height) <= 30 && is_straight(0, tip.first) && is_straight(tip.last, line.pieces);
}

/// Top and bottom slope, without a bay.
bool is_sloped(const SIDE_PROFILE& side) { return mean_abs_slope(side.poly) >= 17 && depth_of_bays(side) == 0; }

/// But for the ends, and for the tip, where thick strokes have less.
bool has_even_ink(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  if (std::abs(mean_slope(ink)) > 8) return false;
  for (int k = 1; k < ink.pieces - 1; ++k)
    if (pct(std::abs(ink.dy[k]), view.W) > 45) return false;
  // For odd heights the middle row belongs to neither half: H = 21 compares rows 0 to 9 with rows
  // 11 to 20.
  const int half = view.H / 2;
  const int balance = pct(ink_of_rows(view.G, 0, half), ink_of_rows(view.G, view.H - half, view.H));
  return balance >= 70 && balance <= 160;
}

// @

/// Peaks that stand out on both sides.
int count_clear_peaks(const POLYLINE& ink, int width) {
  // Grows with the size: a width of 40 gives 1, 48 gives 2.
  const int least = width < 16 ? 1 : (width + 16) >> 5;
  const PolylinePeaks all = peaks(ink);
  int count = 0;
  for (int i = 0; i < all.count; ++i) {
    const int y = ink.y[all.at[i]];
    const PolylineStretch around = valley(ink, all.at[i]);
    // At either end of the profile the full height of the peak counts as its drop, as if no ink
    // lay beyond. With least = 1, drops of 3 and 3 pass because 6 > 5, but 2 and 2 don't.
    const int before = around.first == 0 ? y : y - ink.y[around.first];
    const int behind = around.last == ink.pieces ? y : y - ink.y[around.last];
    count += before > least && behind > least && before + behind > 5 * least;
  }
  return count;
}

/// Bays deeper than two pixels.
struct DeepBays {
  int count = 0;
  int first = 0;
};
DeepBays deep_bays_of(const SIDE_PROFILE& side) {
  const PolylinePeaks all = bays(side);
  DeepBays found;
  // Running backwards leaves the earliest deep bay in first. It stays 0 when there is none, so
  // count has to be checked before first is used.
  for (int i = all.count - 1; i >= 0; --i) {
    if (side.poly_a.y[all.at[i]] <= 2) continue;
    ++found.count;
    found.first = all.at[i];
  }
  return found;
}

/// Without columns of four runs, the sign is open on the left.
bool is_at_open_on_left(const GlyphView& view, const DeepBays& left, const DeepBays& right, int at_ends) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return G.share(4) == 0 && G.share(2) >= 20 && G.share(3) >= 20 && Gt.share(3) >= 15 && Gt.share(2) >= 40 &&
         is_near(G.mean(2), 35, 10) && is_near(G.mean(3), 70, 5) && is_near(Gt.mean(3), 30, 10) &&
         is_near(Gt.mean(2), 45, 10) && at_ends == 0 && right.count == 0 && left.count == 1 &&
         is_near(pct(L.poly_a.x[left.first], H - 1), 35, 15) && pct(L.poly.y[left.first], W - 1) >= 50 &&
         pct(L.poly_a.y[left.first], W - 1) >= 45 && convex(B.poly) && convex(R.poly) && convex(T.poly);
}

bool is_at_open_on_right(const GlyphView& view, const DeepBays& right, const DeepBays& bottom) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The caller lets through at most one deep bay at the bottom. Its depth may be no more than half
  // its distance from the edge, so a distance of 24 percent allows a depth of 12.
  if (bottom.count == 1) {
    const int ground = pct(B.poly.y[bottom.first], H - 1);
    if (!is_near(pct(B.poly_a.x[bottom.first], W - 1), 75, 15) || ground < 20 ||
        pct(B.poly_a.y[bottom.first], H - 1) > ground >> 1)
      return false;
  }
  return right.count == 1 && is_near(pct(R.poly_a.x[right.first], H - 1), 75, 15) &&
         pct(R.poly_a.y[right.first], W - 1) >= 8 && convex(T.poly) && convex(L.poly);
}

}  // namespace

int sisits_rule65(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Shares can't cancel out, so the sum is 0 only if each is 0. Columns of two runs are left out
  // of it because the two arms make them.
  if (G.share(0) + G.share(2) + G.share(3) + G.share(4) + Gt.share(0) + Gt.share(3) + Gt.share(4) != 0)
    return kRejected;
  const PolylinePeaks left = bays(L);
  const PolylinePeaks right = bays(R);
  const bool opens_left = left.count == 1;
  if (left.count > 1 || (!opens_left && right.count != 1)) return kRejected;
  const SIDE_PROFILE& open = opens_left ? L : R;
  const int notch = opens_left ? left.at[0] : right.at[0];
  if (!sisits_rule65_aux2(shape, open, notch) || !is_pointed(opens_left ? R : L, H, W) || !is_sloped(B) ||
      !is_sloped(T) || !has_even_ink(view))
    return kRejected;
  return opens_left ? '>' : '<';
}

bool sisits_rule65_aux2(const ShapeContext& shape, const SIDE_PROFILE& side, int bay) {
  const POLYLINE& line = side.poly;
  const int height = shape.height;
  const int deepest = prof_argmax_back(side.poly_a.y, 0, side.poly_a.pieces);
  int middle = (line.x[deepest] + line.x[bay]) >> 1;
  // A flat ground may have one vertex or two. With two, the mean of both rows is its middle; with
  // one, the equal rows are followed: a ground over rows 18 to 21 ends at 22, and (18 + 22) / 2 is
  // 20.
  if (deepest == bay) {
    int row = side.poly_a.x[bay];
    while (row < height && side.values[row] == line.y[bay]) ++row;
    middle = (middle + row) / 2;
  }
  const int place = pct(middle, height);
  const PolylineStretch around = valley(side.poly_a, bay);
  if (place < 35 || place > 60 || pct(around.length, height) < 45) return false;
  // The first and last piece of the bay are the arms and may be long. Any piece between them must
  // stay short, and with fewer than three pieces there is none to measure.
  return around.first >= around.last - 2 || pct(prof_max(line.dx, around.first + 1, around.last - 2), height) < 36;
}

int sisits_rule66(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const int rows = count_clear_peaks(view.G.ink_poly(), view.W);
  const int columns = count_clear_peaks(view.Gt.ink_poly(), view.H);
  if (rows < 3 || rows > 5 || columns < 3 || columns > 4 || (rows == 3 && columns != 3)) return kRejected;
  const DeepBays left = deep_bays_of(view.L);
  const DeepBays right = deep_bays_of(view.R);
  const DeepBays top = deep_bays_of(view.T);
  const DeepBays bottom = deep_bays_of(view.B);
  // Columns of four runs select the limits. None at all leads to the sign open on the left, at
  // least 10 percent to the one open on the right, and shares between are rejected.
  if (view.Gt.share(4) == 0) return is_at_open_on_left(view, left, right, top.count + bottom.count) ? '@' : kRejected;
  if (view.Gt.share(4) < 10 || rows < 4 || top.count != 0 || left.count != 0 || bottom.count > 1) return kRejected;
  return is_at_open_on_right(view, right, bottom) ? '@' : kRejected;
}

}  // namespace tevk
