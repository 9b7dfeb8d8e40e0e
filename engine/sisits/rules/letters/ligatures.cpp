/*
 * Recognises the joined letters that begin with an 'f': sisits_rule27 answers 'fi', sisits_rule28
 * 'ffl' or 'ffi', sisits_rule29 'ff' and sisits_rule30 'fl'. All four take the cross bar as their
 * landmark and compare what stands above it with the stems below. The first two also set
 * rule_variant and may overwrite scratch_glyph, the one to shear the letter upright and the other
 * to cut its feet off. Only sisits_rule27 reports a slant.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kFi = 134;
constexpr int kFl = 135;
constexpr int kFfl = 136;
constexpr int kFf = 137;
constexpr int kFfi = 144;

// fi

/// Vertices on the right where the hook of the 'f' turns back and where it comes to the cross bar.
struct HookOfFi {
  // An index into R.poly, not a row; callers get the row from R.poly.x.
  int bar;
  int outmost;  // how near it comes to the edge
};
std::optional<HookOfFi> find_hook(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int hook = next_flat(line, 1);
  if (hook >= line.pieces || !is_within(line.x[hook], frac(H, 14), frac(H, 42))) return {};
  // The first steep piece that brings the right edge back out, below the hook, is where the bar
  // begins.
  const int bar = prof_first_le(line.angle, hook, line.pieces - 1, -66);
  if (bar < 0 || line.x[bar] > H / 2 || !is_within(line.y[bar], frac(W, 38), frac(W, 97))) return {};
  const int outmost = prof_min(line.y, 0, hook);
  const int step = outmost - prof_min(line.y, bar, line.pieces);
  // The white under the hook must go in by about 35 to 70 percent of the width. No row beside it
  // may have two runs, since only the stem of the 'f' stands there. The hook may end up to 25
  // percent of the width short of the rest.
  if (!is_within(line.y[bar] - outmost, frac(W, 45), frac(W, 90)) ||
      runs_of_rows(G, line.x[hook], line.x[bar] - line.x[hook]).bin_share[2] != 0 || (step > 0 && pct(step, W) > 25))
    return {};
  return HookOfFi{bar, outmost};
}

bool has_top_of_fi(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(T);
  if (dents.count > 1 || mean_abs_slope(T.poly) < 15) return false;
  if (dents.count == 0) return true;
  const int dent = dents.at[0];
  const POLYLINE& depths = T.poly_a;
  const int depth = pct(depths.y[dent], H);
  // If the column under the dent meets ink soon, the dent is the gap between hook and dot and must
  // lie at 65 to 75 percent of the width. If it is white for most of the height, only a shallow
  // dent is allowed.
  if (pct(T.poly.y[dent], H) < 81 ? !is_within(depth, 15, 35) || !is_within(pct(depths.x[dent], W), 65, 75)
                                  : depth > 10)
    return false;
  const int first = prof_last_le(depths.y, 0, dent, 2);
  const int last = prof_first_le(depths.y, dent, depths.pieces, 2);
  // The dent must close to a depth of 2 on both sides, and within 30 percent of the width.
  return first >= 0 && last >= 0 && pct(depths.x[last] - depths.x[first], W - 1) <= 30;
}

/// The bar reaches the stem of the 'i', or white leads down between both letters.
bool is_joined_by_bar(const GlyphView& view, int bar, int lean) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int row = line.x[bar];
  // Starts in the first white column right of the ink: with 40 columns and a depth of 15 that is
  // column 25.
  const int end = glyph_edge_scan(G, {row, W - line.y[bar]}, EdgeScan::down).row;
  bool has_notch = bar > 1 && line.turn[bar] < -120;
  // Looks back up the edge for a corner. The lean is added to the slope of the piece before it, so
  // that a slanted letter is judged like an upright one.
  for (int i = bar - 1; i >= 1 && !has_notch; --i) has_notch = line.turn[i] < -50 && line.angle[i - 1] + lean > 30;
  // Without a notch above the bar, the edge followed down must reach the last row.
  if (!has_notch) return end >= H - 1;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks all = peaks(ink);
  for (int i = 0; i < all.count; ++i) {
    const int peak = all.at[i];
    // A wide row of ink just below the corner is the bar. The edge must then stop at once, within
    // 2 rows, or go on to the foot.
    if (ink.x[peak] >= row && ink.x[peak] < row + frac(H, 26) && ink.y[peak] > frac(W, 77) && ink.x[peak] < frac(H, 70))
      return end <= row + 2 || end >= H - 1;
  }
  return false;
}

/// Two feet with a gap between them, or a foot wider than one stem.
bool has_two_feet(const GlyphView& view, int bar, int lean) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int row = R.poly.x[bar];
  // Halfway between bar and foot the ink is measured from its left edge to its right one, as a
  // standard for the width of the foot.
  const int middle = (H + row) >> 1;
  const int foot = within(B.poly, frac(H - middle, 26)).length + 1;
  const int stem = W - R.values[middle] - L.values[middle];
  const PolylineStretch gap = profile_find_bump(B.poly_a, {0, 40, 1, W});
  // A gap that is lower than a third of the part below the bar is treated as none, and the foot is
  // judged as one piece.
  if (gap.length != 0 && std::max(B.poly.y[gap.first], B.poly.y[gap.last]) > frac(H - row, 42)) {
    const int place = (B.poly_a.x[gap.first] + B.poly_a.x[gap.last]) >> 1;
    // The middle of the gap must lie between a quarter and two thirds of the width, which is
    // columns 10 to 26 of 40.
    if (3 * place > 2 * W || 4 * place < W) return false;
    const int level = std::min(B.poly.y[gap.first], B.poly.y[gap.last]) - 1;
    const int width = B.poly.x[prof_first_le(B.poly.y, gap.last, B.poly.pieces, level)] -
                      B.poly.x[prof_last_le(B.poly.y, 0, gap.first, level)];
    // A clear gap needs just one more sign: enough width at its mouth, a foot as wide as the
    // stems, a right side that isn't convex, or one that doesn't slope outwards.
    return (width > 2 && width >= frac(W, 26)) || foot >= stem || !convex(R.poly, bar, R.poly.pieces) ||
           mean_slope(R.poly, lowest(R.poly), R.poly.pieces) + lean <= 5;
  }
  if (mean_abs_slope(B.poly) > 20 || mean_slope(B.poly) > 10 || foot <= stem) return false;
  // A last row with less than two inked cells is no real foot line, so the measure is taken one
  // row higher.
  const int level = G.ink(H - 1) < 2;
  const int start = polyline_crossing_x_fwd(B.poly, 0, level);
  const int end = polyline_crossing_x(B.poly, 0, level);
  return end - start <= 256 || pct(start, end) >= 60;
}

/// The right side of the 'i', upright.
bool has_straight_right(ShapeContext& shape, const GlyphView& view, int row, int lean) {
  const SIDE_PROFILE* side = &view.R;
  // Bays are only comparable on an upright side, so a leaning glyph is sheared into scratch_glyph
  // first. That overwrites whatever the scratch glyph held.
  if (lean < -5) {
    glyph_shear_64(shape.scratch_glyph, view.G, -lean);
    side_profile_build(shape.scratch_glyph, GlyphSide::right);
    side = &shape.scratch_glyph.right_profile;
  }
  const PolylinePeaks dents = bays(*side);
  for (int i = 0; i < dents.count; ++i)
    if (side->poly_a.x[dents.at[i]] > row && side->poly_a.y[dents.at[i]] > 2) return false;
  return side->values[row] >= view.W >> 2;
}

// ffl, ffi

bool has_top_of_three(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylinePeaks dents = bays(T);
  if (dents.count == 0) return true;
  if (dents.count == 1) return pct(T.poly.y[dents.at[0]], H - 1) < 16;
  const int second = dents.at[1];
  const POLYLINE& depths = T.poly_a;
  const int first = prof_last_le(depths.y, 0, second, 2);
  const int last = prof_first_le(depths.y, second, depths.pieces, 2);
  // Both a missing end and a third dent reject the glyph. The second dent has to close within 24
  // percent of the width.
  return dents.count == 2 && pct(T.poly.y[second], H - 1) < 41 && first >= 0 && last >= 0 &&
         pct(depths.x[last] - depths.x[first], W - 1) < 24;
}

/// Three stems of one width, as far from each other, in a row below the cross bar.
bool has_three_stems(const GlyphView& view) {
  const int row = frac(view.H, 70);
  const int last = view.W - 1;
  int col = 0;
  const auto end_of = [&](bool ink, int limit) {
    while (col < limit && view.G.has_ink_at(row, col) == ink) ++col;
    return col;
  };
  std::array<int, 6> edges;
  // Even entries are where a stem starts, odd ones where it ends. The edges 2, 6, 12, 16, 22, 26
  // give stems of 4 with gaps of 6.
  for (int i = 0; i < 6; ++i) edges[i] = end_of(i % 2 != 0, i == 5 ? view.W : last);
  const auto is_same = [&](int a, int b, int most) {
    // A difference of one cell always passes, because in a small glyph it may already be more than
    // the percentage allows.
    return std::abs(a - b) <= 1 || pct(std::abs(a - b), last) <= most;
  };
  const int stem = edges[1] - edges[0];
  if (!is_same(edges[2] - edges[1], edges[4] - edges[3], 8) || !is_same(edges[3] - edges[2], stem, 10) ||
      !is_same(edges[5] - edges[4], stem, 15))
    return false;
  // Behind the third stem there may be only white, or one last run of ink that touches the right
  // edge.
  end_of(false, view.W);
  return end_of(true, view.W) == view.W;
}

/// Cuts the feet off below the last rows that cross the three stems alone. Answers how many rows are left.
int cut_feet(ShapeContext& shape, const GlyphView& view, int height) {
  if (mean_abs_slope(view.B.poly) > 30) return 0;
  int end = -1;
  // Climbs from the foot until three rows in a row cross three stems; end is the uppermost of
  // them. Answering 0 means that no sensible cut exists.
  for (int row = height - 2, stems = 0; row >= 0 && end < 0; --row) {
    stems = view.G.runs(row) == 3 ? stems + 1 : 0;
    if (stems == 3) end = row;
  }
  if (pct(end + 2, height - 1) < 60) return 0;
  const CROSSING_PROFILE rows = runs_of_rows(view.G, 0, end);
  if (rows.bin_share[3] < 30 || !is_within(rows.bin_mean[3], 35, 72) || rows.bin_share[2] > 45) return 0;
  // Cropped from the transposed glyph, so its right profile is the new bottom side, which
  // find_hollows reads next.
  glyph_crop(shape.scratch_glyph, view.Gt, {0, 0, view.W - 1, end});
  side_profile_build(shape.scratch_glyph, GlyphSide::right);
  return end + 1;
}

/// The hollows between the stems, seen from below.
struct Hollows {
  // Has to go along with the depth, since the depth counts from the cut when the feet were taken
  // off.
  int height;  // of the glyph that they were found in
  int depth;
};
std::optional<Hollows> find_hollows(ShapeContext& shape, const GlyphView& view) {
  int height = view.H;
  const SIDE_PROFILE* bottom = &view.B;
  // Tries the whole glyph first and then once more without its feet, whose serifs can close the
  // hollows. The second try is content with a little less depth.
  for (const int least : {45, 40}) {
    const PolylinePeaks all = bays(*bottom);
    if (all.count >= 2) {
      // With three bays or more the first is passed over, as the comparison is used as an index: 1
      // then, 0 for exactly two.
      const int chosen = all.count >= 3;
      const int left = bottom->poly_a.y[all.at[chosen]];
      const int right = bottom->poly_a.y[all.at[chosen + 1]];
      const int left_share = pct(left, height);
      const int right_share = pct(right, height);
      // A hollow as high as the glyph means that no bar lies over it.
      if (left_share == 100 || right_share == 100) return {};
      if (left_share >= least && right_share >= least && std::abs(left_share - right_share) < 18)
        return Hollows{height, std::max(left, right)};
    }
    // The bottom already belongs to the cut glyph, so there is no further try.
    if (bottom != &view.B) return {};
    height = cut_feet(shape, view, height);
    if (height == 0) return {};
    bottom = &shape.scratch_glyph.right_profile;
  }
  return {};
}

/// Tells the third letter by what stands above the cross bar.
int tell_third_letter(const GlyphView& view, int last_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int bar = prof_argmax(ink.y, 0, last_up_to(ink, last_row));
  // The bar must be wider than about 70 percent of the glyph, and there must be narrower rows
  // above it.
  if (bar <= 0 || ink.y[bar] <= frac(W, 90) || valley(ink, bar).first == 0) return kRejected;
  const CROSSING_PROFILE rows = runs_of_rows(G, 0, ink.x[bar]);
  // Three runs in most rows above the bar are the two hooks and a third letter that is as tall as
  // they are.
  if (rows.bin_share[3] >= 66) return kFfl;
  if (rows.bin_share[2] <= 20 && rows.bin_share[4] <= 35) return rows.bin_share[3] > 35 ? kFfl : kRejected;
  const PolylinePeaks dents = bays(R);
  const int dent = dents.at[0];
  // The 'i' is known by the one bay on the right above the bar, where the white beside its dot
  // goes in by more than a quarter of the width.
  return dents.count == 1 && R.poly_a.x[dent] <= ink.x[bar] && R.poly_a.y[dent] > W >> 2 ? kFfi : kRejected;
}

// ff

/// The rows of the cross bar.
struct CrossBar {
  int row;
  // The first and last row of the stretch in which the ink falls off below the bar; has_left_of_ff
  // uses them to place the corner on the left.
  int first;
  int last;
};
std::optional<CrossBar> find_cross_bar(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const ProminentPeaks all = polyline_prominent_peaks(ink, 4);
  int found = -1;
  for (int i = 0; i < all.count; ++i) {
    if (!is_near(pct(ink.x[all.at[i]], H - 1), 37, 13)) continue;
    // Two candidates at the height of a cross bar leave open which one it is, so the glyph is
    // rejected.
    if (found >= 0) return {};
    found = i;
  }
  if (found < 0) return {};
  const int bar = all.at[found];
  const int width = ink.y[bar];
  const int fall = prof_first_le(ink.angle, bar, ink.pieces - 1, -60);
  if (fall < 0 || pct(ink.x[fall], H) >= 56 || pct(width, W - 1) < 65) return {};
  for (int i = found + 1; i < all.count; ++i)
    if (width - ink.y[all.at[i]] < 2 && H - ink.x[all.at[i]] > 2) return {};
  const PolylineStretch& feet = all.valleys[found];
  // The ink must drop abruptly below the bar; a slow decrease would be a curve and not a bar.
  for (int k = feet.first; k < feet.last; ++k)
    if (std::abs(ink.angle[k]) > 75 || (std::abs(ink.angle[k]) > 60 && std::abs(ink.y[k] - ink.y[k + 1]) >= 5))
      return CrossBar{ink.x[bar], ink.x[feet.first], ink.x[feet.last]};
  return {};
}

bool has_left_of_ff(const GlyphView& view, const CrossBar& bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  // The left edge may not run inwards anywhere above the bar, because the hook of the first 'f'
  // opens to the right.
  if (line.vertices < 3 || (line.turn[1] < 0 && pct(line.x[1], H) < 20) || pct(depth_of_bays(L), W) > 17 ||
      prof_first_ge(line.angle, 0, last_up_to(line, bar.row) - 1, 1) >= 0)
    return false;
  int sharpest = 0;
  int most = -90;
  for (int k = 0; k <= line.pieces; ++k) {
    if (line.turn[k] <= most || !is_within(line.x[k], frac(H, 26), frac(H, 96))) continue;
    most = line.turn[k];
    sharpest = k;
  }
  // The sharpest corner on the left is the end of the bar, so its row has to lie between the
  // bounds found for the bar.
  return most >= 20 && is_within(line.x[sharpest], bar.first, bar.last);
}

bool has_right_of_ff(const GlyphView& view, const CrossBar& bar) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int deepest = highest(R.poly_a);
  const int top = pct(depth_of_bays(T), H);
  const PolylinePeaks all = bays(R);
  const int hook = all.at[0];
  // The first bay on the right is the white under the second hook and must lie above the bar.
  if (line.vertices < 3 || pct(R.poly_a.y[deepest], W) > 30 || top > 42 || (top < 10 && pct(line.y[deepest], W) < 17) ||
      all.count == 0 || R.poly_a.x[hook] >= bar.row)
    return false;
  const int foot = prof_last_ge(line.x, 0, line.pieces, frac(H, 96));
  int bend = 0;
  // Adds up the turns regardless of their sign: 40, -30 and 20 make 90, which is enough. A
  // straight right side stays far below.
  for (int k = hook; k < foot; ++k) bend += std::abs(line.turn[k]);
  return hook < foot && bend >= 85;
}

}  // namespace

int sisits_rule27(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!is_within(G.share(1), 16, 64) || !is_within(G.mean(1), 6, 59) || !is_within(G.share(2), 26, 89) ||
      !is_within(G.mean(2), 41, 81) || depth_of_bays(L) > W >> 2)
    return kRejected;
  const std::optional<HookOfFi> hook = find_hook(view);
  if (!hook || !has_top_of_fi(view)) return kRejected;
  const int bar = hook->bar;
  const int row = R.poly.x[bar];
  // The lean comes from the left side, where the stem of the 'f' gives the longest straight edge.
  const PolylineStretch edge = profile_jump_scan(L.poly, kOwnSlope, 15, true);
  const int lean = angle(L.poly, edge.first, edge.last);
  const int slope = mean_slope(R.poly, 0, bar);
  // Below the bar at least 40 percent of the rows must cross two stems, and above it the right
  // side may neither slope much nor differ much from the lean.
  if (runs_of_rows(G, row, H - 1 - row).bin_share[2] < 40 || lean - slope > 30 || slope > 30 ||
      !is_joined_by_bar(view, bar, lean) || !has_two_feet(view, bar, lean) ||
      !has_straight_right(shape, view, row, lean))
    return kRejected;
  shape.rule_slant = -lean;
  const int step = prof_argmax(R.poly.angle, bar, R.poly.pieces - 1);
  // A steep step inwards below the bar and clear of the foot marks a form of its own. Otherwise
  // the rows at the foot decide between variants 1 and 2.
  if (R.poly.angle[step] > 70 && pct(R.poly.x[step], H) < 85) {
    shape.rule_variant = 4;
  } else {
    shape.rule_variant = profile_plateau_test(G, {frac(H, 77), frac(H, 90), frac(H, 90), H - 1, 2}) ? 1 : 2;
  }
  return kFi;
}

int sisits_rule28(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(3) < 30 || !is_within(G.mean(3), 35, 72) || G.share(2) > 45 || !has_top_of_three(view) ||
      !has_three_stems(view))
    return kRejected;
  const std::optional<Hollows> hollows = find_hollows(shape, view);
  // A bay on the right as deep as the glyph is wide would be a row without ink.
  if (!hollows || (depth_of_bays(R) != 0 && R.poly.y[highest(R.poly_a)] == W)) return kRejected;
  const int height = hollows->height;
  // The first inked row over the hollows: height 40 and depth 24 give row 15, and the bound for
  // that height is 12. The bar has to be found at or above it.
  const int last_row = height - hollows->depth - 1;
  if (last_row < (38 * height + 26) >> 7) return kRejected;
  const PlateauTest feet{frac(height, 77), frac(height, 90), frac(height, 90), height - 1, 3};
  // The variant is set before the third letter is known, so it may be set although the glyph is
  // then rejected.
  shape.rule_variant = profile_plateau_test(G, feet) ? 1 : 2;
  return tell_third_letter(view, last_row);
}

int sisits_rule29(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (G.share(0) != 0 || Gt.share(0) != 0 || G.share(4) != 0 || Gt.share(4) != 0 || G.share(2) < 55 ||
      G.share(3) > 15 || Gt.share(1) < 30 || Gt.share(2) < 7)
    return kRejected;
  // Two stems can't give three runs near the foot; a third one would belong to an 'ffi' or 'ffl'.
  for (int row = frac(H, 86); row < H; ++row)
    if (G.runs(row) == 3) return kRejected;
  const std::optional<CrossBar> bar = find_cross_bar(view);
  // The hollow between the stems must end below the bar.
  if (!bar || bar->first + depth_of_bays(B) >= H || !has_left_of_ff(view, *bar) || !has_right_of_ff(view, *bar))
    return kRejected;
  const POLYLINE& columns = Gt.ink_poly();
  const ProminentPeaks stems = polyline_prominent_peaks(columns, 4);
  // The two stems must hold nearly the same ink: for a height of 40 they may differ by 4 cells.
  if (stems.count != 2 || std::abs(columns.y[stems.at[0]] - columns.y[stems.at[1]]) > ((H + 15) >> 4) + 1)
    return kRejected;
  // A lambda can't simply capture a structured binding in C++17, so the height is copied under the
  // same name.
  const auto longest = [H = H](const POLYLINE& line) { return pct(line.dx[polyline_longest_piece(line)], H); };
  // Long straight edges on both sides would leave no room for the hook and the bar.
  if (longest(L.poly) > 65 && longest(R.poly) > 65) return kRejected;
  return pct(T.poly.x[prof_last_le(T.poly.y, 0, T.poly.pieces, 2)], W) >= 83 ? kFf : kRejected;
}

int sisits_rule30(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!is_within(pct(H, W), 110, 200) || G.share(1) >= 65 || G.share(2) <= 35 || !is_within(G.mean(2), 41, 74) ||
      G.share(3) >= 10 || G.share(4) >= 5 || Gt.share(1) <= 25 || !is_within(Gt.mean(1), 31, 69) ||
      G.pass_flags.has(GlyphPass::right_notch_filled))
    return kRejected;
  const PolylineStretch bump = profile_find_bump(R.poly, {-1, 50, frac(H, 26), frac(H, 77)});
  const PolylineStretch edge = profile_jump_scan(R.poly_c, kOwnSlope, 15, true);
  // The 'l' closes the glyph on the right: a long straight edge without a recess, a flat top, and
  // hardly any white beside it.
  if ((bump.length != 0 && bump.first != bump.last) || pct(edge.length, H) < 50 ||
      !is_within(angle(R.poly_c, edge.first, edge.last), -8, 30) || depth_of_bays(T) > 1 ||
      pct(area(R.poly_a), H * W) > 5)
    return kRejected;
  const PolylinePeaks hollows = bays(B);
  // Between 'f' and 'l' there must be one deep bay open to the foot.
  if (hollows.count != 1 || pct(B.poly_a.y[hollows.at[0]], H) < 40 || pct(B.poly.y[hollows.at[0]], H) < 45)
    return kRejected;

  const POLYLINE& ink = G.ink_poly();
  const int bar = prof_argmax_back(ink.y, 0, last_up_to(ink, H >> 1));
  const int row = ink.x[bar];
  int start = valley(ink, bar).first;
  // A flat start of the rise belongs to the rows before it, so it is passed over.
  if (ink.y[start + 1] == ink.y[start]) ++start;
  // The bar must span most of the width from its own left end, and above it enough rows must cross
  // 'f' and 'l' separately.
  if (start == 0 || pct(ink.y[bar], W - L.values[row]) < 61 || runs_of_rows(G, 0, row).bin_share[2] < 35)
    return kRejected;
  // The window is as wide as the ink in the row below the bar, so that the left arm of the bar
  // stays outside. Its rows are columns of the glyph, as it is used on the transposed one.
  const GlyphWindow above{L.values[row + 1], 0, W - R.values[row + 1] - 1, row + 1};
  if (row_crossings_in_window(Gt, above).bin_share[2] < 10 || pct(depth_of_bays(L), W) > 22 ||
      (convex(L.poly) && mean_abs_slope(L.poly) > 20))
    return kRejected;
  const int step = last_up_to(L.poly, row);
  // The left side must have a corner close above the bar and slope outwards down to it, as the
  // hook and the arm of an 'f' do.
  return step > 0 && row - L.poly.x[step] <= frac(H, 13) && mean_slope(L.poly, 0, step) < -9 ? kFl : kRejected;
}

}  // namespace tevk
