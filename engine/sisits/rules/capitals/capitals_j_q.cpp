/*
 * Decides whether a glyph is a 'J' or a 'Q'. The 'J' rule follows the right and left outlines from
 * the stem into the hook and then weighs the serifs; a plain curve without them is answered
 * together with the parenthesis it resembles. The 'Q' rule splits on the bays of the right side.
 * Without one the tail has to be found inside or under the bowl; with one, the row of that bay
 * divides bowl from tail and sets the limits for the tests after it. The search for a tail
 * overwrites the shape's scratch glyph.
 */
#include <algorithm>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// J

bool has_runs_of_j(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Rows of two runs may be missing, but if there are any they must centre in the lower part,
  // where the hook's end stands beside the stem.
  return G.share(0) == 0 && G.share(1) >= 45 && G.share(2) <= 45 && Gt.share(2) <= 65 &&
         G.share(3) + G.share(4) <= 10 && Gt.share(3) + Gt.share(4) < 11 && (G.share(2) < 1 || G.mean(2) >= 60);
}

/// Straight down, then round the hook.
bool has_right_of_j(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  const int middle = last_up_to(line, frac(H, 51));
  const int behind = line.vertices - middle - 1;
  // At least two vertices are needed below the stem to form a hook, and the stem itself must be
  // nearly upright here.
  if (depth_of_bays(R) > 2 || behind < 2 || line.angle[middle] < -10 || line.angle[middle] > 30) return false;
  const int last = line.pieces - 1;
  for (int k = middle + 1; k <= last; ++k) {
    // Seen from the right, the hook recedes more and more, so the angle may not drop by more than
    // 10: 20 to 12 passes, 20 to 5 doesn't. A one-pixel step that ends high enough is taken for
    // noise, except on the last piece.
    if (line.angle[k] - line.angle[k - 1] >= -10) continue;
    if (k == last || std::abs(line.dy[k]) > 1 || line.x[k + 1] > frac(H, 115)) return false;
  }
  // With just two vertices behind the stem the whole hook is one bend, so that bend must be
  // neither slight nor a sharp corner.
  if (behind == 2 && (line.turn[last] > 70 || line.turn[last] < 15)) return false;
  const int half = last_up_to(line, (H + 1) >> 1);
  return pct(line.x[half], H) < 16 || mean_slope(line, 0, half) >= -15;
}

/// The hook's inside comes out to the left below the stem.
bool has_left_of_j(const GlyphView& view) {
  const POLYLINE& line = view.L.poly;
  const int H = view.H;
  const int start = last_up_to(line, frac(H, 51));
  const int low = frac(H, 115);
  if (line.vertices - start < 3) return false;
  int steepest = 0;
  int bend = 0;
  for (int k = start; k < line.pieces; ++k) {
    // The hook brings the left outline nearer to the edge, so a piece that recedes is wrong unless
    // it is tiny and not too low. Small glyphs get the tighter limit of 5.
    if (line.angle[k] > (H >= 20 ? 15 : 5) && (std::abs(line.dy[k]) > 2 || line.x[k + 1] > low)) return false;
    steepest = std::min(steepest, line.angle[k]);
    // The last piece has no successor, and the lines below read the piece and the vertex after it.
    if (k == line.pieces - 1) break;
    const int turn = line.angle[k + 1] - line.angle[k];
    const int step = std::abs(line.dy[k + 1]);
    const int end = line.x[k + 2];
    // A real bend back marks the end of the hook's inside. Smaller ones are stepped over, just as
    // small outward turns don't count as the bend.
    if (turn > 10 && (step > 2 || end > low)) break;
    if (turn < bend && !(step < 3 && end <= low)) bend = turn;
  }
  // Both a steep piece and a clear bend are needed. Angles of 0, -12 and -35 on long pieces give a
  // steepest of -35 and a bend of -23, which passes.
  return steepest <= -20 && bend < -14;
}

bool has_round_bottom(const GlyphView& view) {
  const POLYLINE& line = view.B.poly_c;
  const int middle = (view.W + 1) >> 1;
  const int half = (view.H + 1) >> 1;
  if (line.x[last_up_to(line, middle)] > half) return false;
  const int last = prof_last_le(line.y, first_from(line, middle), line.pieces, half);
  // No vertex that close to the bottom in the right half is accepted. If the only one is the first
  // vertex, there is no curve to judge.
  return last < 0 || (last != 0 && convex(line, 0, last));
}

