/*
 * Decides whether a shape is a 't' by finding a bar in the upper half, the stem below it, and the
 * arms and foot that stand out from that stem. The rule first runs gates that need nothing but the
 * view, then a shortcut for a form without a left arm, and hands what remains to LetterT. There
 * the bar's rows split both sides, the sides give the stem's edges, and the edges give an axis
 * from which arms and foot are measured. Later steps read fields that earlier ones filled, so
 * their order is fixed, and the first failure ends the judgement.
 */
#include <algorithm>
#include <cstdlib>

#include "engine/sisits/letter_parts.h"

namespace tevk {
namespace {

// Has to stay even: has_upright_stem turns doubled columns into this unit by multiplying with half
// of it.
constexpr int kSub = 16;  // arms are compared in sixteenths of a pixel

bool has_runs_of_t(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // The index is a number of runs. An empty row or column, or a row with three runs, rejects at
  // once, while a share of rows with two runs below 35 is tolerated.
  return G.share(0) == 0 && G.share(1) >= 64 && G.mean(1) >= 28 && G.mean(1) < 57 && G.share(2) < 35 &&
         G.share(3) == 0 && G.share(4) == 0 && Gt.share(0) == 0 && Gt.share(3) < 30 && Gt.share(4) == 0;
}

bool has_closed_ends(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  if (mean_height(R.poly) == 0 && mean_abs_slope(R.poly) < 10) return false;
  if (pct(area(B.poly_a), W * H) > 1) return false;
  if (pct(area(T.poly_a), W * H) == 0) return true;
  const PolylinePeaks hollows = bays(T);
  if (hollows.count < 2) {
    const int k = hollows.at[0];
    // A single hollow passes when it lies far enough to the right, from column 19 on for W = 30,
    // or when its rim is at least two rows below the top, which is the difference between the two
    // heights.
    return T.poly.x[k] >= (86 * W - 22) >> 7 || T.poly_a.y[k] < T.poly.y[k] - 1;
  }
  int deep = 0;
  // Hollows one pixel deep count as noise. Among several, one at the most may be deeper.
  for (int i = 0; i < hollows.count; ++i) deep += T.poly_a.y[hollows.at[i]] > 1;
  return deep <= 1;
}

/// A stem over the whole height stands on the left, and is one.
bool has_single_stem(const GlyphView& view) {
  const POLYLINE& ink = view.Gt.ink_poly();
  const int first = highest(ink);
  // A column inked over more than 90 per cent of the height settles it, and neither its place nor
  // its width is looked at.
  if (pct(ink.y[first], view.H) <= 90) return true;
  const int column = ink.x[first];
  if (pct(column, view.W) > 75) return false;
  const int width = ink.x[prof_argmax_back(ink.y, first, ink.pieces)] - column;
  // A broad plateau of equally tall columns is still one stem if at least 60 per cent of its
  // columns consist of a single run.
  return pct(width, view.W) <= 25 || runs_of_rows(view.Gt, column, width).bin_share[1] >= 60;
}

/// Without a left arm: a stem with a notch below the bar on the right and a hook at its foot.
bool is_plain_t(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  // Shares are not negative, so the sum is zero only if every one of them is. That leaves rows of
  // one run and columns of one or two.
  if (G.share(0) + G.share(2) + G.share(3) + G.share(4) + Gt.share(0) + Gt.share(3) + Gt.share(4) != 0) return false;
  const int ratio = pct(H, W);
  if (ratio < 190 || ratio > 310) return false;
  // Starts at 1 because a turn needs a piece on either side. The walk ends at the first vertex
  // that does not bend inwards, which is the deepest point below the bar.
  int notch = 1;
  while (notch < R.poly.pieces && R.poly.turn[notch] >= 1) ++notch;
  if (pct(R.poly.x[notch], H) > 40 || pct(R.poly.y[notch], W) < 40 || pct(R.poly_a.y[notch], W) < 25) return false;
  if (R.poly.angle[notch] < -3 || R.poly.angle[notch] > 13 || R.poly.angle[notch - 1] >= 74) return false;
  // The hook is the first piece from the notch on that runs outwards at -55 or steeper. A negative
  // answer means there is none, and a hook that starts above 66 per cent of the height is refused.
  const int hook = prof_first_le(R.poly.angle, notch, R.poly.pieces, -55);
  return hook >= 0 && pct(R.poly.x[hook], H) >= 66 && convex(L.poly) && L.poly.angle[L.poly.pieces - 1] >= 30 &&
         depth_of_bays(L) == 0 && mean_abs_slope(L.poly) < 16;
}

// Measures one glyph step by step. judge() is the entry, and has_hook() tells something about the
// glyph only after judge() has passed.
class LetterT {
 public:
  explicit LetterT(const GlyphView& view) : view_(view) {}

