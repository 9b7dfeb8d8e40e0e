/*
 * Decides whether a glyph is a single upright or leaning stroke, and which of characters such as
 * 'l', 'I', '1', 'i', '|', '/' or a square bracket it may be. VerticalStroke::judge first tests
 * the source glyph and finds the stem, then shears a leaning stroke upright, measures four arms
 * beside the stem and chooses by the set of arms that stand out. Steps read fields that earlier
 * ones set, so they cannot be swapped freely. From set_upright on, view_ supplies the geometry,
 * which may be that of the upright copy, while run counts still come from source_.
 */
#include <algorithm>
#include <array>
#include <cstdlib>
#include <optional>

#include "engine/sisits/rule_notation.h"

namespace tevk {
namespace {

constexpr int kStroke = any_of("lI1");
constexpr int kNoCapital = any_of("l1");

/// Arms of much the same length.
bool similar(int a, int b) {
  const int difference = std::abs(a - b);
  // 205 of 128 parts is about 1.6 times. 4 and 7 are similar, as they differ by 3 and 2 * 4 >= 7;
  // 5 and 9 differ by 4, and 9 exceeds 1.6 * 5 = 8, so they are not.
  const bool is_far = difference > 3 && (frac(a, 205) < b || frac(b, 205) < a);
  return !is_far && (difference <= 2 || (2 * a >= b && 2 * b >= a));
}

/// A sharp turn between two shares of the height, in percent: below 0 for one towards the side, 0 for one away from it,
/// 1 for none.
int sharp_turn(const POLYLINE& line, int from, int to, int height) {
  const auto row = [height](int percent) { return frac(height, (percent * 128 + 50) / 100); };
  const int last = last_up_to(line, row(to));
  // The first turn above 35 degrees decides, and later ones are not looked at. The two pieces
  // around it must together move sideways by at least 4 pixels, so that small steps of the raster
  // do not count.
  for (int k = std::max(first_from(line, row(from)), 0); k <= last; ++k)
    if (std::abs(line.turn[k]) > 35 && std::abs(line.dy[k]) + std::abs(line.dy[k - 1]) > 3)
      return std::min(line.turn[k], 0);
  return 1;
}

/// The rows where the ink is thin under the dot of an 'i': the row, 0 for none, below 0 when they speak against a plain
/// stroke.
int gap_below_dot(const POLYLINE& ink, int height, int width) {
  if (ink.vertices < 5) return 0;
  // The sharpest upward turn of the row widths is a neck, where the ink gets wider again. If it
  // lies further down than 35 percent of the height, the search is repeated above it, where the
  // gap under a dot would be.
  int k = prof_argmax(ink.turn, 1, ink.pieces - 1);
  if (k < 2) return 0;
  const int place = pct(ink.x[k], height - 1);
  const int end = ink.x[std::min(k + 1, ink.pieces)];
  if (place >= 20 && pct(end, height - 1) < 56) {
    if (place > 35) k = prof_argmax(ink.turn, 1, k - 1);
    // Behind the neck the ink has to grow by at least 2 columns and by 40 percent of the glyph's
    // width, the step from the gap to the stem.
    if (k < 2 || ink.turn[k] < 30 || (ink.turn[k] < 50 && ink.turn[k + 1] > -20) || ink.dy[k] < 2 ||
        pct(ink.dy[k], width - 1) < 40)
      return 0;
    return pct(ink.x[k], width - 1) < 201 ? ink.x[k] : 0;
  }
  // A neck with under 28 percent of the width that follows, yet in no place for a dot, speaks
  // against a plain stroke.
  return place > 10 && pct(ink.y[k], ink.y[k + 1]) < 28 ? -1 : 0;
}

/// A spur on the left between two rows.
bool has_spur(const POLYLINE& line, int from, int to) {
  const int last = last_up_to(line, to);
  for (int k = std::max(first_from(line, from), 0); k <= last; ++k)
    if (line.turn[k] > 100 && std::abs(line.dy[k]) + std::abs(line.dy[k - 1]) >= 4 && line.turn[k - 1] < -40 &&
        line.turn[k + 1] < -40 && line.x[k - 1] > from)
      return true;
  return false;
}

/// A flat top over the whole width, and a foot right of the middle.
bool is_like_7(const GlyphView& view) {
  const auto& [H, W, G, Gt, L, R, T, B] = view;
  const POLYLINE& top = T.poly;
  const PolylineStretch bar = within(top, 0);
  if (bar.first > 1 || bar.last + 1 < top.pieces || bar.last - bar.first != 1 || pct(top.y[0], H) > 12 ||
      pct(top.y[top.pieces], H) > 12 || pct(bar.length, W) < 85)
    return false;
  const PolylineStretch foot = within(B.poly, 2);
  const int middle = (B.poly.x[foot.first] + B.poly.x[foot.last]) >> 1;
  // The middle of the foot may lie from 40 to 57 percent of the width, and the foot must be
  // shorter than 30 percent of the bar.
  return middle >= frac(W, 51) && middle <= frac(W, 73) && bar.length > foot.length &&
         pct(foot.length, bar.length) < 30;
}

/// Tells what a single stroke is by what sticks out of it.
class VerticalStroke {
 public:
  // view_ points at a member of the same object, so a copy of the object would still refer to the
  // old one. Build it and use it in place.
  explicit VerticalStroke(ShapeContext& shape) : shape_(shape), source_(view_of(shape)), view_(&source_) {}