/// How far a serif of the upper half steps back, in percent.
int serif_of(const POLYLINE& line, int height) {
  const int end = last_up_to(line, frac(height, 51));
  const int steepest = prof_argmax(line.angle, 0, end - 1);
  // Going down, the edge steps back below a serif, which is a piece of 21 or steeper. Its depth is
  // what counts: 4 pixels on 40 rows answer 10.
  return end <= 0 || line.angle[steepest] < 21 ? 0 : pct(line.dy[steepest], height);
}

// Q

/// The outline up to where it first stops bending away from the side.
int end_of_bowl(const POLYLINE& line) {
  const int end = prof_first_le(line.turn, 1, line.pieces - 1, 0);
  // Without such a bend the last vertex is answered, so the result can be used as an index.
  // Comparing it with the number of pieces tells the two cases apart.
  return end < 0 ? line.pieces : end;
}

enum class TopOfQ { none, round, tilted };  // tilted: the right corner is much less cut than the left

// The levels are rows, as the distance from the top is counted in rows too. Whatever lies deeper
// belongs to the tail and is kept out of the test.
TopOfQ judge_top(const GlyphView& view, int left_level, int right_level) {
  const POLYLINE& line = view.T.poly;
  const int first = prof_first_le(line.y, 0, line.pieces, left_level);
  const PolylineStretch right = within(line, right_level);
  if (right.last < 0 || !convex(line, first, right.last)) return TopOfQ::none;
  const int thin = view.G.ink(0) == 1;
  const int left_corner = polyline_crossing_x_fwd(line, line.x[right.first], thin);
  const int right_corner = polyline_crossing_x(line, view.W - line.x[right.last] - 1, thin);
  // A right corner of 6 against a left one of 20 is 30 percent and tilted; 10 against 20 is round.
  return pct(right_corner, left_corner) < 38 ? TopOfQ::tilted : TopOfQ::round;
}

/// The tail below a row, as the top of that part shows it: none, one that sets off, or one that runs through.
enum class Tail { none, apart, through };

Tail find_tail(ShapeContext& shape, const GlyphView& view, int first_row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  SISITS_GLYPH& lower = shape.scratch_glyph;
  // The glyph is transposed, so the crop's left side is the top edge of the lower part. Positions
  // along the line are columns of the letter and depths are rows below the cut.
  glyph_crop(lower, Gt, {0, first_row, W - 1, H - 1});
  side_profile_build(lower, GlyphSide::left);
  glyph_row_crossings(lower);
  const POLYLINE& depths = lower.left_profile.poly_a;
  const PolylinePeaks hollows = peaks(depths);
  if (hollows.count == 0 || hollows.count > 2) return Tail::none;
  // A hollow as deep as the crop is a column without ink down to the bottom, so there is no bowl
  // under it.
  for (int i = 0; i < hollows.count; ++i)
    if (depths.y[hollows.at[i]] == lower.width) return Tail::none;

  const int first = hollows.at[0];
  // A single hollow counts when the ground after it stays below the cut and bends clearly: the
  // tail then joins the side of the bowl.
  if (hollows.count == 1)
    return pct(depths.y[first], W) > 65 || depths.y[first + 1] < 2 || depths.turn[first + 1] < 60 ? Tail::none
                                                                                                  : Tail::through;
  const int second = hollows.at[1];
  // The tail's top lies between the hollows. Searching from both directions gives the two ends of
  // a flat top.
  const int start = prof_argmin(depths.y, first, second);
  const int end = prof_argmin_back(depths.y, first, second);
  const int place = pct((depths.x[end] + depths.x[start]) >> 1, W);
  // A top that touches the cut continues above it and isn't the start of a tail. It must also
  // stand near the middle of the width.
  if (depths.y[start] == 0 || place < 35 || place > 63) return Tail::none;
  // A top this narrow over a column of several runs is a speck, not a tail.
  if (depths.x[start] >= depths.x[end] - 1 && depths.x[end + 1] <= depths.x[start] + 2 &&
      glyph_row_crossings_to(lower).values[depths.x[start]] > 1)
    return Tail::none;
  // Just a deeper first hollow counts as uneven; the second may be deeper by any amount.
  const bool is_even = pct(depths.y[first] - depths.y[second], W) < 21;
  return is_even && mean_slope(depths, end, second) >= 53 ? Tail::through : Tail::apart;
}

/// Whether rows of two runs lie high, or have no tail below them.
bool lacks_tail(ShapeContext& shape, const GlyphView& view, int row) {
  while (row > 0 && view.G.runs(row) != 2) --row;
  // If no row of two runs is found the walk ends at row 0, and the letter counts as having no
  // tail.
  return row < frac(view.H, 51) || find_tail(shape, view, row - 2) == Tail::none;
}

