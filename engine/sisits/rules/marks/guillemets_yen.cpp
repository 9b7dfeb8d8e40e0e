/*
 * Recognises the two guillemets, the inverted question mark, the currency sign and the yen sign.
 * The guillemets are told apart by which side holds a notch while the other forms a point. For the
 * inverted question mark the glyph and its transposed form are turned into the shape's two scratch
 * glyphs, which are overwritten, and given to the test for '?'. The currency sign has to pass a
 * chain of outline tests. The yen test goes from top to bottom: the fork limits which bars count,
 * and the widest bar is checked against the line from fork to foot.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kLeftGuillemet = 0x98;
constexpr int kRightGuillemet = 0x99;
constexpr int kInvertedQuestionMark = 0x9a;
constexpr int kCurrency = 0xf2;
constexpr int kYen = 0xf8;

// Guillemets

/// The notch between the two angles; no vertex for none.
std::optional<int> find_middle_bay(const SIDE_PROFILE& side, int width) {
  const PolylinePeaks all = bays(side);
  // The vertex number is found in poly_a but callers also use it in poly, so the two must keep
  // their vertices in step. Column 10 of 20 passes, column 4 at 20 percent doesn't.
  if (all.count != 1 || !is_within(pct(side.poly_a.x[all.at[0]], width), 30, 70)) return {};
  return all.at[0];
}

// The slopes of the two halves cancel in the plain mean but not in the absolute one: equal halves
// of +30 and -30 give 0 and 30, which is a point, while a flat side fails the 20.
bool is_pointed(const POLYLINE& line) {
  return convex(line) && std::abs(mean_slope(line)) <= 9 && mean_abs_slope(line) >= 20;
}

// Inverted question mark

void turn_upside_down(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  // The two arguments must be different glyphs, since the loop writes rows at the far end that it
  // has yet to read.
  to = from;
  for (int row = 0; row < from.height; ++row) {
    uint64_t pixels = from.row_pixels(row);
    uint64_t turned = 0;
    // Column 0 is the highest bit. Bits leave pixels at the top and enter turned at the top,
    // pushing earlier ones right, so a row 110 of width 3 grows as 1, 11, 011.
    for (int col = 0; col < from.width; ++col, pixels <<= 1) turned = turned >> 1 | (pixels >> 63 << 63);
    to.set_row_pixels(from.height - 1 - row, turned);
  }
  // The copy brought along the features of the unturned glyph, so they are built anew once the
  // pixels are final.
  glyph_features_build(to);
}

// Currency

bool has_runs_of_currency(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  return is_within(pct(W, H), 80, 130) && is_within(G.share(1), 15, 85) && G.share(1) + G.share(2) >= 85 &&
         G.share(3) <= 15 && (G.share(3) < 10 || G.share(2) >= 30) && is_within(Gt.share(1), 15, 90) &&
         Gt.share(1) + Gt.share(2) >= 80 && Gt.share(3) <= 20 && (Gt.share(3) < 10 || Gt.share(2) >= 40) &&
         is_near(Gt.share(1), G.share(1), 40) && is_near(Gt.share(2), G.share(2), 40);
}

/// All four arms reach into their corner.
bool has_arms(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto gap = [&](const SIDE_PROFILE& side, int from, int to) { return pct(prof_min(side.values, from, to), W); };
  const int upper = frac(H, 26);
  const int lower = frac(H, 102);
  const int upper_left = gap(L, 0, upper);
  const int upper_right = gap(R, 0, upper);
  const int lower_left = gap(L, lower, H - 1);
  const int lower_right = gap(R, lower, H - 1);
  const int imbalance = std::abs(upper_left - lower_right);
  // Measures how differently rows and columns are built. Gt shares of 40 and 50 against 45 and 48
  // in G differ by 5 and 2, which gives 3. Below 6 the corners may be more open, but upper left
  // and lower right must match more closely.
  const int difference = std::abs(std::abs(Gt.share(1) - G.share(1)) - std::abs(Gt.share(2) - G.share(2)));
  if (difference < 6)
    return upper_left <= 20 && lower_right <= 25 && imbalance <= 7 && upper_right <= 10 && lower_left <= 10;
  return upper_left <= 20 && lower_right <= 20 && upper_right <= 5 && lower_left <= 5 && imbalance < 11;
}

bool has_even_sides(const GlyphView& view) {
  const auto farthest = [&](const POLYLINE& line) { return pct(prof_max(line.y, 1, line.pieces - 1), view.W); };
  const int left = farthest(view.L.poly);
  const int right = farthest(view.R.poly);
  const int difference = std::abs(left - right);
  if (left > 35 || right > 35 || difference > 20) return false;
  return difference <= 10 || ((left < 11 || right < 11) && left <= 20 && right <= 20);
}

bool has_shallow_bays(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int left = pct(depth_of_bays(L), W);
  const int right = pct(depth_of_bays(R), W);
  const int top = pct(depth_of_bays(T), H);
  const int bottom = pct(depth_of_bays(B), H);
  const int across = std::abs(left - right);
  const int along = std::abs(top - bottom);
  const int uneven = std::max({across, along, std::abs(across - along)});
  return std::max({left, right, top, bottom}) <= 25 && uneven <= 20 &&
         (uneven <= 10 || (left <= 20 && right <= 20 && top <= 20 && bottom < 21));
}

/// The arms on the left and on the right begin and end near the corners.
bool has_contacts_at_sides(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch right = within(R.poly, frac(W, 13));
  const int right_end = right.first < 0 ? 0 : pct(R.poly.x[right.last], H);
  if (right.first >= 0 && pct(R.poly.x[right.first], H) > 15) return false;
  const int left_last = prof_last_le(L.poly.y, 0, L.poly.pieces, frac(W, 13));
  if (left_last < 0 || pct(L.poly.x[left_last], H) < 75) return false;
  const int left_end = pct(std::max(0, prof_last_le(L.values, 0, H - 1, 1)), H);
  if (right_end >= 36 && depth_of_bays(T) == 0 && left_end < 85) return false;
  return right_end >= 70 || mean_slope(R.poly, last_up_to(R.poly, H / 2), R.poly.pieces) <= 25;
}

/// Where top or bottom touch the edge, in percent.
struct Contacts {
  int first;
  int last;
};
// A side that doesn't come within 1 of the edge yields 0 for both, the same as a touch in column
// 0.
Contacts contacts_of(const SIDE_PROFILE& side, int width) {
  return {pct(std::max(0, prof_first_le(side.values, 0, width - 1, 1)), width),
          pct(std::max(0, prof_last_le(side.values, 0, width - 1, 1)), width)};
}

bool has_contacts_at_ends(const GlyphView& view, const Contacts& top, const Contacts& bottom) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto is_flat_before = [&, H = H, W = W](const SIDE_PROFILE& side, int end) {
    return pct(prof_max(side.values, std::max(end - frac(W, 19), 0), end), H) < 10;
  };
  if (bottom.last < 75 && is_flat_before(B, std::max(0, prof_last_le(B.values, 0, W - 1, 1))) &&
      is_flat_before(T, std::max(0, prof_last_le(T.values, 0, W - 1, 1))))
    return false;
  // The four clauses rule out spans that lie too far to one side. A top of 3 to 80 with a bottom
  // of 2 to 84 fails the first.
  return !(bottom.last < 85 && top.last < 85 && bottom.first < 5 && top.first < 5) &&
         !(bottom.last >= 95 && top.last >= 95 && bottom.first >= 11 && top.first > 10) &&
         !(top.last >= 93 && top.first > 25) && !(is_within(top.last, 71, 79) && top.first < 7);
}

/// Narrow and deep bays above and below with two strokes between them belong to an 'x' or an 'H'.
bool has_narrow_bays(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int first = frac(H, 19);
  int doubles = 0;
  for (int row = first; row < H - first; ++row) doubles += G.runs(row) == 2;
  if (pct(doubles, H - 2 * first) <= 95) return false;
  // Measures the mouth between the nearest shallow vertices on both sides of the deepest. Columns
  // 0, 4, 8, 12 and 20 with depths 0, 0, 8, 0 and 0 give 12 - 4 = 8, or 40 percent of W = 20.
  const auto width_of = [W = W](const SIDE_PROFILE& side) {
    const POLYLINE& depths = side.poly_a;
    const int deepest = highest(depths);
    const int from = prof_last_le(depths.y, 0, deepest, 1);
    return pct(depths.x[prof_first_le(depths.y, deepest, depths.pieces, 1)] - depths.x[from], W);
  };
  return width_of(B) < 55 && width_of(T) < 55 && pct(depth_of_bays(B), H) >= 16 && pct(depth_of_bays(T), H) > 15;
}

// A box also reaches into its corners, but its four sides are long and straight.
bool is_frame(const GlyphView& view, const Contacts& top, const Contacts& bottom) {
  const auto is_straight = [](const POLYLINE& line, int length) {
    const int longest = polyline_longest_piece(line);
    return pct(line.dx[longest], length) >= 56 && std::abs(line.angle[longest]) <= 4;
  };
  return bottom.last >= 81 && bottom.first < 15 && top.last >= 81 && top.first < 15 && view.G.share(2) > 55 &&
         is_straight(view.L.poly, view.H) && is_straight(view.R.poly, view.H) && is_straight(view.T.poly, view.W) &&
         is_straight(view.B.poly, view.W);
}

// Yen

int middle_of_ink(const GlyphView& view, int row) {
  // With W = 20, 4 white columns on the left and 6 on the right, this is 4 + (9 >> 1) = 8 for ink
  // in columns 4 to 13.
  const int left = view.L.values[row];
  return left + ((view.W - view.R.values[row] - left - 1) >> 1);
}

struct Fork {
  int row;  // its depth
  int column;
};
std::optional<Fork> find_fork(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (bays(T).count != 1) return {};
  const POLYLINE& depths = T.poly_a;
  const int ground = highest(depths);
  const PolylineStretch arms = valley(depths, ground);
  const Fork fork{depths.y[ground], depths.x[ground]};
  if (pct(depths.x[arms.last] - depths.x[arms.first], W) < 12 || pct(depths.x[arms.first], W) > 66 ||
      pct(depths.x[arms.last], W) < 48 || !is_within(pct(fork.row, H), 12, 46) ||
      !is_within(pct(fork.column, W), 24, 70))
    return {};
  // poly counts from the top edge and poly_a from the mouth of the bay, so last_row - fork.row is
  // the row where the fork opens. From there to its ground neither side may cut in past the fork's
  // column.
  const int last_row = T.poly.y[ground];
  const int column = T.poly.x[ground];
  const auto inmost = [&](const POLYLINE& line) {
    return prof_max(line.y, first_from(line, last_row - fork.row), last_up_to(line, last_row));
  };
  if (inmost(L.poly) >= column || inmost(R.poly) > W - column) return {};
  return fork;
}

/// The longest step inwards among the first pieces.
int step_at_top(const POLYLINE& line, int row) {
  int step = 0;
  for (int k = last_up_to(line, row) - 1; k >= 0; --k)
    if (std::abs(line.angle[k]) > 75) step = std::max(step, line.dy[k]);
  return step;
}

struct Bar {
  int row;
  int width;
  int notch;  // how sharply the left side turns below it
};

/// Below a bar the left side steps back to the stem.
int notch_below(const POLYLINE& line, int row, int height) {
  int k = 0;
  if (line.x[0] < row - 3) k = std::max(1, first_from(line, row - 3));
  // With 30 rows and a bar in row 12 the search ends at row 20. The piece that reaches it is still
  // looked at, because the break comes last.
  const int end = std::min(row + (height + 2) / 4, height);
  int notch = 0;
  for (int steepest = 0; k < line.pieces; ++k) {
    if (line.angle[k] > steepest) {
      steepest = line.angle[k];
      notch = line.turn[k];
    }
    if (line.x[k + 1] >= end) break;
  }
  return notch;
}

// The entries from count on are left unset and must not be read.
struct Bars {
  int count = 0;
  std::array<Bar, kMaxPieces + 1> at;
};
Bars find_bars(const GlyphView& view, const Fork& fork) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks left = bays(L);
  int notch_row = -1;
  if (left.count != 0) {
    const int end = L.poly_a.x[valley(L.poly_a, left.at[0]).last];
    notch_row = pct(prof_argmax_back(L.values, L.poly_a.x[left.at[0]], end - 1), H);
  }
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks all = peaks(ink);
  const auto is_below_fork = [&, H = H](int peak) {
    // Places are percentages of H. A bar slightly above the fork's depth also counts if it lies
    // below the notch of the left side.
    const int place = pct(ink.x[peak], H);
    return place < 76 && (place > pct(fork.row + 1, H) ||
                          (left.count != 0 && place > frac(pct(fork.row, H), 96) && place > notch_row));
  };
  int widest = 0;
  for (int i = 0; i < all.count; ++i)
    if (is_below_fork(all.at[i])) widest = std::max(widest, pct(ink.y[all.at[i]], W));
  Bars bars;
  for (int i = 0; i < all.count; ++i) {
    const int peak = all.at[i];
    if (!is_below_fork(peak) || pct(ink.y[peak], W) <= frac(widest, 102)) continue;
    bars.at[bars.count++] = {ink.x[peak], ink.y[peak], notch_below(L.poly, ink.x[peak], H)};
  }
  return bars;
}

/// The widest bar lies around the line from the fork to the foot.
bool is_bar_on_stem(const GlyphView& view, const Fork& fork, const Bars& bars) {
  const int foot_row = prof_argmax_back(view.G.row_ink.values, view.H - 3, view.H - 1);
  // Keeps the division below from having a zero divisor.
  if (foot_row == fork.row) return true;
  const Bar* widest = &bars.at[0];
  for (int i = 1; i < bars.count; ++i)
    if (bars.at[i].width > widest->width) widest = &bars.at[i];
  // Interpolates between fork and foot: from row 8, column 10 to row 28, column 12, a bar in row
  // 18 is expected around 10 + 2 * 10 / 20 = 11.
  const int stem =
      fork.column + (middle_of_ink(view, foot_row) - fork.column) * (widest->row - fork.row) / (foot_row - fork.row);
  return pct(std::abs(middle_of_ink(view, widest->row) - stem), view.W) <= 25;
}

// The fewer bars there are, the more they have to show: a single one must be both wide and
// notched, of two one may be wide and the other notched, and three pass as they are.
bool has_enough_bars(const GlyphView& view, const Bars& bars) {
  const auto is_wide = [&](const Bar& bar) { return pct(bar.width, view.W) >= 48; };
  // These are references, so naming second reads nothing; with a single bar that entry is unset.
  const auto [first, second] = std::tie(bars.at[0], bars.at[1]);
  const int place = pct(first.row, view.H);
  if (bars.count == 1) return place >= 30 && first.notch >= 1 && is_wide(first);
  if (bars.count == 2)
    return place >= 22 && (first.notch >= 1 || second.notch >= 1) && (is_wide(first) || is_wide(second));
  return bars.count > 2;
}

}  // namespace

int sisits_rule81(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (Gt.share(3) >= 21 || (Gt.share(3) != 0 && !is_near(Gt.mean(3), 50, 10)) || G.share(3) != 0) return kRejected;
  const std::optional<int> bottom = find_middle_bay(B, W);
  const std::optional<int> top = find_middle_bay(T, W);
  const PolylinePeaks left = bays(L);
  const PolylinePeaks right = bays(R);
  if (!bottom || !top || pct(T.poly.y[*top], H) >= 78 || left.count > 1) return kRejected;
  if (left.count == 1)
    return sisits_rule65_aux2(shape, L, left.at[0]) && is_pointed(R.poly) &&
                   mean_slope(B.poly, *bottom, B.poly.pieces) >= 3
               ? kRightGuillemet
               : kRejected;
  return right.count == 1 && sisits_rule65_aux2(shape, R, right.at[0]) && is_pointed(L.poly) &&
                 mean_slope(B.poly, 0, *bottom) <= -2
             ? kLeftGuillemet
             : kRejected;
}

int sisits_rule82(ShapeContext& shape) {
  const SISITS_GLYPH& glyph = *shape.glyph;
  // Here the hook is at the foot, so rows with two runs must lie low on average.
  if (glyph.share(2) != 0 && glyph.mean(2) < 55) return kRejected;
  // Turning both keeps the second the transposed form of the first, as the test expects.
  turn_upside_down(shape.scratch_glyph, glyph);
  turn_upside_down(shape.scratch_glyph2, *shape.glyph_t);
  const QuestionMark mark = sisits_rule60_aux1(shape, shape.scratch_glyph, shape.scratch_glyph2);
  return mark.found && !mark.hooked && pct(glyph.height, glyph.width) < 301 ? kInvertedQuestionMark : kRejected;
}

int sisits_rule85(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const Contacts top = contacts_of(T, W);
  const Contacts bottom = contacts_of(B, W);
  if (!has_runs_of_currency(view) || !has_arms(view) || !has_even_sides(view) || !has_shallow_bays(view) ||
      !has_contacts_at_sides(view) || !has_contacts_at_ends(view, top, bottom) || has_narrow_bays(view) ||
      is_frame(view, top, bottom))
    return kRejected;
  const int upper = pct(std::max(G.ink(0), G.ink(1)), W);
  const int lower = pct(std::max(G.ink(H - 2), G.ink(H - 1)), W);
  // Heavy outer rows need a sum of 161, so 80 and 80 aren't enough. They lead to rejection only if
  // double runs in rows exceed those in columns by more than 20.
  const bool has_bars = upper >= 71 && lower >= 71 && upper + lower >= 161 && G.share(2) >= 41;
  return !has_bars || G.share(2) - Gt.share(2) <= 20 ? kCurrency : kRejected;
}

int sisits_rule86(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || G.share(1) < 45 || !is_within(G.mean(1), 45, 80) || G.share(2) > 55 || G.mean(2) > 33 ||
      G.share(3) != 0 || G.share(4) != 0 || Gt.share(0) != 0)
    return kRejected;
  const std::optional<Fork> fork = find_fork(view);
  const int wide = frac(W, 38);
  if (!fork || pct(prof_first_le(R.values, 0, H - 1, 2), H) > 7 ||
      (step_at_top(R.poly, H / 4) > wide && step_at_top(L.poly, H / 4) < wide) ||
      (L.poly.dx[0] > frac(H, 15) && L.poly.angle[0] < -30))
    return kRejected;
  const Bars bars = find_bars(view, *fork);
  // is_bar_on_stem reads the first bar, so the count has to be tested before it.
  return bars.count != 0 && is_bar_on_stem(view, *fork, bars) && has_enough_bars(view, bars) ? kYen : kRejected;
}

}  // namespace tevk