  int judge() {
    if (!has_runs_of_stroke() || !has_straight_edges() || !has_plain_ends() || is_bent()) return kRejected;
    if (!find_stem() || !set_upright() || !has_even_stem()) return kRejected;
    measure_arms();
    if (!count_arms() || !has_plain_ink()) return kRejected;
    bar_ = judge_bar();
    // A sharp notch on the right leaves only one reading, so the set of arms is not consulted.
    if (has_right_notch_) return is_notched_1() ? '1' : kRejected;
    return decide(arm_mask_);
  }

 private:
  // The values are both indices into arms_ and bit numbers in arm_mask_, where they weigh 1, 2, 4
  // and 8. The bindings that unpack arms_ rely on this order as well.
  enum Arm { top_left, bottom_left, top_right, bottom_right };
  enum class Bar { none, faint, clear };

  bool has_runs_of_stroke();
  bool has_straight_edges();
  bool has_plain_ends();
  bool is_bent() const;
  bool find_stem();
  bool set_upright();
  bool has_even_stem() const;
  void measure_arms();
  bool count_arms();
  bool has_plain_ink() const;
  Bar judge_bar() const;
  bool is_notched_1() const;

  int decide(int arms);
  int plain_stroke();
  int flag();
  int left_arms();
  int cross_arms(int arms);
  int three_arms();
  int right_arms();
  int feet();
  int all_arms();
  int finish() const;
  /// A bar through the stroke belongs to another letter.
  int unless_barred(int answer) const { return bar_ == Bar::none ? answer : kRejected; }

  // White inside the row counts too, so the result is the width of the ink only where the row has
  // a single run.
  int width_of_row(const GlyphView& view, int row) const { return view.W - view.L.values[row] - view.R.values[row]; }
  /// The row down to which the top-left arm reaches.
  int flag_end() const { return view_->T.poly.y[flag_vertex_]; }

  ShapeContext& shape_;
  const GlyphView source_;
  std::optional<GlyphView> upright_;
  const GlyphView* view_;  // the upright copy when the stroke leans

  bool has_gap_ = false;   // between dot and stem, or in the middle of a bar
  bool has_flag_ = false;  // rows of two runs above, or below
  bool has_foot_ = false;
  bool has_left_hook_ = false;
  bool has_right_notch_ = false;
  int signature_ = 0;  // of the rows' runs
  PolylinePeaks top_dents_;
  int top_dent_ = 0;  // how far the last one is from the top

  int stem_ = 0;  // width
  int left_ = 0;  // columns
  int right_ = 0;
  int first_row_ = 0;  // of the stem alone
  int last_row_ = 0;
  int below_flag_ = 0;  // the first row counted
  int slant_ = 0;