/// A 'Q' whose tail doesn't show on the right.
bool is_closed_q(ShapeContext& shape, const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int right = end_of_bowl(R.poly);
  const int left = end_of_bowl(L.poly);
  // The bowl may end before the bottom on either side, but not above three quarters of the height.
  if (Gt.share(3) > 40 || (right < R.poly.pieces && pct(R.poly.x[right], H) < 75) ||
      (left < L.poly.pieces && pct(L.poly.x[left], H) < 75))
    return false;
  const int right_slope = mean_abs_slope(R.poly, 0, right);
  const int left_slope = mean_abs_slope(L.poly, 0, left);
  const int end = R.poly.x[right];
  if (!is_within(right_slope, 5, 40) || !is_within(left_slope, 5, 40) || std::abs(right_slope - left_slope) >= 19 ||
      judge_top(view, end, end) != TopOfQ::round)
    return false;
  const int nearest = lowest(B.poly);
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, 1);
  // The mean place of the two-run rows is in percent and is turned back into a row: 55 on 40 rows
  // is row 22, about the middle of the bowl.
  switch (find_tail(shape, view, G.mean(2) * H / 100)) {
    case Tail::none:
      return false;
    case Tail::apart:
      // A tail that sets off inside has to come out on the right, so the bottom edge must be
      // touched that far over.
      return pct(B.poly.x[last], W) >= 82;
    case Tail::through:
      break;
  }
  const int middle = (B.poly.x[last] + B.poly.x[nearest]) >> 1;
  // A tail that runs through must leave the lowest part near the middle. Where several vertices
  // touch the bottom, the outline may not bend the wrong way on either side; the index conditions
  // come first to keep those reads in range.
  return is_within(middle, frac(W, 54), frac(W, 74)) &&
         (last <= nearest ||
          (last < B.poly.pieces - 1 && nearest >= 2 && B.poly.turn[last + 1] <= 0 && B.poly.turn[nearest - 1] <= 0));
}

/// The bay above the tail on the right.
struct RightBay {
  int vertex = 0;
  int row = 0;
  int ground = 0;  // its distance from the right
  int slope = 0;   // of the bowl above it
};

bool find_right_bay(const GlyphView& view, RightBay& bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = R.poly;
  // Needs at least one bay on the right; sisits_rule52 has sent glyphs without one elsewhere.
  int k = bays(R).at[0];
  bay.row = R.poly_a.x[k];
  if (!is_within(pct(bay.row, H), 63, 94) || pct(R.poly_a.y[k], W) > 75 || line.y[k] == W) return false;
  if (!convex(line, 0, k)) {
    // One short piece before the bay may spoil the round outline. The bowl is then judged up to
    // the vertex before it, while the row stays that of the bay itself.
    if (k < 4 || line.turn[k - 1] > 0 || pct(line.dx[k - 1], H) > 12) return false;
    --k;
    if ((line.dy[k - 1] > 2 && mean_slope(line, prof_argmin_back(line.y, 0, k), k) > 45) || !convex(line, 0, k))
      return false;
  }
  bay.vertex = k;
  bay.ground = line.y[k];
  bay.slope = mean_abs_slope(line, 0, k);
  // If the walk along the edge reached the last row, the white would run out at the foot instead
  // of ending on the tail.
  return is_within(bay.slope, 7, 40) && glyph_edge_walk(G, {bay.row, W - bay.ground}, EdgeWalk::down_left).row != H - 1;
}

bool has_runs_of_bowl(ShapeContext& shape, const GlyphView& view, int end) {
  const CROSSING_PROFILE bowl = runs_of_rows(view.G, 0, end);
  const int triples = bowl.bin_share[3];
  const int place = bowl.bin_mean[3];
  if (bowl.bin_share[1] > 60 || bowl.bin_share[2] < 36 || triples > 38 || bowl.bin_share[4] > 18) return false;
  // Many rows of three runs are fine if they lie low, where the tail crosses the bowl. Between 65
  // and 75 percent the tail has to be confirmed: place 70 above a bay in row 30 starts the search
  // at row 21.
  return triples <= 20 || (place >= 65 && (place >= 75 || !lacks_tail(shape, view, place * end / 100)));
}

/// Answers the vertex where the bowl ends on the left; 0 when it isn't round.
int judge_left(const GlyphView& view, int right_slope) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  if (line.vertices < 4) return 0;
  const int end = end_of_bowl(line);
  // A bowl that ends early on the left must do so low down, and not far inside unless it is near
  // the bottom.
  if (end < line.pieces) {
    const int place = pct(line.x[end], H);
    if (!is_within(place, 65, 95) || (place < 77 && pct(line.y[end], W) > 52) ||
        (mean_slope(line, end, line.pieces) < -20 && mean_abs_slope(B.poly) < 10))
      return 0;
  }
  const int slope = mean_abs_slope(line, 0, end);
  // Zero is free to mean failure, because end_of_bowl begins its search at vertex 1. Both sides
  // must also be about equally round.
  return is_within(slope, 10, 40) && mean_slope(line, 0, end) >= -17 && std::abs(right_slope - slope) <= 18 ? end : 0;
}

