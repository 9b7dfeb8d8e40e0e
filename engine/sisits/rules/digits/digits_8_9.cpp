/*
 * Recognises the digits 8 and 9 from a glyph's side profiles and from the runs of ink in its rows
 * and columns. Both rules take a GlyphView from the ShapeContext and give kRejected at the first
 * test that fails, otherwise one character or an any_of set where look-alikes remain. For an 8, a
 * shortcut comes first; then find_waists fills the two Waist values that the later tests read, and
 * find_axis supplies the lean that tell_8 works with. For a 9, find_opening has to fill an
 * OpeningOf9 before has_eye can use it. The context's scratch glyphs are shared, so each use
 * overwrites the one before.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

// 8

/// The waist on one side.
struct Waist {
  int vertex = 0;  // 0 for none
  // After find_waists a nonzero row with vertex 0 means a mere notch, so test the vertex before
  // using it as a place on the polyline.
  int row = 0;
};

/// The runs of ink and of white alternate as in an '8', and both bowls are heavy.
bool is_plain_8(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& ink = G.ink_poly();
  const int low = last_up_to(ink, 3 * H / 4);
  const int heaviest = prof_argmax(ink.y, 0, low);
  // The row at about three quarters of the height must be lighter than the heaviest rows on both
  // sides of it: at most 3/5 of the width against at least 3/4.
  if (ink.y[low] > 3 * W / 5 || ink.y[heaviest] < 3 * W / 4 || ink.x[heaviest] < H / 3 ||
      prof_max(ink.y, low, ink.pieces) < 3 * W / 4)
    return false;
  // The leading zero makes these octal constants; without it the digits would give other values.
  if (direction_signature(G.row_crossings, 2) != 012121 || direction_signature(Gt.row_crossings, 2) != 012321)
    return false;
  const PolylineStretch top = within(T.poly, H >> 2);
  const int top_width = pct(top.length, W - 1);
  // The first term measures how far the top is off centre. With W = 20, a stretch from column 4 to
  // 15 gives 20 - 15 - 4 - 1 = 0.
  return pct(std::abs(W - T.poly.x[top.last] - T.poly.x[top.first] - 1), W) <= 12 && top_width >= 50 &&
         top_width <= 70 && pct(within(B.poly, H >> 2).length, W - 1) >= 95;
}

/// The middle of the rows that lie as far in as the waist.
Waist find_waist(const SIDE_PROFILE& side, int height) {
  const POLYLINE& line = side.poly;
  // The search starts at 1 because vertex 0 is the end of the side and doubles as the mark for no
  // waist.
  const int vertex = prof_first_le(line.turn, 1, line.pieces - 1, 0);
  if (vertex < 0) return {};
  Waist waist{vertex, line.x[vertex]};
  const int distance = line.y[vertex];
  int before = waist.row;
  while (before > 0 && side.values[before] == distance) --before;
  int behind = waist.row;
  while (behind < height && side.values[behind] == distance) ++behind;
  // Only a short flat stretch is centred, a long one keeps the row of its first vertex. At height
  // 20 the limit is (45 * 19 + 64) >> 7 = 7 rows. Both counters stop just outside the stretch, so
  // rows 8 to 10 give (7 + 11) >> 1 = 9.
  if (behind - before - 1 < ((height < 20 ? 58 : 45) * (height - 1) + 64) >> 7) {
    waist.row = (before + behind) >> 1;
    // When the next vertex lies equally far in, the waist moves to it, so vertex and row need not
    // name the same place afterwards.
    if (vertex < line.pieces - 1 && line.y[vertex + 1] == distance) ++waist.vertex;
  }
  return waist;
}

/// A side without a waist has to have a white notch at the other one's height. Answers its row; 0 when it hasn't.
int find_notch(const GlyphView& view, const SIDE_PROFILE& side, int row) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The side is told by its address, so callers must pass the view's own L or R; a copy would be
  // scanned as a right side.
  const bool is_left = &side == &L;
  const POLYLINE& line = side.poly;
  if (side.values[row] == 0) return 0;
  const GlyphPoint end = glyph_edge_scan(G, {row, is_left ? 0 : W - 1}, is_left ? EdgeScan::right : EdgeScan::left);
  // Turns the column where the scan ended into a distance from its own side, comparable with the
  // polyline. At the border with an empty profile both come to 0: left 0 + 0, right W - (W - 1) -
  // 1.
  const int depth = is_left ? end.col + (side.values[end.row] != 0) : W - end.col - (side.values[end.row] == 0);
  const int before = last_up_to(line, row);
  const int behind = first_from(line, row);
  // With the row right on a vertex there is no piece to compare with, and a scan ending in the row
  // of the vertex before would leave no length for the first angle.
  if (before == behind || line.x[before] == end.row) return 0;
  const int in = vector_angle(line.x[before], line.y[before], end.row, depth);
  const int out = vector_angle(end.row, depth, line.x[behind], line.y[behind]);
  const int edge = line.angle[before];
  // The notch must bend inwards and back out by more than 4 against the piece it lies on, about
  // equally both ways. On an edge of 0, 12 and -9 pass with a sum of 3; on an edge of 10, 20 and 2
  // fail with 22.
  return in > edge + 4 && out < edge - 4 && std::abs(in + out) <= 20 ? end.row : 0;
}

// Looks for a real waist on each side and lets the side that has one guide the search for a notch
// on the other. On success both rows are nonzero, though either vertex may be 0.
bool find_waists(const GlyphView& view, Waist& left, Waist& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Bounds for the waist at roughly 30 and 65 percent of the height; H = 30 allows rows 9 to 19.
  const int highest_row = (38 * H + 26) >> 7;
  const int lowest_row = (83 * H - 19) >> 7;
  left = find_waist(L, H);
  if (left.row > lowest_row || (left.vertex != 0 && left.row < highest_row)) return false;
  right = find_waist(R, H);
  if (right.vertex != 0 && (right.row < highest_row || right.row > lowest_row || R.poly.y[right.vertex] > (W + 1) >> 1))
    return false;
  if (left.vertex == 0) {
    // With no waist on either side this row is only a starting guess. It is replaced below by the
    // notch found at the left one's height.
    if (right.vertex == 0) right.row = frac(H, 58);
    left.row = find_notch(view, L, right.row);
  }
  if (left.row != 0 && right.vertex == 0) right.row = find_notch(view, R, left.row);
  if (left.row == 0 || right.row == 0) return false;
  return (left.vertex == 0 || convex(L.poly, left.vertex, L.poly.pieces)) &&
         (right.vertex == 0 || convex(R.poly, right.vertex, R.poly.pieces));
}

// Compares the slopes of the four half sides, crosswise as well as in sum, since a leaning 8 has
// its upper right like its lower left. A side with only a notch has no vertex to split it at, so
// the test is passed over.
bool has_even_sides(const GlyphView& view, const Waist& left, const Waist& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (left.vertex == 0 || right.vertex == 0) return true;
  const int upper_right = mean_abs_slope(R.poly, 0, right.vertex);
  const int lower_right = mean_abs_slope(R.poly, right.vertex, R.poly.pieces);
  const int upper_left = mean_abs_slope(L.poly, 0, left.vertex);
  const int lower_left = mean_abs_slope(L.poly, left.vertex, L.poly.pieces);
  if (std::abs(upper_right + lower_right - upper_left - lower_left) > (H < 21 ? 40 : 26) ||
      std::abs(upper_right - lower_left) > 30 || std::abs(lower_right - upper_left) > 30)
    return false;
  // The waists may differ in depth by a third of the width. Under a flat top the right one may
  // also be no deeper than a quarter: at W = 20, depth 5 passes and 6 needs a top slope of 20.
  const int right_depth = R.poly.y[right.vertex];
  return pct(std::abs(right_depth - L.poly.y[left.vertex]), W) <= 33 &&
         (mean_abs_slope(T.poly_c) >= 20 || pct(right_depth, W) <= 25);
}

// Checks that the top and bottom are convex between the outermost points that reach past the
// waists, and that the waists lie at nearly one height. With H = 31, four rows apart pass at 13
// percent and five do not.
bool has_round_ends(const GlyphView& view, const Waist& left, const Waist& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto is_round = [](const POLYLINE& line, int first_level, int last_level) {
    const int first = prof_first_le(line.y, 0, line.pieces, first_level);
    const int last = prof_last_le(line.y, 0, line.pieces, last_level);
    return first >= 0 && last >= 0 && convex(line, first, last);
  };
  // The bottom profile counts from the last row upwards, so the waist rows are turned round: row
  // 14 of 30 becomes level 15.
  return is_round(T.poly_c, left.row, right.row) && is_round(B.poly_c, H - left.row - 1, H - right.row - 1) &&
         depth_of_bays(B) == 0 && pct(std::abs(right.row - left.row), H - 1) <= 15;
}

/// Whether the part below the waist is closed above.
bool has_closed_bowl(ShapeContext& shape, const GlyphView& view, int middle) {
  SISITS_GLYPH& bowl = shape.scratch_glyph;
  // Gt has rows and columns exchanged, so the left side of this crop is the view from the waist
  // down into the lower bowl.
  glyph_crop(bowl, view.Gt, {0, middle, view.W - 1, view.H - 1});
  side_profile_build(bowl, GlyphSide::left);
  const PolylinePeaks hollows = bays(bowl.left_profile);
  // A hollow deeper than one pixel here means that white reaches into the bowl from the waist.
  if (hollows.count > 0 && bowl.left_profile.poly_a.y[hollows.at[0]] > 1) return false;
  const POLYLINE& line = bowl.left_profile.poly;
  const int nearest = prof_argmin_back(line.y, 0, line.pieces);
  // A steep drop behind the last nearest point, after which the line gets no deeper, also counts
  // as a gap unless the rest slopes on by 10 or more.
  const bool falls_in = nearest < line.pieces - 1 && line.angle[nearest] >= 61 && line.angle[nearest + 1] <= 0 &&
                        line.y[nearest + 1] < frac(bowl.width, 90);
  return !falls_in || mean_slope(line, nearest + 1, line.pieces) >= 10;
}

/// Where the left waist lies, as the walks and the last tests see it.
GlyphPoint left_waist_point(const GlyphView& view, const Waist& left) {
  // The polyline's own point is used here because find_waist may have moved left.row to the middle
  // of a flat stretch. A notch has just its row, so its depth comes from the profile.
  if (left.vertex != 0) return {view.L.poly.x[left.vertex], view.L.poly.y[left.vertex]};
  return {left.row, view.L.values[left.row]};
}

// Follows the white edge from the left waist downwards and from the right one upwards. A walk that
// ends further in than the profile shows at that row has slipped behind the ink, so the bowl is
// open there. A notch on the right is not walked.
bool has_closed_waists(const GlyphView& view, const Waist& left, const Waist& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const GlyphPoint start = left_waist_point(view, left);
  const GlyphPoint down = glyph_edge_walk(G, {start.row, start.col - 1}, EdgeWalk::down_right);
  if (down.row > start.row + 1 && down.col > L.values[down.row] + 1) return false;
  if (right.vertex == 0) return true;
  const int row = R.poly.x[right.vertex];
  const GlyphPoint up = glyph_edge_walk(G, {row, W - R.poly.y[right.vertex]}, EdgeWalk::up_left);
  return up.row >= row - 1 || up.col >= W - R.values[up.row] - 1;
}

bool has_round_corners(const GlyphView& view, const Waist& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // A last row with fewer than two ink pixels is too weak to mark the bottom, so the crossing is
  // then taken at level 1 instead of 0.
  const int thin = G.ink(H - 1) < 2;
  const int bottom = polyline_crossing_x_fwd(B.poly, 0, thin);
  const int start = right.vertex != 0 ? right.vertex : first_from(R.poly, right.row);
  const int edge = R.poly.y[prof_argmin(R.poly.y, start, R.poly.pieces)];
  if (bottom < frac(polyline_crossing_x(B.poly, edge, thin), 51)) return false;
  const int top = polyline_crossing_x(T.poly, 0, G.ink(0) < 2);
  const int difference = std::abs(bottom - top);
  if (difference <= 256) return true;
  const int share = pct(difference, top + bottom);
  // Small glyphs get more room, but only for differences under 513. A top of 600 and a bottom of
  // 200 differ by 400, a share of 50 percent, which passes at H = 24 and fails at H = 25.
  return share <= (H < 25 ? 65 : 45) && (difference < 513 || share <= 45);
}

/// The lean of the axis through both bowls, and whether the letter is rather an 'a'; none when it is no '8'.
struct Axis {
  int lean = 0;
  bool like_a = false;
};

// Takes the lean from the left side if that is nearly straight, otherwise from the line through
// the centres of the two bowls. An empty result rejects the glyph, whereas a default Axis would
// mean an upright 8.
std::optional<Axis> find_axis(const GlyphView& view, const Waist& left, const Waist& right) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const PolylineStretch straight = profile_jump_scan(L.poly, kOwnSlope, 15, true);
  if (pct(straight.length, H - 1) >= 71)
    return Axis{vector_angle(L.poly.x[straight.first], L.poly.y[straight.last], L.poly.x[straight.last],
                             L.poly.y[straight.first])};

  const auto nearest_above = [](const POLYLINE& line, const Waist& waist) {
    return prof_argmin(line.y, 0, waist.vertex != 0 ? waist.vertex - 1 : last_up_to(line, waist.row));
  };
  // Averages the first and the last nearest vertex to get the middle of a flat side. The answer is
  // a row, while nearest_above answers a vertex, hence the different lookups for a, b and c, d.
  const auto nearest_row_below = [](const POLYLINE& line, const Waist& waist) {
    const int start = waist.vertex != 0 ? waist.vertex + 1 : first_from(line, waist.row);
    return (line.x[prof_argmin(line.y, start, line.pieces)] + line.x[prof_argmin_back(line.y, start, line.pieces)]) / 2;
  };
  const int upper_left = nearest_above(L.poly, left);
  const int upper_right = nearest_above(R.poly, right);
  const int lower_left = nearest_row_below(L.poly, left);
  const int lower_right = nearest_row_below(R.poly, right);
  if (std::abs(lower_left - lower_right) > frac(H, 15) && lower_right > frac(H, 102)) return Axis{.like_a = true};

  // With W = 20, distances of 4 and 2 mean ink from column 4 to 17: width 13 and centre (4 - 2 +
  // 19) >> 1 = 10.
  const auto width = [W](int from_left, int from_right) { return W - from_left - from_right - 1; };
  const auto centre = [W](int from_left, int from_right) { return (from_left - from_right + W - 1) >> 1; };
  const int a = L.poly.y[upper_left];
  const int b = R.poly.y[upper_right];
  const int c = L.values[lower_left];
  const int d = R.values[lower_right];
  // The bowls must be of similar width: 12 over 16 gives 75 and passes, 10 over 16 gives 62 and
  // fails.
  const int ratio = pct(width(a, b), width(c, d));
  if (ratio < 65 || ratio > 133) return {};
  return Axis{vector_angle((L.poly.x[upper_left] + R.poly.x[upper_right]) >> 1, centre(c, d),
                           (lower_left + lower_right) >> 1, centre(a, b))};
}

/// How many rows round the middle have a single run.
int rows_of_waist(const GlyphView& view, int middle) {
  const SISITS_GLYPH& G = view.G;
  // With several runs in the middle row the result is 0, which meets neither of the band limits in
  // tell_8.
  if (G.runs(middle) != 1) return 0;
  int above = middle;
  while (above >= 0 && G.runs(above) == 1) --above;
  int below = middle;
  while (below < view.H && G.runs(below) == 1) ++below;
  return below - above;
}

/// Whether the lower left side is a straight stem, as in a 'B'.
bool has_straight_lower_left(const SIDE_PROFILE& left, int width, int from, int height) {
  // Counts how often each distance occurs below the waist; a stem shows as one distance shared by
  // most rows.
  std::array<int, kMaxGlyphRows + 1> counts{};
  for (int row = from + 1; row < height; ++row) ++counts[std::clamp(left.values[row], 0, kMaxGlyphRows)];
  // The lower bound of 1 keeps the range from being empty, as its largest element is read at once.
  const int most = *std::max_element(counts.begin(), counts.begin() + std::max(width, 1));
  // With height 25 and the waist at row 12 the limit is (13 * 77 - 13) >> 7 = 7, so at least 8 of
  // the 12 rows must agree.
  return most > ((height - from) * 77 - 13) >> 7;
}

// Makes the final choice between 8 and its look-alikes, on a straightened copy if the glyph leans.
int tell_8(ShapeContext& shape, const GlyphView& view, const Waist& left, const Waist& right, int lean) {
  const int H = view.H;
  const SIDE_PROFILE* L = &view.L;
  const SIDE_PROFILE* R = &view.R;
  const SIDE_PROFILE* T = &view.T;
  int width = view.W;
  // From 26 rows up, a lean of 4 or more is always straightened. Smaller glyphs are left as they
  // are when the lean is slight or above 25.
  const bool stands = (H < 26 || lean < 4) && (lean > 25 || lean < 18 - frac(H, 51));
  if (!stands) {
    // L, R and T point into these two scratch glyphs until the function ends, so nothing called
    // below may reuse them. The transposed copy has to be made after the shear.
    SISITS_GLYPH& upright = shape.scratch_glyph2;
    SISITS_GLYPH& transposed = shape.scratch_glyph3;
    glyph_shear_64(upright, view.G, lean);
    if (upright.is_empty()) return kRejected;
    glyph_transpose(transposed, upright);
    side_profiles_build(upright);
    side_profile_build(transposed, GlyphSide::left);
    L = &upright.left_profile;
    R = &upright.right_profile;
    T = &transposed.left_profile;
    width = upright.width;
  }
  const auto first_depth = [](const SIDE_PROFILE& side) {
    const PolylinePeaks hollows = bays(side);
    return hollows.count == 0 ? 0 : side.poly_a.y[hollows.at[0]];
  };
  // Compares the first hollow of each side. At width 20, 5 on the left against 1 on the right is
  // 25 - 5 = 20 and rejects; against 2 it is 15 and passes.
  if (pct(first_depth(*L), width) - pct(first_depth(*R), width) > 15) return kRejected;
  if (3 * polyline_crossing_x_fwd(T->poly, 0, 0) < polyline_crossing_x(T->poly, 0, 0)) return kRejected;

  const int band = rows_of_waist(view, (left.row + right.row) >> 1);
  if (pct(band, H - 1) >= 27) return any_of("g8");
  const int thickness = width - view.R.poly.y[right.vertex] - (left_waist_point(view, left).col - 1);
  if (lean < 4 && thickness > frac(width, 83) && band > frac(H, 26)) return any_of("sB8");
  return H < 27 && has_straight_lower_left(*L, width, left.row, H) ? any_of("sB8") : '8';
}

// 9

/// The white below the bowl, open to the left.
struct OpeningOf9 {
  bool is_bay = false;
  int vertex = 0;
  int row = 0;
  // The left side's distance at the vertex in columns; depth is the same value in percent.
  int ground = 0;
  int depth = 0;  // in percent of the width
  bool like_q = false;
};

// Finds where the white under the bowl begins: at the left side's only bay, or without one at the
// last vertex in the near half, provided the side runs on almost vertically from there. A false
// result means no 9, and the opening may then be partly filled.
bool find_opening(const GlyphView& view, OpeningOf9& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& line = L.poly;
  const PolylinePeaks all = bays(L);
  if (all.count > 1) return false;
  opening.is_bay = all.count == 1;
  const int bowl_end = prof_last_le(line.y, 0, line.pieces, W >> 1);
  if (opening.is_bay) {
    opening.vertex = all.at[0];
    const int above = valley(L.poly_a, opening.vertex).first;
    if (pct(line.x[above], H) < 8 || !convex(line, 0, above + 1)) return false;
  } else {
    opening.vertex = bowl_end;
    if (bowl_end < 0 || mean_abs_slope(line, bowl_end, line.pieces) > 10) return false;
  }
  opening.ground = line.y[opening.vertex];
  opening.row = line.x[opening.vertex];
  opening.depth = pct(opening.ground, W);
  const int place = pct(opening.row, H);
  // At H = 30 the opening must lie in rows 12 to 25.
  if (opening.depth < 15 || place < 40 || place > 85) return false;
  const int longest = prof_argmax(line.dx, 0, opening.vertex);
  // One long piece slanting towards the left edge over most of the height above the opening leaves
  // no room for a round bowl.
  if (pct(line.dx[longest], opening.row) >= 81 && line.angle[longest] < -8) return false;
  if (opening.depth > 65 && pct(L.poly_a.y[opening.vertex], W) < 10) {
    // The clamp keeps the index on the polyline when the last vertex itself lies in the near half;
    // a bowl_end of -1 gives vertex 0.
    const int end = pct(line.x[std::min(bowl_end + 1, line.pieces)], H);
    opening.like_q = end >= 40 && end <= 60;
  }
  return true;
}

/// The width of the top or bottom, 0 when it isn't round.
int width_of_arc(const POLYLINE& line, int first_level, int last_level) {
  const int first = prof_first_le(line.y, 0, line.pieces, first_level);
  const int last = prof_last_le(line.y, 0, line.pieces, last_level);
  // The minimum of 1 keeps 0 free as the answer for an arc that isn't round.
  return convex(line, first, last) ? std::max(line.x[last] - line.x[first], 1) : 0;
}

// Looks for the closed white inside the bowl: enough rows of two runs above the opening, a walk
// from their middle that stays inside, and columns that cross the bowl twice.
bool has_eye(ShapeContext& shape, const GlyphView& view, const OpeningOf9& opening) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const auto& runs = G.row_crossings.values;
  int first = 0;
  int last = 0;
  int count = 0;
  for (int row = 0; row < opening.row; ++row) {
    if (runs[row] != 2) continue;
    if (first == 0) first = row;
    last = row;
    ++count;
  }
  if (pct(count, opening.row) < 25 || opening.row == 0) return false;
  // A walk that gets to column 0 has left the eye, so the bowl is open on the left.
  if (glyph_edge_walk(G, {(first + last) >> 1, W / 2}, EdgeWalk::down_left).col == 0) return false;
  if (G.share(1) + G.share(2) < 85) return false;

  int doubles = 0;
  for (int row = opening.row; row < H; ++row) doubles += runs[row] > 1;
  const GlyphPoint start{opening.row, opening.ground - 1};
  if (opening.depth < 60) {
    const GlyphPoint up = glyph_edge_walk(G, start, EdgeWalk::up_right);
    // Climbing far up from the opening means the white cuts in behind the bowl. At H = 30, 4 rows
    // are 13 percent and reject if more than one lower row has several runs.
    if (pct(opening.row - up.row, H) >= 11 && doubles > 1) return false;
  }
  if (opening.depth < 40 && doubles != 0) {
    const GlyphPoint down = glyph_edge_walk(G, start, EdgeWalk::down_right);
    // Adds the steps right and down. From ground 5 in row 16, ending at column 6 in row 17 makes 1
    // + 1 = 2 and rejects.
    if (down.col - opening.ground - opening.row + down.row < 3) return false;
  }
  SISITS_GLYPH& bowl = shape.scratch_glyph;
  glyph_crop(bowl, Gt, {0, 0, W - 1, opening.row});
  // The crossings have to be counted for the crop before share and mean are read from it.
  glyph_row_crossings(bowl);
  return bowl.share(2) >= 20 && bowl.mean(2) >= 30 && bowl.mean(2) <= 70;
}

}  // namespace

// Goes from the simple tests to the costly ones, and the waists must be found before anything that
// takes them. The 'a' answer comes before the limits on the lean because such an axis carries no
// measured lean.
int sisits_rule37(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (view.G.share(2) < 26 || view.G.mean(2) < 41 || view.G.mean(2) > 59) return kRejected;
  if (is_plain_8(view)) return '8';
  Waist left;
  Waist right;
  if (!find_waists(view, left, right) || !has_even_sides(view, left, right) || !has_round_ends(view, left, right))
    return kRejected;
  if (!has_closed_bowl(shape, view, (left.row + right.row) >> 1) || !has_closed_waists(view, left, right) ||
      !has_round_corners(view, right))
    return kRejected;
  const std::optional<Axis> axis = find_axis(view, left, right);
  if (!axis) return kRejected;
  if (axis->like_a) return any_of("a8");
  if (axis->lean < -10 || axis->lean > 34) return kRejected;
  return tell_8(shape, view, left, right, axis->lean);
}

// Needs a convex right side, an opening on the left, round ends and an eye. The stem test for 'q'
// comes before the demand for a bay, so a straight-tailed shape without one can still be answered.
int sisits_rule38(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  OpeningOf9 opening;
  if (!convex(R.poly) || R.poly.angle[0] > 0 || !find_opening(view, opening)) return kRejected;
  const int top = width_of_arc(T.poly, frac(H, 51), frac(H, 51));
  const int bottom = width_of_arc(B.poly, (H + 2) >> 2, frac(H, 51));
  if (top == 0 || bottom == 0 || Gt.share(4) > 20 || !has_eye(shape, view, opening)) return kRejected;
  const bool is_straight = mean_abs_slope(R.poly) < 15 && std::abs(mean_slope(R.poly)) < 10;
  if (opening.like_q && is_straight) return any_of("9q");
  if (!opening.is_bay) return kRejected;
  // A top more than twice as wide as the bottom speaks for a stem: 13 over 6 gives the 'q' set, 13
  // over 7 the other.
  return 2 * bottom < top ? any_of("9q") : any_of("9\234");
}

}  // namespace tevk