  // Columns by which the ink passes the stem at each corner; below 0 where it ends short of the
  // stem's edge.
  std::array<int, 4> arms_{};
  int arm_mask_ = 0;  // a bit each
  int flag_vertex_ = 0;
  bool is_sloped_flag_ = false;
  int longest_ = 0;  // arms
  int shortest_ = 0;
  Bar bar_ = Bar::none;
};

bool VerticalStroke::has_runs_of_stroke() {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  has_gap_ = G.share(0) != 0;
  // Rows without ink are accepted only if their mean position is at 47 to 53 percent, as in a
  // broken bar.
  if (H < 6 || Gt.share(0) != 0 || (has_gap_ && (G.mean(0) < 47 || G.mean(0) > 53))) return false;
  if (G.share(1) < 60 || G.mean(1) < 30 || G.mean(1) > 65 || G.share(2) > 40 || G.share(3) > 10 || Gt.share(3) > 40 ||
      G.share(4) != 0 || Gt.share(4) != 0)
    return false;
  signature_ = direction_signature(G.row_crossings, 2);
  // Octal literals whose digits spell the sequence of runs: one, one then two, or one, two and one
  // again. In the last case the mean position of the double rows tells a foot from a flag.
  if (signature_ != 01 && signature_ != 012 && signature_ != 0121) return false;
  has_foot_ = signature_ == 012 || (signature_ == 0121 && G.mean(2) > 50);
  has_flag_ = signature_ == 0121 && !has_foot_;
  return pct(width_of_row(source_, frac(H, 70)), H) <= 40;
}

bool VerticalStroke::has_straight_edges() {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  const int left = prof_argmax(L.poly.dx, 0, L.poly.pieces);
  const int right = prof_argmax(R.poly.dx, 0, R.poly.pieces);
  const bool by_right = R.poly.dx[right] > L.poly.dx[left];
  const int length = by_right ? R.poly.dx[right] : L.poly.dx[left];
  // Angles are measured away from each side, so one lean has opposite signs on the two edges. The
  // left one is negated to make a lean to the right positive.
  const int slant = by_right ? R.poly.angle[right] : -L.poly.angle[left];
  if (length < frac(H, 51) || slant < -10 || slant > 25) return false;
  const int place = pct(L.poly.x[1], H);
  if (L.poly.vertices == 3 && place >= 21 && place <= 65 && L.poly.turn[1] > 23) return false;
  has_left_hook_ = L.poly.x[1] < H >> 2 && L.poly.turn[1] < -20 && L.poly.angle[0] < -10;
  return true;
}

bool VerticalStroke::has_plain_ends() {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  top_dents_ = bays(T);
  for (int i = 0; i < top_dents_.count; ++i) {
    // The ground of a dent may lie 2 rows down at most, or else at half the height or below: in 30
    // rows, 10 rejects and 15 passes. top_dent_ keeps the value of the last dent.
    top_dent_ = T.poly.y[top_dents_.at[i]];
    if (top_dent_ > 2 && 2 * top_dent_ < H) return false;
  }
  if (pct(depth_of_bays(B), H - 1) > 33) return false;
  if (prof_first_le(R.poly.angle, 1, last_up_to(R.poly, H >> 1) - 1, -56) >= 0) return false;
  const int turn = sharp_turn(R.poly, 30, has_foot_ ? 50 : 60, H);
  // A turn beyond -64 passes here but commits judge to is_notched_1. One from -36 to -64 rejects,
  // and one away from the side needs the gap of a broken bar.
  has_right_notch_ = turn < -64;
  return turn < -64 || turn > 0 || (has_gap_ && turn == 0);
}

/// Both edges bend the same way, as those of a parenthesis.
bool VerticalStroke::is_bent() const {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  const auto centre = [&](int row) { return (L.values[row] - R.values[row] + W) >> 1; };
  const int axis = vector_angle(2, centre(2), H - 3, centre(H - 3));
  if (L.poly.vertices < 3 || R.poly.vertices < 3) return false;
  const auto bulges = [](const SIDE_PROFILE& out, const SIDE_PROFILE& in) {
    return prof_max(out.poly.turn, 1, out.poly.pieces - 1) < 50 &&
           prof_min(in.poly.turn, 1, in.poly.pieces - 1) >= -49 && depth_of_bays(out) == 0;
  };
  for (const auto& [p, q] : {std::pair(&L.poly, &R.poly), std::pair(&L.poly_c, &R.poly_c)}) {
    if (p->vertices + q->vertices < 5) continue;
    const bool is_arc = convex(*p) && concave(*q) ? bulges(L, R) : convex(*q) && concave(*p) && bulges(R, L);
    // Both edges together must stray from the axis by more than 15 while their mean slopes stay
    // within 5 of it: curved, but standing on the axis. The right edge is compared with -axis
    // because its angles have the opposite sign.
    if (is_arc && mean_slope_dev(*p, axis) + mean_slope_dev(*q, -axis) > 15 && std::abs(mean_slope(*p) - axis) < 6 &&
        std::abs(mean_slope(*q) + axis) < 6)
      return true;
  }
  return false;
}

/// By the width that most rows have.
bool VerticalStroke::find_stem() {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  // Counts the rows by width and takes the commonest, so arms and serifs that cover few rows do
  // not disturb the result.
  std::array<int, kMaxGlyphRows + 1> rows_of_width{};
  last_row_ = frac(H, 109);
  bool counts = !has_flag_;
  bool is_first = has_flag_;
  int doubles = 0;
  for (int row = 0; row < H; ++row) {
    doubles = G.runs(row) == 2 ? doubles + 1 : 0;
    // Three double rows in succession mark a flag or a foot. After a flag the counting starts, at
    // a foot it ends: double rows 20 to 22 give last_row_ 19.
    if (doubles == 3) {
      counts = true;
      if (has_foot_) {
        last_row_ = row - 3;
        break;
      }
    }
    if (!counts || G.runs(row) != 1) continue;
    if (is_first) below_flag_ = row;
    is_first = false;
    const int width = width_of_row(source_, row);
    if (width < 1) return false;
    ++rows_of_width[width];
  }
  // On a tie the narrower width wins. If no row was counted, this yields width 1 with 0 rows,
  // which the minimum of 1 row below turns down.
  stem_ = static_cast<int>(std::max_element(rows_of_width.begin() + 1, rows_of_width.end()) - rows_of_width.begin());
  if (rows_of_width[stem_] < std::max(frac(H, 19), 1)) return false;

  const int start = has_flag_ ? below_flag_ : frac(H, 19);
  // Both ends move inwards to rows of exactly the stem's width, because set_upright takes the
  // slant from the left edge at these two rows.
  first_row_ = start;
  while (first_row_ < last_row_ && width_of_row(source_, first_row_) != stem_) ++first_row_;
  if (first_row_ > H >> 1) last_row_ = H - 3;
  while (last_row_ > start && width_of_row(source_, last_row_) != stem_) --last_row_;
  return last_row_ - first_row_ >= frac(H, 26);
}

bool VerticalStroke::set_upright() {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  slant_ = -vector_angle(first_row_, L.values[first_row_], last_row_, L.values[last_row_]);
  if (slant_ < -10 || slant_ > 25) return false;
  // In the upper half, a left edge near its side together with a right edge far from its own is
  // taken for an arm, and then the glyph is not sheared.
  const bool has_arm = prof_min(L.poly.y, 0, last_up_to(L.poly, H >> 1)) < 2 &&
                       prof_max(R.poly.y, 1, last_up_to(R.poly, H >> 1)) > frac(W, 45);
  if (slant_ > 3 && !has_arm) {
    shape_.rule_slant = slant_;
    SISITS_GLYPH& sheared = shape_.scratch_glyph;
    glyph_shear_64(sheared, G, slant_);
    if (sheared.is_empty()) return false;
    glyph_transpose(shape_.scratch_glyph2, sheared);
    side_profiles_build(sheared);
    side_profiles_build(shape_.scratch_glyph2);
    view_ = &upright_.emplace(view_of(sheared, shape_.scratch_glyph2));

    // Shearing may halve the scale, and the rows have to follow: with one halving, row 30 becomes
    // 15.
    const int halvings = sheared.scale - G.scale;
    first_row_ >>= halvings;
    last_row_ = std::min(last_row_ >> halvings, sheared.height - 1);
    std::array<int, kMaxGlyphRows + 1> rows_of_width{};
    for (int row = first_row_; row <= last_row_; ++row)
      if (const int width = width_of_row(*view_, row); width > 0) ++rows_of_width[width];
    stem_ = static_cast<int>(std::max_element(rows_of_width.begin(), rows_of_width.end()) - rows_of_width.begin());
  }
  // left_ averages the rows that have exactly the stem's width. right_ is the last column of the
  // stem itself, hence the - 1.
  int sum = 0;
  int rows = 0;
  for (int row = first_row_; row <= last_row_; ++row) {
    if (width_of_row(*view_, row) != stem_) continue;
    sum += view_->L.values[row];
    ++rows;
  }
  left_ = div_round_or_self(sum, rows);
  right_ = left_ + stem_ - 1;
  return true;
}

/// The ink of the rows shows neither a neck nor a wide place that ends in the foot.
bool VerticalStroke::has_even_stem() const {
  const SISITS_GLYPH& G = source_.G;
  const POLYLINE& ink = G.ink_poly();
  if (stem_ > 3) {
    const int margin = frac(G.height, 13);
    const int first = first_from(ink, margin);
    const int last = last_up_to(ink, G.height - margin);
    if (first <= last && 3 * prof_min(ink.y, first, last) < stem_) return false;
  }
  const int H = view_->H;
  const int thinnest = lowest(ink);
  if (thinnest != 0 && ink.y[thinnest] <= 2 && ink.turn[thinnest] >= 91 && ink.x[thinnest] < frac(H, 51) &&
      ink.x[thinnest + 1] - ink.x[thinnest - 1] < frac(H, 26) && pct(ink.dy[thinnest], view_->W) > 35)
    return false;
  const int widest = prof_argmax(ink.y, first_from(ink, std::max(below_flag_, G.height >> 1)), ink.pieces);
  const int half = prof_first_le(ink.y, widest, ink.pieces, ink.y[widest] >> 1);
  // A wide place in the lower half that falls to half its width before 90 percent of the height,
  // by more than 3 columns, is not the foot of a stroke.
  if (half > 0 && pct(ink.x[half], G.height - 1) < 90 && ink.y[widest] - ink.y[half] > 3) return false;
  if (!has_flag_) return true;
  // Climbs from 60 percent of the height, just left of the stem, to where the flag joins it. That
  // place may not lie below the mean position of the double rows.
  const int end = glyph_edge_scan(view_->G, {frac(H, 77), left_ - 1}, EdgeScan::up).row;
  return pct(end, H) <= G.mean(2);
}

void VerticalStroke::measure_arms() {
  const auto& [H, W, G, Gt, L, R, T, B] = *view_;
  const int low = frac(H, 26);
  // With a flag the limit is 60 percent of the height instead of 40, so that a tip hanging low is
  // still reached.
  flag_vertex_ = prof_first_le(T.poly.y, 0, T.poly.pieces, frac(H, has_flag_ ? 77 : 51));
  arms_[top_left] = left_ - T.poly.x[flag_vertex_];
  arms_[bottom_left] = left_ - B.poly.x[prof_first_le(B.poly.y, 0, B.poly.pieces, low)];
  arms_[top_right] = T.poly.x[prof_last_le(T.poly.y, 0, T.poly.pieces, low)] - right_;
  arms_[bottom_right] = B.poly.x[prof_last_le(B.poly.y, 0, B.poly.pieces, has_flag_ ? frac(H, 38) : low)] - right_;
  // Three bits for each arm, cut to the range 0 to 7: arms of 3, 0, 5 and 9 give 3 + 0 + 5 * 64 +
  // 7 * 512 = 3907.
  for (int i = 0; i < 4; ++i) shape_.rule_extra |= std::clamp(arms_[i], 0, 7) << 3 * i;

  if (H > 3 * W) return;
  const int slope = mean_slope(T.poly, prof_first_le(T.poly.y, 0, T.poly.pieces, H >> 1),
                               prof_last_le(T.poly.y, 0, T.poly.pieces, low));
  is_sloped_flag_ = slope < -14;
  const int arm = arms_[top_left];
  if (slope < 0 && (arm >= 3 || arm >= stem_))
    shape_.rule_extra |= std::clamp(div_round_or_self(-slope * arm, stem_), 0, 15) << 12;
}

/// Notes which arms stand out.
bool VerticalStroke::count_arms() {
  longest_ = static_cast<int>(std::max_element(arms_.begin(), arms_.end()) - arms_.begin());
  shortest_ = static_cast<int>(std::min_element(arms_.begin(), arms_.end()) - arms_.begin());
  const int most = arms_[longest_];
  const int least = arms_[shortest_] == -1 ? 0 : arms_[shortest_];
  if (least < -2) return false;
  if (most - least < 3) {
    // Arms within 2 columns of one another are judged as a group: they all count if the shortest
    // has 3 columns, otherwise none does.
    arm_mask_ = least > 2 ? 15 : 0;
    return true;
  }
  const int limit = std::min({frac(view_->H, 19), frac(stem_, 38), frac(view_->W, 38)});
  // An arm also needs about 35 percent of the longest one. Arms of 6, 0, 1 and 3 with a limit of 2
  // set bits 0 and 3, the mask 9.
  for (int i = 0; i < 4; ++i)
    if (arms_[i] >= 2 && arms_[i] > limit && arms_[i] >= frac(most, 45)) arm_mask_ |= 1 << i;
  return true;
}

bool VerticalStroke::has_plain_ink() const {
  const POLYLINE& ink = source_.G.ink_poly();
  const bool is_plain = arm_mask_ == 0 && gap_below_dot(ink, view_->H, view_->W) < 1;
  if (!has_flag_ && !has_foot_ && !is_plain) {
    const int neck = prof_argmin(ink.y, 1, first_from(ink, flag_end()));
    const int width = ink.y[neck];
    if (neck > 0 && ((arm_mask_ > 4 && width + 4 <= ink.y[neck + 1]) ||
                     (width + 2 < ink.y[neck + 1] && width + 1 < ink.y[neck - 1])))
      return false;
  }
  return !has_spur(view_->L.poly, flag_end(), frac(view_->H, 77));
}

VerticalStroke::Bar VerticalStroke::judge_bar() const {
  const POLYLINE& ink = source_.G.ink_poly();
  const int H = view_->H;
  const int widest = prof_argmax(ink.y, 0, last_up_to(ink, H >> 1));
  const int row = ink.x[widest];
  const int width = ink.y[widest];
  // With a stem of 7, a row of 9 is still no bar since 63 <= 63, but one of 10 can be.
  if (row < frac(H, 13) || row > frac(H, 51) || width == 0 || H / width >= 6 || 7 * width <= 9 * stem_)
    return Bar::none;
  // From 20 percent of the height down, a wide row is a bar without further questions. Higher up
  // it may be only the arms at the top, so these are asked first.
  if (row >= frac(H, 26)) return Bar::clear;
  const bool has_left_foot = arms_[bottom_left] >= 1;
  const bool has_right_arm = arms_[top_right] >= 2;
  if ((row >= frac(H, 19) && !has_left_foot) || (row > frac(H, 13) && !has_left_foot && has_right_arm))
    return Bar::none;
  return row >= frac(H, 18) && has_right_arm ? Bar::faint : Bar::clear;
}

/// A '1' whose flag stands apart from the stem.
bool VerticalStroke::is_notched_1() const {
  const auto& [H, W, G, Gt, L, R, T, B] = source_;
  const int dent = top_dents_.at[0];
  return upright_ == std::nullopt && top_dents_.count == 1 && T.poly.x[dent] > W / 2 && T.poly_a.y[dent] > H >> 2 &&
         G.share(2) >= 26 && G.share(2) <= 39 && G.mean(2) >= 61 && G.mean(2) <= 79;
}

// Takes the set as a parameter because left_arms calls it again with the bottom-left arm alone.
// The sets 7 and 14 have no case of their own and are rejected.
int VerticalStroke::decide(int arms) {
  const int most = arms_[longest_];
  const auto& [TL, BL, TR, BR] = arms_;
  switch (arms) {
    case 0:
      return plain_stroke();
    case 1:
      return flag();
    case 2:
      if (view_->R.poly.angle[view_->R.poly.pieces - 1] >= 0 && most > stem_ >> 1) return kRejected;
      shape_.rule_variant = 2;
      return kStroke;
    case 3:
      return left_arms();
    case 4:
      if (most > stem_ >> 1) return kRejected;
      shape_.rule_variant = 2;
      return kStroke;
    case 5:
      return view_->H / view_->W < 2 || TL < 2 * TR ? kRejected : kStroke;
    case 6:
      return longest_ != bottom_left || most > 2 * stem_ || source_.G.share(2) != 0 ? kRejected : kStroke;
    case 8:
      if (bar_ != Bar::none) return kRejected;
      if (pct(view_->W, view_->H) < 45 && polyline_crossing_x(view_->L.poly, 0, 0) > 400) return 'l';
      return cross_arms(arms);
    case 9:
      return cross_arms(arms);
    case 10:
    case 11:
      return feet();
    case 12:
      return right_arms();
    case 13:
      return three_arms();
    case 15:
      return all_arms();
    default:
      return kRejected;
  }
}

int VerticalStroke::plain_stroke() {
  const auto& [TL, BL, TR, BR] = arms_;
  if (has_left_hook_ || source_.G.share(1) < 80) return kRejected;
  if (slant_ > 20) return '/';
  if ((TL >= 1 && BL >= 1 && TR < 0 && BR < 0) || bar_ == Bar::clear ||
      (bar_ == Bar::faint && TR - TL > 1 && TR >= 2 * TL))
    return kRejected;
  if ((sharp_turn(view_->L.poly, 30, 65, view_->H) < 1 && !has_gap_) || is_like_7(source_)) return kRejected;
  const auto count = std::ranges::count_if(arms_, [](int arm) { return arm > 1; });
  if (count < 2) {
    shape_.rule_variant = 2;
    // A sheared glyph is not searched for a dot. Otherwise a result other than 0 ends the
    // judgement: a row means 'i', -1 a rejection.
    const int gap = upright_ ? 0 : gap_below_dot(source_.G.ink_poly(), view_->H, view_->W);
    if (gap != 0) return gap > 0 ? 'i' : kRejected;
  }
  if (slant_ > (count >= 1 ? 12 : 10)) return any_of("lI1/");
  return has_gap_ && view_->H > 8 * view_->W ? '|' : kStroke;
}

int VerticalStroke::flag() {
  const auto& [H, W, G, Gt, L, R, T, B] = *view_;
  if (has_foot_) return kRejected;
  if (arms_[longest_] <= 2) return plain_stroke();
  if (is_sloped_flag_) return '1';
  if (upright_) {
    // The limit comes to 60 percent of the height: for 50 rows (6400 + 50) / 100 = 64, and 60 /
    // 128 of it is 30.
    const int high = prof_first_le(T.poly.y, 0, T.poly.pieces, frac((H * 128 + 50) / 100, 60));
    const int top = prof_first_le(T.poly.y, 0, T.poly.pieces, 1);
    if (pct(area(T.poly, high, top), W * W) < 10 && mean_slope(T.poly, high, T.poly.pieces) > -13) {
      const int near = prof_first_le(T.poly.y, 0, T.poly.pieces, 2);
      if (source_.H / source_.W < 3 && pct(T.poly.x[near], W) < 30 &&
          T.poly.angle[polyline_longest_piece(T.poly)] > -15)
        return kRejected;
      const POLYLINE& bottom = source_.B.poly;
      const int foot = prof_argmin_back(bottom.y, 0, bottom.pieces);
      const bool rises = foot < bottom.pieces && bottom.angle[foot] >= 21 && bottom.angle[foot] <= 39 &&
                         bottom.dx[foot] > 2 && pct(bottom.dx[foot], source_.W) >= 30;
      return rises ? kNoCapital : any_of("17");
    }
  } else if (pct(H, W) < 140) {
    return kRejected;
  }
  shape_.rule_variant = 2;
  const int start = last_up_to(L.poly, 1);
  return has_flag_ && L.poly.turn[start + 1] >= 56 && L.poly.angle[start] >= 6 ? kRejected : kNoCapital;
}

int VerticalStroke::left_arms() {
  const auto& [TL, BL, TR, BR] = arms_;
  const int most = arms_[longest_];
  if (TL > 2 * BL) return flag();
  // Only the foot matters here. The call cannot come back to this function, since decide settles
  // the set 2 itself.
  if (longest_ == bottom_left && !similar(TL, BL) && BR < 0) return decide(1 << bottom_left);
  if ((TR < 0 && BR < 0) || sharp_turn(view_->L.poly, 30, 65, view_->H) < 1) return kRejected;
  if (most < 3) return kStroke;
  if (most >= (view_->W + 1) >> 1) return kRejected;
  return most < frac(view_->W, 51) ? kStroke : any_of("l1]");
}

int VerticalStroke::cross_arms(int arms) {
  const auto& [H, W, G, Gt, L, R, T, B] = *view_;
  const int TL = arms_[top_left];
  const int BR = arms_[bottom_right];
  const int most = arms_[longest_];
  if (TL > 2 * BR) return flag();
  if (std::max(TL, BR) > (H + 2) >> 2) return kRejected;
  if (upright_) shape_.rule_variant = 4;
  if (arms == 1 << bottom_right) {
    const bool is_italic = upright_ && has_foot_;
    if (is_italic && most <= frac(W, 77)) return 'l';
    return most > stem_ ? kRejected : kStroke;
  }
  if (signature_ == 01 && stem_ < frac(TL, 96) && std::abs(TL - BR) < 3) return any_of("lZ");
  const int low = frac(H, 26);
  if (bar_ != Bar::none || L.poly.x[lowest(L.poly)] >= low) return kRejected;
  if (BR <= low) return kStroke;
  // Looks at the lowest quarter: for 30 rows, the 8 rows from row 22 on. A long arm is accepted if
  // at least 35 percent of them have two runs.
  const int from = 3 * H / 4;
  return runs_of_rows(source_.G, from, H - from, 4).bin_share[2] >= 35 ? kStroke : kRejected;
}

int VerticalStroke::finish() const {
  const auto& [TL, BL, TR, BR] = arms_;
  const int most = arms_[longest_];
  if (is_like_7(source_) || (longest_ == top_right && 2 * most > 3 * TL && 2 * most > 3 * BL)) return kRejected;
  return unless_barred(kStroke);
}

int VerticalStroke::three_arms() {
  const auto& [TL, BL, TR, BR] = arms_;
  if (longest_ == bottom_left) return unless_barred(kStroke);
  if (longest_ == bottom_right) {
    if (upright_ && bar_ == Bar::none && arms_[longest_] <= frac(view_->W, 77)) {
      shape_.rule_variant = 4;
      return 'l';
    }
    return similar(TL, BR) || similar(TR, BR) ? unless_barred(kStroke) : kRejected;
  }
  if ((TL - TR > 1 && TL >= 2 * TR) || similar(TL, BR)) return finish();
  return BR < 3 * TL || TR - BR >= 2 ? kRejected : right_arms();
}

int VerticalStroke::right_arms() {
  const auto& [TL, BL, TR, BR] = arms_;
  const int most = arms_[longest_];
  if (longest_ == bottom_right && most > frac(view_->H, 26) && !similar(TR, BR)) return kRejected;
  if (sharp_turn(view_->L.poly, 30, 65, view_->H) < 1) return kRejected;
  // Ink that sticks out on the left is noted as a faint bar, which makes both the short and the
  // long case below reject.
  if (TL - BL > 2 || (TL >= 1 && BL < 0)) bar_ = Bar::faint;
  if (most < 3) return unless_barred(kStroke);
  if (most >= (view_->W + 1) >> 1 || bar_ != Bar::none) return kRejected;
  return most < frac(view_->W, 51) ? kStroke : any_of("l1[");
}

int VerticalStroke::feet() {
  const int BL = arms_[bottom_left];
  const int BR = arms_[bottom_right];
  if (BR > frac(view_->H, 38) && !similar(BL, BR)) return kRejected;
  if ((upright_ && longest_ == top_left && arms_[longest_] <= stem_) || BL < 3 || BR < 3) return kStroke;
  // Two feet of at least 3 columns without matching arms at the top rule out the capital.
  shape_.rule_variant = 1;
  return kNoCapital;
}

int VerticalStroke::all_arms() {
  const auto& [TL, BL, TR, BR] = arms_;
  const int most = arms_[longest_];
  const int least = std::max(arms_[shortest_], 0);
  if (is_like_7(source_)) return kRejected;
  // A top-right arm of less than half the shortest other one is treated as absent, and the glyph
  // is judged by its feet.
  if (shortest_ == top_right && 2 * least < std::min({TL, BL, BR})) return feet();
  if (longest_ == top_left || longest_ == top_right) {
    // Two similar arms at the top over feet that match neither of them form a crossbar rather than
    // serifs.
    if (similar(TL, TR) && !similar(TL, BL) && !similar(TR, BR)) return kRejected;
    if (longest_ == top_right) {
      if (2 * most > 3 * TL && 2 * most > 3 * BL) return kRejected;
      if (view_->H < 24 && pct(view_->W, view_->H) >= 71) {
        const int difference = TR - BR;
        if (top_dent_ != 0 || (2 * BL <= TR && difference >= 2 && difference >= BR >> 1)) return kRejected;
      }
    }
  } else if (longest_ == bottom_right && 2 * most > 3 * BL) {
    if (source_.G.share(2) >= 16 && source_.G.mean(2) > 60) return kRejected;
    if (!similar(BR, TL) && !similar(BR, BL) && !similar(BR, TR)) return kRejected;
  }
  if (!similar(TL, TR) || !similar(BL, BR) || !similar(TL, BL) || !similar(TR, BR)) return kStroke;
  // The 4 survives only for arms under 3 columns; the answer 'I' replaces it by 1.
  if (upright_) shape_.rule_variant = 4;
  if (most < 3) return kStroke;
  shape_.rule_variant = 1;
  return 'I';
}

}  // namespace

int sisits_rule10(ShapeContext& shape) {
  // Cleared first because the steps write these two fields only on some of their paths.
  shape.rule_variant = 0;
  shape.rule_slant = 0;
  return VerticalStroke(shape).judge();
}

}  // namespace tevk