/// Answers the column of the bottom's bay, 0 when it has none; no answer when it isn't that of a 'Q'.
std::optional<int> judge_bottom(const GlyphView& view, const RightBay& bay) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const int level = H - bay.row;
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, level);
  const PolylinePeaks gaps = bays(B);
  const int gap = gaps.at[0];
  if (pct(B.poly.x[last], W) < 50 || B.poly.turn[last] > 150 || gaps.count > 1) return {};
  // Zero means no bay and is a good answer; the empty one rejects. Callers must not mix them up.
  if (gaps.count == 0) return 0;
  // A gap this high and this far right is the white of the right bay seen from below, not one
  // between bowl and tail.
  if (B.poly.y[gap] >= level && B.poly.x[gap] >= W - bay.ground) return {};
  return B.poly.x[gap];
}

/// Only the first wide row may lie in the upper half.
bool has_plain_ink(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  if (wide.count < 2) return false;
  for (int i = 1; i < wide.count; ++i) {
    const int k = wide.at[i];
    if (ink.x[k] < view.H >> 1 && (ink.dy[k - 1] < -2 || ink.dy[k] > 2)) return false;
  }
  return true;
}

bool has_bar_above_middle(const GlyphView& view) {
  const POLYLINE& ink = view.G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  for (int i = 0; i < wide.count; ++i) {
    const int row = ink.x[wide.at[i]];
    // Between a quarter and half of the height a bowl shows its two sides, so a nearly full row
    // there is a bar.
    if (row > view.H >> 2 && row < view.H >> 1 && ink.y[wide.at[i]] > frac(view.W, 93)) return true;
  }
  return false;
}

}  // namespace

int sisits_rule53(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_runs_of_j(view) || !has_right_of_j(view) || !has_left_of_j(view) || !has_round_bottom(view))
    return kRejected;
  const int left = serif_of(L.poly, H);
  const int right = serif_of(R.poly, H);
  if (right > 15 && right - left > 15) return kRejected;
  // A left serif without any two-run row needs a matching right one: 12 against 0 fails, 12
  // against 5 passes.
  if (left != 0 && G.share(2) == 0 && (right == 0 || (left > 15 && left - right > 15))) return kRejected;
  const POLYLINE& ink = G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  if (wide.count > 1 && ink.x[wide.at[1]] < H >> 1 && ink.y[wide.at[1]] > ink.y[wide.at[0]]) return kRejected;
  // Without serifs and with a strongly rising bottom the two characters look alike, so both are
  // offered.
  const bool like_parenthesis = left == 0 && right == 0 && B.poly.angle[0] >= 0 && mean_slope(B.poly) > 30;
  return like_parenthesis ? any_of("J)") : 'J';
}

int sisits_rule52(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (!has_plain_ink(view)) return kRejected;
  const int right_bays = bays(R).count;
  if (right_bays == 0) return is_closed_q(shape, view) ? 'Q' : kRejected;
  RightBay bay;
  if (right_bays > 1 || !find_right_bay(view, bay) || !has_runs_of_bowl(shape, view, bay.row)) return kRejected;
  const int left_end = judge_left(view, bay.slope);
  if (left_end == 0) return kRejected;
  const TopOfQ top = judge_top(view, L.poly.x[left_end], bay.row);
  // Read at the bay itself; bay.ground may come from the vertex before it.
  const int ground = pct(R.poly.y[bays(R).at[0]], W);
  if (top == TopOfQ::none) return kRejected;
  // When the left side is round to the bottom and the bay is deep, the bowl must be higher than
  // wide: row 30 over column 29 is 103 percent and fails.
  if (left_end == L.poly.pieces && ground >= 56 && pct(bay.row, T.poly.x[within(T.poly, bay.row).last]) < 107)
    return kRejected;
  const std::optional<int> gap = judge_bottom(view, bay);
  if (!gap || has_bar_above_middle(view)) return kRejected;
  if (top == TopOfQ::round) return 'Q';
  // A tilted top needs stronger proof. A gap of 0, which means no bay at the bottom, falls outside
  // the first range and is rejected here.
  return is_within(pct(*gap, W), 35, 65) && is_within(pct(bay.row, H), 65, 85) && ground <= 40 &&
                 is_within(pct(W, H), 58, 72)
             ? 'Q'
             : kRejected;
}

}  // namespace tevk