  bool judge() {
    // The chain must keep this order: the sides are split at the bar's lower row, the stem is
    // measured between the vertices found on both sides, and arms and foot need the axis from
    // has_upright_stem.
    return find_bar() && find_left_edge() && find_right_edge() && measure_stem() && has_upright_stem() && has_arms() &&
           has_foot();
  }
  bool has_hook() const { return hook_ != 0; }

 private:
  /// The end of the bar on one side: a run of vertices that bend towards the stem.
  struct Stub {
    // find_stub may fill first and last and still leave this false, when the run lies outside the
    // bar's rows.
    bool found = false;
    int first = 0;
    int last = -1;
  };
  /// A place on the stem's axis; columns in sixteenths.
  struct AxisPoint {
    // In whole pixels, unlike the column.
    int row;
    int column;
  };
  /// How far something reaches out, in sixteenths, and in which row.
  struct Tip {
    int distance;
    int row;
  };

  bool find_bar();
  bool find_left_edge();
  bool find_right_edge();
  bool measure_stem();
  bool has_upright_stem();
  bool has_arms();
  bool has_foot();

  Stub find_stub(const SIDE_PROFILE& side, int vertex) const;
  // Without a stub on the right the bar has to lie this low, or find_right_edge rejects.
  bool may_lack_right_stub() const { return bar_row_ >= frac(view_.H, 19); }
  bool has_even_arms() const;
  bool balances(const POLYLINE& line, const Stub& stub, int most) const;

  // Interpolates between the two ends of the axis and extrapolates beyond them, as the foot needs.
  // With ends at row 10, column 160 and row 30, column 200, row 20 gives 160 + 40 * 10 / 20 = 180.
  // The first test also keeps the division from a zero divisor.
  int axis_at(int row) const {
    if (row == top_.row || bottom_.row == top_.row) return top_.column;
    return top_.column + (bottom_.column - top_.column) * (row - top_.row) / (bottom_.row - top_.row);
  }
  // From the tip to the near edge of the stem. An axis at 160, a stem of 4 and a tip at 48 give
  // 160 - 32 - 48 = 80, or five pixels. A tip inside the stem gives a negative length.
  int left_arm(const Tip& end) const { return axis_at(end.row) - kSub * stem_ / 2 - end.distance; }
  int right_arm(const Tip& end) const {
    // The mirror of left_arm. The last kSub is there because the rightmost column is W - 1: with W
    // = 20 and the same numbers, 320 - 32 - 48 - 160 - 16 = 64.
    return kSub * view_.W - kSub * stem_ / 2 - end.distance - axis_at(end.row) - kSub;
  }

