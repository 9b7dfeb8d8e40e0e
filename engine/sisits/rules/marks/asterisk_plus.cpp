/*
 * Recognises the asterisk and the plus sign. For the asterisk, cheap tests of runs, proportions
 * and balance come first; then the Asterisk class measures the ink shape and the deepest notch of
 * each side once and picks a pattern of rays, whose own test gives the final answer. The plus is
 * judged by its two bars, by the white around their ends and by the near absence of bays. Both use
 * the transposed glyph to apply the same measurements to columns as to rows, and answer a
 * character or kRejected.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rules/glyph_sides.h"

namespace tevk {
namespace {

// *

bool has_runs_of_asterisk(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The sides may differ by at most a quarter of the longer one: 24 by 20 passes with a difference
  // of 4 against 6, 24 by 17 fails with 7.
  if (G.share(0) > 30 || (G.share(0) > 15 && !is_near(G.mean(0), 50, 15)) || G.share(4) != 0 || Gt.share(4) != 0 ||
      G.share(3) > 60 || Gt.share(3) > 40 || std::abs(H - W) > std::max(W, H) >> 2)
    return false;
  const int box = W * H;
  // Halves of the transposed glyph are the left and right halves of the sign. Their sum serves as
  // the total ink for the density.
  const int left = ink_of_half(Gt, false);
  const int right = ink_of_half(Gt, true);
  const int density = pct(left + right, box);
  return std::abs(right - left) < div_round_or_self(box, 10) && density >= 25 && density <= 75 &&
         std::abs(ink_of_half(G, true) - ink_of_half(G, false)) < div_round_or_self(box, 10) && !convex(L.poly) &&
         !convex(R.poly) && !convex(T.poly) && !convex(B.poly);
}

/// The ink of the rows, or columns: its widest place in percent, and how many inner peaks stand out.
struct InkShape {
  int place = 0;
  int width = 0;
  int peaks = 0;
};
// For the transposed glyph, height and width swap roles, so place is then a column and width the
// ink of that column as a share of the height.
InkShape ink_shape_of(const SISITS_GLYPH& glyph) {
  const POLYLINE& ink = glyph.ink_poly();
  const int widest = highest(ink);
  InkShape found{pct(ink.x[widest], glyph.height), pct(ink.y[widest], glyph.width), 0};
  const int step = glyph.width >> 3;
  const PolylinePeaks all = peaks(ink);
  for (int i = 0; i < all.count; ++i) {
    const int k = all.at[i];
    const bool is_inner = k != 0 && k != ink.pieces;
    // A peak counts if the ink changes by more than an eighth of the width right after it or right
    // after the peak before it. Peaks at either end of the profile don't count.
    found.peaks += is_inner && (std::abs(ink.dy[k]) > step || (i > 0 && std::abs(ink.dy[all.at[i - 1]]) > step));
  }
  return found;
}

/// Where a side is nearest to the edge.
struct Tip {
  int first;
  int last;
};
// The two searches find the first and last of equally near positions, so a blunt tip is a stretch
// and a sharp one has first equal to last. The margin leaves out that many positions at both ends.
Tip tip_of(const SIDE_PROFILE& side, int margin) {
  const int last = side.count - 1 - margin;
  return {prof_argmin(side.values, margin, last), prof_argmin_back(side.values, margin, last)};
}

class Asterisk {
 public:
  // Keeps a reference to the view, which must outlive the object. The other members are computed
  // once here and don't change.
  explicit Asterisk(const GlyphView& view)
      : view_(view),
        rows_(ink_shape_of(view.G)),
        columns_(ink_shape_of(view.Gt)),
        left_(deepest_notch(view.L, PercentOf::size)),
        right_(deepest_notch(view.R, PercentOf::size)),
        top_(deepest_notch(view.T, PercentOf::size)),
        bottom_(deepest_notch(view.B, PercentOf::size)) {}

  // The order matters: the first pattern that fits is final, and its answer stands even if a later
  // pattern would have accepted the glyph. The test for small glyphs is reached only when no ray
  // pattern was found.
  bool judge() const {
    // A nearly full line of ink close to either end is a base or a stem at the edge, not a ray
    // through the middle.
    const auto is_at_end = [](const InkShape& ink) { return ink.width >= 86 && (ink.place < 20 || ink.place > 75); };
    if (columns_.peaks > 4 || rows_.peaks > 4 || rows_.peaks + columns_.peaks > 7 || is_at_end(rows_) ||
        is_at_end(columns_))
      return false;
    // Four single deep notches, with those of the left and top slightly before the middle, are
    // enough without looking for rays.
    if (left_.count == 1 && right_.count == 1 && top_.count == 1 && bottom_.count == 1 && left_.depth >= 95 &&
        top_.depth >= 95 && is_near(left_.place, 40, 5) && is_near(top_.place, 40, 5))
      return true;
    if (bottom_.count != 0 && stands_on_two_rays()) return has_two_rays_below();
    if (has_vertical_ray()) return fits_vertical_ray();
    if (has_level_ray()) return fits_level_ray();
    return view_.H <= 22 && view_.W <= 22 && is_small_asterisk();
  }

 private:
  bool stands_on_two_rays() const;
  bool has_two_rays_below() const;
  bool has_vertical_ray() const;
  bool fits_vertical_ray() const;
  bool has_level_ray() const;
  bool fits_level_ray() const;
  bool is_small_asterisk() const;

  bool has_central_top() const {
    const POLYLINE& line = view_.T.poly;
    return line.x[lowest(line)] >= frac(view_.W, 42) &&
           line.x[prof_argmin_back(line.y, 0, line.pieces)] <= frac(view_.W, 96);
  }
  bool has_central_columns() const {
    const int W = view_.W;
    const Tip top = tip_of(view_.T, 0);
    const Tip bottom = tip_of(view_.B, 0);
    // The tip must be narrow as well as central: for W = 30 its first and last column may differ
    // by at most 7.
    const int quarter = (W + 2) >> 2;
    return top.first >= frac(W, 42) && top.last <= frac(W, 90) && top.last - top.first < quarter &&
           bottom.first >= frac(W, 42) && bottom.last <= frac(W, 84) && bottom.last - bottom.first < quarter;
  }
  bool has_central_rows() const {
    const int H = view_.H;
    const auto is_central = [H](const Tip& tip) {
      return tip.first >= frac(H, 42) && tip.last <= frac(H, 84) && tip.last - tip.first <= frac(H, 26);
    };
    // A margin of 1 ignores the outermost rows, so a top or bottom row that reaches the side isn't
    // taken for the tip.
    return is_central(tip_of(view_.L, 1)) && is_central(tip_of(view_.R, 1));
  }
  /// How far the tips of both sides differ in height.
  int tip_difference() const {
    const Tip left = tip_of(view_.L, 1);
    const Tip right = tip_of(view_.R, 1);
    return std::abs(((left.first + left.last) >> 1) - ((right.first + right.last) >> 1));
  }

  const GlyphView& view_;
  const InkShape rows_;
  const InkShape columns_;
  const SideNotch left_;
  const SideNotch right_;
  const SideNotch top_;
  const SideNotch bottom_;
};

bool Asterisk::stands_on_two_rays() const {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  // Subtracting the depth leaves the part of the distance that isn't notch. Under 3 pixels, the
  // notch opens almost at the edge of the box: distance 9 and depth 7 leave 2.
  const auto is_open = [](const SIDE_PROFILE& side, const SideNotch& notch) {
    return side.poly.y[notch.vertex] - side.poly_a.y[notch.vertex] < 3;
  };
  return bottom_.depth > 5 && is_near(bottom_.place, 45, 16) && is_open(B, bottom_) &&
         (top_.count == 0 || !is_open(T, top_)) && rows_.width >= 61 && is_near(rows_.place, 40, 10) &&
         has_central_top();
}

bool Asterisk::has_two_rays_below() const {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  const int lower = L.poly.x[left_.vertex];
  if (pct(R.poly.x[lowest(R.poly)], H - 1) > 60 || runs_of_rows(G, lower, H - lower).bin_share[3] > 17) return false;
  // Compares the white to the right of the top's tip with the white to its left. For W = 20 and a
  // tip over columns 8 to 11, 20 - 11 - 8 gives an offset of 1.
  const int offset = std::abs(W - prof_last_le(T.values, 0, W - 1, 2) - prof_first_le(T.values, 0, W - 1, 2));
  if (pct(offset, W - 1) > 40) return false;
  // A deep notch below resembles other pointed shapes, so it also needs notches on both sides and
  // a top that is nearly central.
  if (bottom_.depth >= 48 && (left_.depth < 10 || right_.depth < 10 || offset > frac(W, 13))) return false;
  if (G.share(0) == 0 &&
      (bottom_.depth >= 70 || top_.depth >= 60 || G.share(2) > 65 || R.poly.y[right_.vertex] > frac(W, 83)))
    return false;
  if (std::abs(left_.depth - right_.depth) > 25) return false;
  if (left_.count != 0 || right_.count != 0) return true;
  // Without notches on the sides only a small glyph is accepted, with its widest row nearly full
  // and above the middle.
  return H <= 20 && W <= 20 && rows_.width >= 95 && is_near(rows_.place, 37, 7) && left_.depth >= 5 &&
         right_.depth >= 5 && is_near(left_.place, 57, 7) && is_near(right_.place, 57, 7);
}

bool Asterisk::has_vertical_ray() const {
  // One notch on each side leaves room for a ray up and down. It must show in a second notch at
  // the top or bottom, or in a column that is almost full.
  return left_.count == 1 && right_.count == 1 && left_.depth >= 9 && right_.depth >= 9 && columns_.width >= 66 &&
         is_near(columns_.place, 48, 12) && (top_.count == 2 || bottom_.count == 2 || columns_.width >= 96) &&
         std::abs(columns_.place - bottom_.place) >= 5;
}
bool Asterisk::fits_vertical_ray() const {
  const SISITS_GLYPH& G = view_.G;
  // Deep notches on the sides with next to none at the top or bottom belong to a cross, and are
  // rejected before the position of the ray is tested.
  const bool is_cross = (left_.depth >= 50 || right_.depth >= 50) && (top_.depth < 9 || bottom_.depth < 9);
  return !is_cross && (G.share(2) <= 15 || is_near(G.mean(2), 50, 15)) && has_central_columns();
}

bool Asterisk::has_level_ray() const {
  return top_.count == 1 && bottom_.count == 1 && top_.depth >= 11 && bottom_.depth >= 11 && rows_.width >= 61 &&
         is_near(rows_.place, 47, 12) && (left_.count == 2 || right_.count == 2 || rows_.width >= 81);
}
bool Asterisk::fits_level_ray() const {
  const bool is_cross = (top_.depth >= 50 || bottom_.depth >= 50) && (right_.depth < 10 || left_.depth < 10);
  // The fixed limit of 3 pixels serves small glyphs, where 6/128 of the height is less: for H = 30
  // that is only 1.
  const int difference = tip_difference();
  return !is_cross && has_central_rows() && (difference < 3 || difference <= frac(view_.H, 6));
}

/// Its notches have filled.
bool Asterisk::is_small_asterisk() const {
  const SIDE_PROFILE& B = view_.B;
  if (bottom_.count == 1 && bottom_.depth >= 20 && is_near(bottom_.place, 45, 10) &&
      B.poly.y[bottom_.vertex] - B.poly_a.y[bottom_.vertex] < 4 && right_.place > left_.place && top_.count == 0 &&
      rows_.width >= 81 && is_near(rows_.place, 40, 10) && has_central_top())
    return true;
  const auto are_shallow = [](const SideNotch& a, const SideNotch& b) {
    // Two notches count as deep only if one reaches 10 and the other at least 6. So 7 and 12 are
    // deep, 7 and 8 are shallow, and so are 5 and 20.
    return (a.depth < 6 || b.depth < 10) && (a.depth < 10 || b.depth < 6);
  };
  if (!are_shallow(left_, right_) && columns_.width > 95 && is_near(columns_.place, 50, 9) &&
      (top_.count == 2 || bottom_.count == 2) && has_central_columns() &&
      (rows_.peaks == 0 || is_near(rows_.place, 50, 29)))
    return true;
  return !are_shallow(top_, bottom_) && is_near(top_.place, 45, 9) && is_near(bottom_.place, 45, 9) &&
         rows_.width >= 96 && is_near(rows_.place, 47, 9) &&
         (left_.count == 2 || right_.count == 2 || (columns_.peaks == 2 && columns_.width >= 96)) &&
         has_central_rows() && tip_difference() <= frac(view_.H, 6);
}

// +

/// The widest rows, or columns: a bar within limits, in 128ths of the length.
struct BarLimits {
  int first;
  int last;
  int half_last;  // where half of its width ends
  // In pixels, unlike the three limits above.
  int least_width;
};
bool has_bar(const SISITS_GLYPH& glyph, const BarLimits& limits) {
  const POLYLINE& ink = glyph.ink_poly();
  const int widest = highest(ink);
  const int last = prof_argmax_back(ink.y, 0, ink.pieces);
  // The rows with at least half of the greatest ink must lie within the limits too, so a bar can't
  // thicken gradually towards an end of the glyph.
  const int half = ink.y[widest] >> 1;
  const int first_row = frac(glyph.height, limits.first);
  return ink.y[widest] >= limits.least_width && ink.x[widest] >= first_row &&
         ink.x[last] <= frac(glyph.height, limits.last) &&
         ink.x[prof_first_ge(ink.y, 0, ink.pieces, half)] >= first_row &&
         ink.x[prof_last_ge(ink.y, 0, ink.pieces, half)] <= frac(glyph.height, limits.half_last);
}

/// The white beside the end of a bar.
int area_beside(const POLYLINE& line, const PolylineStretch& end) {
  // Adds the areas before and after the stretch, so a bar that touches the side leaves both
  // corners next to it in the sum.
  return area(line, end.last, line.pieces) + area(line, 0, end.first);
}

bool has_bar_ends(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int box = W * H;
  const int quarter = (box + 2) >> 2;
  for (const SIDE_PROFILE* side : {&L, &R}) {
    const PolylineStretch end = within(side->poly, 2);
    // The left side needs 29/128 of the box as white, slightly less than the quarter asked of the
    // other three sides.
    if (side->poly.x[end.first] < frac(H, 45) || side->poly.x[end.last] > frac(H, 77) ||
        area_beside(side->poly, end) < (side == &L ? frac(box, 29) : quarter))
      return false;
  }
  const PolylineStretch top = within(T.poly, 2);
  const PolylineStretch bottom = within(B.poly, 2);
  const int top_first = T.poly.x[top.first];
  const int top_last = T.poly.x[top.last];
  const int bottom_first = B.poly.x[bottom.first];
  const int bottom_last = B.poly.x[bottom.last];
  // The sum of two opposite columns is about W when the stroke is central. Pairing the top's first
  // with the bottom's last allows some slant: for W = 64, a top over 28 to 34 and a bottom over 30
  // to 36 give 64 both times, within 51 to 67.
  const auto is_central = [W](int sum) { return sum >= frac(W, 102) && sum <= frac(W, 134); };
  return top_first >= frac(W, 49) && top_last <= frac(W, 90) && top.length <= frac(W, 26) &&
         bottom_first >= (W + 2) >> 2 && bottom_last <= frac(W, 77) && bottom.length <= frac(W, 26) &&
         is_central(top_first + bottom_last) && is_central(top_last + bottom_first) &&
         area_beside(T.poly, top) >= quarter && area_beside(B.poly, bottom) >= quarter;
}

int count_bays(const SIDE_PROFILE& side, int least_depth) {
  const PolylinePeaks all = bays(side);
  int count = 0;
  for (int i = 0; i < all.count; ++i) count += side.poly_a.y[all.at[i]] > least_depth;
  return count;
}

}  // namespace

int sisits_rule64(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  return has_runs_of_asterisk(view) && Asterisk(view).judge() ? '*' : kRejected;
}

int sisits_rule67(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The sum is 0 only if each share is 0, so rows and columns hold one or two runs, and the limits
  // on share(1) keep those of two rare.
  if (G.share(0) + G.share(3) + G.share(4) + Gt.share(0) + Gt.share(3) + Gt.share(4) != 0 || G.share(1) < 91 ||
      Gt.share(1) < 76)
    return kRejected;
  // The level bar must fill 115/128 of the width, while the upright one needs only half the
  // height.
  if (!has_bar(G, {45, 77, 77, frac(W, 115)}) || !has_bar(Gt, {45, 83, 83, (H + 1) / 2}) || !has_bar_ends(view))
    return kRejected;
  const auto slight = [](int length) { return length < 16 ? 1 : (length + 16) >> 5; };
  const int left = count_bays(L, slight(W) + 1);
  // Top and bottom may have no bay beyond the slight depth. Each side may have one, allowed a
  // pixel more, but only if the other side has one too.
  return count_bays(T, slight(H)) == 0 && count_bays(B, slight(H)) == 0 && left <= 1 &&
                 left == count_bays(R, slight(W) + 1)
             ? '+'
             : kRejected;
}

}  // namespace tevk