  // Kept by reference, so the view has to outlive the object.
  const GlyphView& view_;
  int most_ink_ = 0;  // of a row, by the polyline
  int bar_row_ = 0;
  // A stub counts only if its middle row lies between these two rows, both included.
  int bar_top_ = 0;
  int bar_bottom_ = 0;
  Stub left_;
  Stub right_;
  // Set only for a convex left side. Such a letter must have an axis that leans by more than 7,
  // which has_upright_stem checks.
  bool starts_at_right_edge_ = false;
  // Vertices between which the stem's edges run
  int left_top_ = 0;
  int left_bottom_ = 0;
  int right_top_ = 0;
  int right_bottom_ = 0;
  int hook_ = 0;  // where the foot turns to the right; 0 for none
  int stem_ = 0;  // its width
  // Halfway down the stem's right edge. Besides giving the width, it is the level at which the
  // views from above and below are cut to find arms and foot.
  int stem_row_ = 0;
  int left_angle_ = 0;
  int right_angle_ = 0;
  int angle_ = 0;
  AxisPoint top_{};
  AxisPoint bottom_{};
  int left_arm_ = 0;
  int right_arm_ = 0;
};

// Takes the first peak of the ink per row that qualifies as a bar, fixes the rows where it begins
// and ends, and then asks for steep flanks on both sides of it.
bool LetterT::find_bar() {
  const int H = view_.H;
  const POLYLINE& ink = view_.G.ink_poly();
  const PolylinePeaks wide = peaks(ink);
  const int widest = highest(ink);
  most_ink_ = ink.y[widest];
  int place = 0;
  const auto is_bar = [&](int k) {
    const int height = pct(ink.x[k], H - 1);
    if (height < 10 || height > 49) return false;
    // A row other than the widest can be the bar only if it has nearly as much ink and the widest
    // lies near the foot, below row 27 for H = 40. So a broad hook does not hide the bar.
    return k == widest || (ink.y[k] > frac(most_ink_, 96) && ink.x[widest] > (90 * H - 26) >> 7);
  };
  while (place < wide.count && !is_bar(wide.at[place])) ++place;
  if (place == wide.count) return false;
  const int bar = wide.at[place];
  bar_row_ = ink.x[bar];
  if (place + 1 < wide.count) {
    const int next = wide.at[place + 1];
    // A second strong peak in the upper half would be another bar.
    if (ink.x[next] < H >> 1 && pct(ink.y[next], ink.y[bar]) > 70) return false;
  }

  const int above = peak_end(ink, bar, -1);
  const int below = peak_end(ink, bar, 1);
  // A nearly flat last piece already belongs to the stem, so the bar ends one vertex earlier.
  int end = ink.angle[below - 1] > -15 ? below - 1 : below;
  const int start = ink.y[above + 1] == ink.y[above] ? above + 1 : above;
  if (most_ink_ - ink.y[below] < 3 && most_ink_ - ink.y[above] < 3) return false;
  // Below the bar the ink has to drop clearly. Two pixels or fewer pass whatever their share,
  // since percentages say little on tiny glyphs.
  if (pct(ink.y[below], most_ink_) >= 74 && ink.y[below] > 2) return false;
  if (end == ink.pieces && ink.angle[end - 1] >= -9 && ink.angle[end - 1] < 0 && ink.x[end - 1] > bar_row_) --end;
  bar_bottom_ = ink.x[end];
  bar_top_ = ink.x[start];

  // The higher the bar, the steeper the fall has to be: for H = 40 a bar in row 16 needs 20 - 39 =
  // -19, one in row 4 needs 5 - 39 = -34.
  const int fall = prof_first_le(ink.angle, bar, end - 1, pct(bar_row_, 2 * H) - 38 - 1);
  if (bar >= end || fall < 0 || start >= bar || prof_first_ge(ink.angle, start, bar - 1, 41) < 0) return false;
  // If an earlier peak was passed over, it may stand out over the bar's upper end by only a small
  // part of what the bar does.
  return place == 0 || ink.y[wide.at[0]] - ink.y[above] <= frac(ink.y[bar] - ink.y[above], 38);
}

// Looks back from the given vertex for the last inward bend and then extends the run upwards while
// the turns stay positive.
LetterT::Stub LetterT::find_stub(const SIDE_PROFILE& side, int vertex) const {
  const POLYLINE& line = side.poly;
  Stub stub;
  stub.last = prof_last_ge(line.turn, 1, vertex, 1);
  if (stub.last < 0) return stub;
  stub.first = prof_last_le(line.turn, 0, stub.last - 1, 0) + 1;
  int row = line.x[stub.first];
  while (row < side.count - 1 && side.values[row] == line.y[stub.first]) ++row;
  // The middle is taken from where the flat part at the first vertex ends. If that is row 11 and
  // the last vertex is in row 15, the middle is 13, which fits a bar from 6 to 14.
  const int middle = (line.x[stub.last] + row) >> 1;
  stub.found = middle >= bar_top_ && middle <= bar_bottom_;
  return stub;
}

bool LetterT::find_left_edge() {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  const POLYLINE& line = L.poly;
  const int longest = polyline_longest_piece(line);
  left_top_ = last_up_to(line, bar_bottom_);
  // A convex side has no left stub and only needs to be fairly straight. Otherwise the stub is
  // required.
  if (convex(line)) {
    if (mean_slope_dev(line, line.angle[longest]) > 21) return false;
    starts_at_right_edge_ = R.poly.y[0] == 0;
  } else {
    left_ = find_stub(L, left_top_);
    if (!left_.found) return false;
    // The stem would begin right at the stub although its long piece is elsewhere, so the start
    // moves down to the longest piece below. An empty range gives a negative index and changes
    // nothing.
    if (left_.last == left_top_ && left_top_ != longest) {
      const int piece = prof_argmax(line.dx, left_top_ + 1, line.vertices - 2);
      if (piece >= 0) left_top_ = piece == line.pieces - 1 && piece - left_.last >= 2 ? piece - 1 : piece;
    }
  }
  if (left_top_ == line.pieces || runs_of_rows(G, 0, bar_bottom_).bin_share[2] > 20) return false;
  const int hook = start_of_hook(line, left_top_);
  if (hook == 0) return true;
  const int low = (((H - bar_bottom_) * 90 - 26) >> 7) + bar_bottom_;
  // Turns down to -10 pass in any row and those below -40 in none. Between them the hook may start
  // no lower than low, which is 32 for H = 40 and a bar ending in row 16.
  return line.turn[hook] >= -40 && (line.turn[hook] >= -10 || line.x[hook] <= low);
}

bool LetterT::find_right_edge() {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  const POLYLINE& line = R.poly;
  right_top_ = last_up_to(line, bar_bottom_);
  // A short convex side close to the edge is not searched, so it counts as having no stub.
  if (line.vertices >= 4 || !convex(line) || mean_height(line) >= W >> 2) right_ = find_stub(R, right_top_);
  if (right_.found) {
    // Keeps a stub's last vertex out of the stem if the next one follows within three rows of the
    // bar. The line after does the reverse and takes in a long piece left between stub and stem.
    if (right_.last == right_top_ && line.x[right_top_ + 1] - bar_bottom_ < 3) ++right_top_;
    if (right_top_ > right_.last + 1 && line.dx[right_top_ - 1] > (15 * H + 49) >> 7) --right_top_;
  } else if (!may_lack_right_stub()) {
    return false;
  }
  if (right_top_ == line.pieces) return false;

  hook_ = start_of_hook(line, right_top_);
  if (!right_.found && (hook_ == 0 || segment_straight_angle(R, 0, hook_) == 0)) return false;
  right_bottom_ = hook_ != 0 ? hook_ : line.pieces;
  // The longest piece is the last one and was cut off as a hook, so it goes back to the stem.
  // hook_ keeps its value, and right_bottom_ can therefore lie behind it.
  if (right_bottom_ == polyline_longest_piece(line) && right_bottom_ + 1 == line.pieces &&
      line.dx[right_bottom_ - 1] < frac(H, 15))
    ++right_bottom_;
  const int middle = (line.y[right_top_] + line.y[right_bottom_]) >> 1;
  // Compares the edge with its chord. Ends at 6 and 10 have the middle 8, so a mean of 13 with W =
  // 21 is off by 25 per cent and fails.
  return pct(std::abs(mean_height(line, right_top_, right_bottom_) - middle), W - 1) <= 20;
}

bool LetterT::measure_stem() {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  stem_row_ = (R.poly.x[right_top_] + R.poly.x[right_bottom_]) >> 1;
  // The distance between the outer columns, one less than the number of pixels: W = 20 with 8 on
  // the left and 7 on the right gives 4. The arm formulas rely on this.
  stem_ = W - L.values[stem_row_] - R.values[stem_row_] - 1;
  if (stem_ > H >> 1) return false;
  const int level = bar_top_ >> 1;
  const int first = prof_first_le(T.poly.y, 0, T.poly.pieces, level);
  const int last = prof_last_le(T.poly.y, 0, T.poly.pieces, level);
  const int top = (T.poly.x[last] - T.poly.x[first] - 1) * kSub;
  // Above the bar the letter may not be much broader than its stem. Both limits must be passed, so
  // one pixel of excess is forgiven on thin stems: a stem of 5 with a top of 7 fails.
  if (top - kSub * stem_ > kSub && top > 6 * kSub * stem_ / 5) return false;

  const POLYLINE& line = L.poly;
  const int end = R.poly.x[right_bottom_];
  const int before = last_up_to(line, end);
  const int behind = first_from(line, end);
  // Takes the vertex whose row is nearer to the end of the right edge, and the upper one on a tie.
  left_bottom_ = behind >= 0 && line.x[behind] - end < end - line.x[before] ? behind : before;
  if (left_bottom_ < left_top_) return false;
  // An edge needs at least one piece. find_left_edge has ruled out the last vertex as a start, so
  // the step stays within the line.
  if (left_bottom_ == left_top_ ||
      (left_bottom_ == polyline_longest_piece(line) && line.dx[left_top_] <= frac(H, 19))) {
    ++left_bottom_;
  } else if (left_bottom_ == line.pieces && left_bottom_ > left_top_ + 1 && line.turn[left_bottom_ - 1] > 0) {
    --left_bottom_;
  }
  return true;
}

bool LetterT::has_upright_stem() {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  left_angle_ = angle(L.poly, left_top_, left_bottom_);
  if (left_angle_ < -30 || left_angle_ > 20) return false;
  if (std::abs(left_angle_ - mean_slope(L.poly, left_top_, left_bottom_)) > 10) return false;
  // Below the stem the left side must not swing outwards more than the stem itself does.
  if (left_bottom_ < L.poly.pieces && mean_slope(L.poly, left_bottom_, L.poly.pieces) < left_angle_) return false;

  const bool runs_through = !right_.found || (right_.first == 1 && right_.last == 1);
  const int right_start = runs_through ? 0 : right_top_;
  right_angle_ = angle(R.poly, right_start, right_bottom_);
  if (right_angle_ < -20 || right_angle_ > 30) return false;
  // Parallel edges have opposite angles and cancel out: -12 and 12 give 0. A large sum means that
  // the stem tapers or widens.
  if (left_angle_ + right_angle_ < -20 || left_angle_ + right_angle_ > 26) return false;

  // Columns are twice those of the centre at first
  const auto point = [&](int left, int right) {
    return AxisPoint{(L.poly.x[left] + R.poly.x[right]) >> 1, L.poly.y[left] - R.poly.y[right] + W - 1};
  };
  top_ = point(left_top_, right_start);
  bottom_ = point(left_bottom_, right_bottom_);
  // Rows are doubled here because the columns still are, or the angle would be wrong. Only then
  // are the columns scaled, so a doubled 20 becomes 160, which is column 10.
  angle_ = vector_angle(2 * top_.row, top_.column, 2 * bottom_.row, bottom_.column);
  top_.column *= kSub / 2;
  bottom_.column *= kSub / 2;
  return !starts_at_right_edge_ || angle_ < -7;
}

/// Whether the steps in and out of a stub even out, weighted by their slopes.
bool LetterT::balances(const POLYLINE& line, const Stub& stub, int most) const {
  // Reads the vertices before and behind the stub, so both have to exist. A step from 6 to 2 at
  // -45 gives -180 and one from 2 to 7 at 50 gives 250, which leaves 70.
  const int sum = (line.y[stub.first - 1] - line.y[stub.first]) * line.angle[stub.first - 1] +
                  (line.y[stub.last + 1] - line.y[stub.last]) * line.angle[stub.last];
  return std::abs(sum) <= most;
}

bool LetterT::has_even_arms() const {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  const bool leans = left_angle_ < -10;
  constexpr int kTwoPixels = 2 * kSub;
  const bool differ = std::abs(left_arm_ - right_arm_) >= kTwoPixels;
  // With no right stub the arms are compared only if there is a left one, and then only a long
  // left arm that differs by two pixels or more fails.
  if (!right_.found) return !left_.found || !differ || left_arm_ <= frac(W, 816);

  if (R.poly.angle[right_.last] < 1 || !balances(R.poly, right_, leans ? 340 : 300)) return false;
  for (int k = right_.first - 1; k >= 1; --k)
    if (R.poly.turn[k] > 0 && R.poly.angle[k] > right_angle_ + 20) return false;
  if (!left_.found)
    return right_arm_ <= frac(H, 816) || left_top_ == 0 || left_bottom_ >= L.poly.pieces || right_.first >= 2;

  if (!balances(L.poly, left_, leans ? 750 : 650)) return false;
  const int right_bend = right_angle_ - mean_slope(R.poly, 0, right_.first - 1);
  if (hook_ == 0) {
    if (left_.first - 1 > 0) {
      if (left_angle_ - mean_slope(L.poly, 0, left_.first - 1) >= 11 && right_bend < -10) return false;
    } else if (right_bend < -25) {
      return false;
    }
  }
  // The right arm may be much the shorter one only if the left side has a sharp turn above the
  // stem.
  return !differ || frac(left_arm_, 38) <= right_arm_ || prof_min(L.poly.turn, 1, std::max(left_top_ - 1, 1)) <= -45;
}

bool LetterT::has_arms() {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  const int first = prof_first_le(T.poly.y, 0, T.poly.pieces, stem_row_);
  const int last = prof_last_le(T.poly.y, 0, T.poly.pieces, stem_row_);
  const Tip left{kSub * T.poly.x[first], T.poly.y[first]};
  Tip right{kSub * (W - T.poly.x[last] - 1), T.poly.y[last]};
  const int gap = R.poly.y[right_.last];
  // Seen from above, the tip can hide a stub that reaches further out below it. The stub then
  // replaces the tip.
  if (right_.found && kSub * gap < right.distance) {
    right = {kSub * gap, R.poly.x[right_.last]};
    for (int row = right.row - 1; gap != 0 && row <= R.poly.x[right_.last] + 1; ++row) {
      // The polyline may miss a pixel. If ink lies one column further out in a row next to the
      // vertex, the tip is one pixel nearer to the edge. A gap of 0 has no such column and skips
      // the search.
      if (!G.has_ink_at(row, W - gap)) continue;
      right = {right.distance - kSub, row};
      break;
    }
  }
  left_arm_ = left_arm(left);
  right_arm_ = right_arm(right);
  return has_even_arms();
}

bool LetterT::has_foot() {
  const auto& [H, W, G, Gt, L, R, T, B] = view_;
  const int rows = std::max(2, (13 * H + 51) >> 7);
  // The foot is searched in the last two to four rows: H = 40 gives 4, and larger results are cut
  // to 4.
  const int first_row = rows < 5 ? H - rows : H - 4;
  const int first = prof_first_le(B.poly.y, 0, B.poly.pieces, H - stem_row_);
  const int last = prof_last_le(B.poly.y, 0, B.poly.pieces, H - stem_row_);
  // Takes whichever reaches further out, the tip seen from below or the nearest point of the last
  // rows.
  const auto nearest = [&](const SIDE_PROFILE& side, int column, int row) {
    const int tip = prof_argmin(side.values, first_row, H - 1);
    return column < side.values[tip] ? Tip{kSub * column, row} : Tip{kSub * side.values[tip], tip};
  };
  const int left = left_arm(nearest(L, B.poly.x[first], H - B.poly.y[first] - 1));
  const int right = right_arm(nearest(R, W - B.poly.x[last] - 1, H - B.poly.y[last] - 1));

  // A foot that stands out to the left by a pixel or more must not lean outwards more than the
  // stem.
  if (left >= kSub) {
    const bool ends_there = left_bottom_ == L.poly.pieces;
    if ((ends_there ? left_angle_ : mean_slope(L.poly, left_bottom_, L.poly.pieces)) <
        (ends_there ? angle_ : left_angle_))
      return false;
  }
  if (left_.found && right_.found) {
    if ((hook_ == 0 || (right < 30 && left < 30)) && most_ink_ >= (96 * H - 32) >> 7 &&
        R.poly.x[right_.last] > (51 * H + 13) >> 7)
      return false;
    if (right < frac(right_arm_, 51) && segment_straight_angle(R, right_top_, R.poly.pieces) == 0) return false;
  } else if (left_.found) {
    // The hook has to make up for the missing right stub with at least half the left arm's length:
    // 40 for an arm of 80.
    if (right < left_arm_ >> 1) return false;
  } else if (right_.found && right < frac(right_arm_, 51)) {
    return false;
  }
  const int top_first = prof_first_le(T.poly.y, 0, T.poly.pieces, stem_row_);
  const int top_last = prof_last_le(T.poly.y, 0, T.poly.pieces, stem_row_);
  // A flat top right at the upper edge is refused. It has to slope or lie some rows lower.
  return mean_abs_slope(T.poly, top_first, top_last) >= 10 || mean_height(T.poly, top_first, top_last) >= 3;
}

}  // namespace

// Walks from a peak towards one end while the values do not rise and answers the first vertex with
// the lowest value. If the neighbour is higher, that is the peak itself.
int peak_end(const POLYLINE& line, int peak, int step) {
  const int edge = step < 0 ? 0 : line.pieces;
  int found = peak;
  int least = line.y[peak];
  int k = peak;
  for (; k != edge; k += step) {
    const int next = k + step;
    if (line.y[next] > least) break;
    const int length = std::abs(line.x[next] - line.x[k]);
    // A level stretch longer than the way from the peak ends the walk, so a later small dip on the
    // stem is not taken for the peak's end.
    if (k != peak && line.y[next] == least && length > std::abs(line.x[k] - line.x[peak])) break;
    if (line.y[next] < least) {
      least = line.y[next];
      found = next;
    }
  }
  if (k == edge && least >= 2) return edge;
  const bool is_inside = found != peak && found - step != peak;
  // A last fall of just one is ignored: after 10, 6, 5 the answer is the vertex with 6.
  return is_inside && line.y[found - step] - 1 == least ? found - step : found;
}

// Answers the last vertex behind from that does not bend inwards, or 0 for none. A found vertex
// lies behind from, so for a from of 0 or more it cannot be mistaken for none.
int start_of_hook(const POLYLINE& line, int from) {
  int k = line.vertices - 2;
  if (from >= k) return 0;
  while (k > from && line.turn[k] >= 1) --k;
  // Two outward turns with a short piece between them are one bend, and the hook starts at the
  // upper one.
  if (k > from + 1 && line.turn[k - 1] < 0 && line.dx[k - 1] <= frac(line.dx[k - 2], 51)) --k;
  return k == from ? 0 : k;
}

int sisits_rule01(ShapeContext& shape) {
  const GlyphView view = view_of(shape);
  if (!has_runs_of_t(view) || !has_closed_ends(view) || !has_single_stem(view)) return kRejected;
  // This form is accepted without LetterT, and rule_variant stays as it was.
  if (is_plain_t(view)) return 't';
  if (pct(view.G.ink(1), view.W) > 75) return kRejected;
  LetterT letter(view);
  if (!letter.judge()) return kRejected;
  if (!letter.has_hook()) shape.rule_variant = 2;
  return 't';
}

}  // namespace tevk
