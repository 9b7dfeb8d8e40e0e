#include "engine/decomp/clumps/alignment_scores.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/decomp/clumps/clump_lanes.h"
#include "engine/decomp/clumps/text_line_bands.h"
#include "engine/decomp/limits.h"
#include "engine/model/group_measures.h"
#include "engine/model/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kReach = 2.5;  // of the window, in sizes of the band
constexpr double kCloseRatio = 1.2;
constexpr double kLikeRatio = 1.75;
constexpr int kTallRatio = 2;
constexpr int kDecisiveScore = 6;  // from here on the neighbours' score needs no vote

// A neighbour lines up within this distance.
constexpr double kTolerancePerHeight = 0.04;
constexpr double kTolerancePerInch = 0.012;

constexpr double kCoveringShare = 0.8;  // of the band's area: a neighbour over the group itself
constexpr double kNearBand = 0.25;      // band heights
constexpr int kNearBandCost = 5;
constexpr int kTinyRatio = 40;          // band heights to one of a neighbour inside it
constexpr int kTinyRatioOfSpecks = 15;  // for those under the smallest window size

constexpr double kWidestOpener = 3.0;  // inches
constexpr double kOpenerSideRatio = 0.2;
constexpr double kOpenedHeight = 0.25;  // of the opener's

constexpr double kNearMiss = 0.5;     // window sizes beside the band
constexpr double kFarDistance = 1.7;  // heights of the group

enum Side { kLeft, kRight };
using SideSums = std::array<int, 2>;

// Thresholds are told with fractions, but what they limit are whole numbers.
int last_below(float limit) {
  const int whole = static_cast<int>(limit);
  return whole - (whole >= limit);
}
int first_above(float limit) {
  const int whole = static_cast<int>(limit);
  return whole + (whole <= limit);
}

LaneRange around(int place, int distance) { return {place - distance, place + distance}; }
/// Heights that differ from one by no more than a factor.
LaneRange like(int height, double ratio) {
  return {last_below(static_cast<float>(height / ratio)) + 1, first_above(dblmuldbl(height, ratio)) - 1};
}

I2BOX band_box(const CHAR_GROUP& clump) { return {clump.box.left, clump.band_top, clump.box.right, clump.band_bottom}; }

/// Where a neighbour stands in the row: its centre, or the end that lies in the window when the centre doesn't.
int place_in_row(const I2BOX& box, const I2BOX& window) {
  const int centre = box.centre().x;
  if (centre > window.right && box.left <= window.right) return box.left;
  if (centre < window.left && box.right >= window.left) return box.right;
  return centre;
}

/// The same for eight of them.
class RowPlaces {
 public:
  RowPlaces(const I2BOX& window, int centre, int widest)
      : window_(window.left, window.right),
        left_(all_lanes(window.left)),
        right_(all_lanes(window.right)),
        centre_(all_lanes(centre)),
        may_reach_over_(widest >= 2 * std::min(centre - window.left, window.right - centre)) {}

  struct Places {
    Lanes are_in;     // the window
    Lanes are_right;  // of the centre
  };
  Places of(const ClumpLanes& others) const {
    // Without such that reach from outside the window to its middle, any end in it will do.
    if (!may_reach_over_) return {(others.left <= right_) & (others.right >= left_), are_right(others)};
    const Lanes is_centre_in = window_.has(others.x);
    const Lanes end = others.x > centre_ ? others.left : others.right;
    return {is_centre_in | window_.has(end), (is_centre_in ? others.x : end) > centre_};
  }
  /// Told by their centres alone.
  Lanes are_right(const ClumpLanes& others) const { return others.x > centre_; }

 private:
  LaneRange window_;
  Lanes left_;
  Lanes right_;
  Lanes centre_;
  bool may_reach_over_;
};

/// Sums on either side of a group.
class LaneSides {
 public:
  void add(Lanes numbers, Lanes are_right) {
    both_ += numbers;
    right_ += numbers & are_right;
  }
  SideSums settle() {
    both_.settle();
    right_.settle();
    return {both_.total() - right_.total(), right_.total()};
  }

 private:
  LaneSum both_;
  LaneSum right_;
};

/// A group at the end of a row isn't blamed for what lies beyond it.
int joined(const SideSums& sums) {
  if (sums[kLeft] < 0 && sums[kRight] >= 0) return sums[kRight];
  if (sums[kRight] < 0 && sums[kLeft] >= 0) return sums[kLeft];
  return sums[kLeft] + sums[kRight];
}

/// Mean height of the bands that fit, in quarters; 0 when there is only the group's own.
struct BandMean {
  int sum;
  int count = 1;

  void add(const ClumpLanes& clumps, Lanes fitting) {
    if (!any_lane(fitting)) return;
    sum += sum_of(clumps.band_height & fitting);
    count -= sum_of(fitting);
  }
  int16_t mark() const { return count < 2 ? 0 : clamp_coordinate(sum / (4 * count)); }
};

/// The neighbours along the band of a group.
class BandNeighbours {
 public:
  BandNeighbours(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot)
      : grid_(grid),
        lanes_(lanes),
        slot_(slot),
        clump_(lanes.clump(slot)),
        band_(band_box(clump_)),
        window_(grid.window(band_, kReach, 0)),
        tolerance_(static_cast<float>(kTolerancePerHeight * band_.height() + kTolerancePerInch * grid.dpi())),
        places_(window_.pixels, clump_.box.centre().x, lanes.widest()) {}

  void score() {
    // All that is just above or below the band counts, also beyond the ends of the window.
    const I2BOX& page = grid_.box();
    lanes_.for_each_near(window_, {page.left, band_.top - near_, page.right, band_.bottom + near_}, *this);
    add_what_does_not_fit();
    int total = joined(points_);
    if (points_[kLeft] == 0 || points_[kRight] == 0) total *= 2;
    clump_.nbr_score = clamp_coordinate(total);
  }

  static bool passes_over(const CellBlock&, int) { return false; }
  void operator()(const ClumpLanes& others) {
    const auto [are_in, are_right_in_row] = places_.of(others);
    Lanes scored = others.without(slot_) & are_in & (others.top < bottom_) & (others.bottom > top_);
    scored &= ~lie_over_band(others, scored);
    const Lanes are_right = scored ? are_right_in_row : places_.are_right(others);
    if (any_lane(scored)) judge(others, scored, are_right);
    const Lanes misses = others.present & (just_above_.has(others.y) | just_below_.has(others.y));
    near_miss_sums_.add(misses & -kNearBandCost, are_right);
  }

  void settle() {
    points_ = point_sums_.settle();
    near_misses_ = near_miss_sums_.settle();
    small_ = small_sums_.settle();
    likes_.settle();
    misfits_.settle();
  }

 private:
  /// Those that cover most of the band.
  Lanes lie_over_band(const ClumpLanes& others, Lanes scored) const {
    const Lanes right = others.right < right_ ? others.right : right_;
    const Lanes left = others.left > left_ ? others.left : left_;
    Lanes covering{};
    for (LaneSet wide(scored & (right - left >= covering_width_)); !wide.empty(); wide.drop_first()) {
      const int lane = wide.first();
      const I2BOX& box = lanes_.box(others.first + lane);
      const int common = std::max(box.h_overlap(band_), 0) * box.v_overlap(band_);
      if (common >= dblmuldbl(kCoveringShare, band_.width() * band_.height())) covering[lane] = -1;
    }
    return covering;
  }

  /// Those whose baseline lies level with the group's. The lower one of two groups may reach below its own.
  Lanes share_baseline(const ClumpLanes& others, Lanes asked) const {
    Lanes level{};
    for (LaneSet open(asked); !open.empty(); open.drop_first()) {
      const int lane = open.first();
      CHAR_GROUP& other = lanes_.clump(others.first + lane);
      const bool other_is_lower = other.box.bottom > clump_.box.bottom;
      CHAR_GROUP& lower = other_is_lower ? other : clump_;
      const int bottom = other_is_lower ? clump_.box.bottom : other.box.bottom;
      if (lower.flags.has(GroupFlag::descends) || std::abs(group_lower_reference_row(lower) - bottom) < tolerance_) {
        level[lane] = -1;
      }
    }
    return level;
  }

  /// Gives points to neighbours; also gathers what tells whether the band holds text at all.
  void judge(const ClumpLanes& others, Lanes scored, Lanes are_right) {
    const Lanes height = others.height();
    const Lanes at_own_side = own_top_.has(others.top) | own_bottom_.has(others.bottom);
    const Lanes at_top = band_top_.has(others.top);
    const Lanes are_aligned = at_own_side | at_top | band_bottom_.has(others.bottom);

    const Lanes close = scored & close_.has(height);
    const Lanes higher = scored & ~close & (height > band_height_);
    const Lanes tall = higher & (height > tall_height_);
    const Lanes high = higher & ~tall;
    const Lanes lower = scored & ~close & ~higher;

    Lanes points = tall | (high & ((are_aligned & 4) - 2));
    if (any_lane(close)) {
      const Lanes known = at_own_side | at_top;
      points |= close & (((known | share_baseline(others, close & ~known)) & 6) - 3);
    }
    const Lanes half_as_high = lower & (height >= half_height_);
    const Lanes stick_out = lower & ((others.bottom > lowest_) | (others.top < highest_));
    const Lanes fit = lower & ~stick_out & are_aligned;
    const Lanes small = lower & ~stick_out & ~are_aligned;
    const Lanes tiny = small & ((height <= tiny_height_) | ((height <= tiny_speck_height_) & (height < kMinWindow)));
    points |= stick_out | (fit & (1 - half_as_high)) | tiny;

    point_sums_.add(points, are_right);
    likes_ += (close | high | half_as_high) & 1;
    misfits_ += (close & -2) + (high & -3) + ((lower & ~half_as_high) & 1) + (fit & half_as_high);
    if (any_lane(small)) {
      small_heights_ += sum_of(height & small);
      small_sums_.add(small & 1, are_right);
    }
  }

  /// Where misfits outweigh the text, what floats in the band or lies just beside it counts as well.
  void add_what_does_not_fit() {
    if (misfits_.total() <= 2) return;
    const int small = small_[kLeft] + small_[kRight];
    const int mean_height = small == 0 ? 0 : small_heights_ / small;
    if (mean_height <= kMinWindow / 2) {
      for (Side side : {kLeft, kRight}) points_[side] += near_misses_[side];
    } else if (likes_.total() == 0 && (points_[kLeft] < points_[kRight] || small_[kLeft] < small_[kRight]) &&
               opens_row(mean_height)) {
      points_[kLeft] += small_[kRight] - near_misses_[kLeft];
      points_[kRight] += small_[kLeft] - near_misses_[kRight];
    } else {
      for (Side side : {kLeft, kRight}) points_[side] += near_misses_[side] - small_[side];
    }
  }

  /// Whether the group stands at the start of smaller ones, as an initial or a bracket before lines does.
  bool opens_row(int height) const {
    const float widest = dblmuldbl(kWidestOpener, grid_.dpi());
    if (clump_.box.height() > widest || clump_.box.width() > widest) return false;
    const int centre = clump_.box.centre().x;
    SideSums close{};
    grid_.for_each_near(window_, [&](const FiledClump& other) {
      const I2BOX& box = other.box;
      const int x = place_in_row(box, window_.pixels);
      if (other.clump == &clump_ || box.top >= band_.bottom || box.bottom <= band_.top || x < window_.pixels.left ||
          x > window_.pixels.right) {
        return;
      }
      const Side side = x > centre ? kRight : kLeft;
      const int gap = side == kRight ? box.left - band_.right : band_.left - box.right;
      close[side] += (gap <= 2 * height) + (gap <= height);
    });
    return close[kLeft] < dblmuldbl(kOpenerSideRatio, close[kRight]) &&
           close[kRight] * height > dblmuldbl(kOpenedHeight, clump_.box.height());
  }

  const CLUMP_BUCKETS& grid_;
  const CLUMP_LANES& lanes_;
  const int slot_;
  CHAR_GROUP& clump_;
  const I2BOX band_;
  const ClumpWindow window_;
  const float tolerance_;
  const RowPlaces places_;

  // What the neighbours are compared with
  const Lanes left_ = all_lanes(band_.left);
  const Lanes right_ = all_lanes(band_.right);
  const Lanes top_ = all_lanes(band_.top);
  const Lanes bottom_ = all_lanes(band_.bottom);
  const Lanes covering_width_ = all_lanes(static_cast<int>((kCoveringShare - 0.01) * band_.width()));
  const int distance_ = last_below(tolerance_);
  const LaneRange band_top_ = around(band_.top, distance_);
  const LaneRange band_bottom_ = around(band_.bottom, distance_);
  const LaneRange own_top_ = around(clump_.box.top, distance_);
  const LaneRange own_bottom_ = around(clump_.box.bottom, distance_);
  const Lanes highest_ = all_lanes(last_below(band_.top - tolerance_) + 1);
  const Lanes lowest_ = all_lanes(first_above(band_.bottom + tolerance_) - 1);
  const int near_ = static_cast<int>(kNearBand * band_.height());
  const LaneRange just_above_{band_.top - near_, band_.top - 1};
  const LaneRange just_below_{band_.bottom + 1, band_.bottom + near_};
  const LaneRange close_ = like(band_.height(), kCloseRatio);
  const Lanes band_height_ = all_lanes(band_.height());
  const Lanes tall_height_ = all_lanes(kTallRatio * band_.height());
  const Lanes half_height_ = all_lanes((band_.height() + kTallRatio - 1) / kTallRatio);
  const Lanes tiny_height_ = all_lanes((band_.height() - 1) / kTinyRatio);
  const Lanes tiny_speck_height_ = all_lanes((band_.height() - 1) / kTinyRatioOfSpecks);

  LaneSides point_sums_;
  LaneSides near_miss_sums_;
  LaneSides small_sums_;
  SideSums points_{};
  SideSums near_misses_{};  // just above or below the band
  SideSums small_{};        // in the band, but on none of its lines
  int small_heights_ = 0;
  LaneSum likes_;
  LaneSum misfits_;  // less the neighbours that speak for text
};

/// Whether there are likes in one direction. A tall neighbour there hides them, whenever it is seen.
struct Likes {
  Lanes near{};
  Lanes far{};
  Lanes hidden{};

  void mark(CHAR_GROUP& clump, GroupFlag near_flag, GroupFlag far_flag) const {
    if (any_lane(hidden) || !any_lane(near)) return;
    clump.flags.set(near_flag);
    if (any_lane(far)) clump.flags.set(far_flag);
  }
};

/// The neighbours of like height in and around the band of a group.
class BandLikes {
 public:
  BandLikes(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot)
      : lanes_(lanes),
        slot_(slot),
        clump_(lanes.clump(slot)),
        own_(clump_.box),
        window_(grid.window(band_box(clump_), kReach, kReach)),
        places_(window_.pixels, own_.centre().x, lanes.widest()),
        is_decided_(std::abs(clump_.nbr_score) >= kDecisiveScore),
        first_row_(grid.row_of(own_.top)),
        last_row_(grid.row_of(own_.bottom)),
        bands_{own_.height()} {}

  void vote() {
    lanes_.for_each_near(window_, window_.pixels, *this);
    clump_.align_score = is_decided_ ? clump_.nbr_score : clamp_coordinate(joined(votes_));
    clump_.band_mark = bands_.mark();
    above_.mark(clump_, GroupFlag::like_above, GroupFlag::like_far_above);
    below_.mark(clump_, GroupFlag::like_below, GroupFlag::like_far_below);
  }

  /// Without a vote, a row only matters for the marks that are still open.
  bool passes_over(const CellBlock& cells, int row) const {
    if (!is_decided_ || (first_row_ <= row && row <= last_row_)) return false;
    const Likes& likes = row < first_row_ ? above_ : below_;
    return any_lane(likes.hidden) || (any_lane(likes.far) && !lanes_.has_higher(cells, row, highest_like_));
  }
  void operator()(const ClumpLanes& others) {
    const auto [are_in, are_right] = places_.of(others);
    const Lanes y = others.y, height = others.height();
    const Lanes counted = others.without(slot_) & are_in & rows_.has(y);
    const Lanes misses = counted & (just_above_.has(y) | just_below_.has(y));
    const Lanes close = close_.has(height);
    const Lanes tall = counted & like_.is_below(height);
    const Lanes like = counted & ~misses & like_.has(height);
    // Each mask is a -1.
    const Lanes votes = misses + 2 * (misses & close) - like - (like & close & same_row_.has(y)) + tall;
    vote_sums_.add(votes, are_right);

    const Lanes over = y<top_, under = y> bottom_;
    above_.near |= like & over;
    above_.far |= like & close & (y < far_top_);
    above_.hidden |= tall & over;
    below_.near |= like & under;
    below_.far |= like & close & (y > far_bottom_);
    below_.hidden |= tall & under;
    bands_.add(others, like & ~(over | under));
  }

  void settle() { votes_ = vote_sums_.settle(); }

 private:
  const CLUMP_LANES& lanes_;
  const int slot_;
  CHAR_GROUP& clump_;
  const I2BOX own_;
  const ClumpWindow window_;
  const RowPlaces places_;
  const bool is_decided_;  // by the neighbours' score
  // Of cells, that the group's own height takes.
  const int first_row_;
  const int last_row_;

  // What the neighbours are compared with
  const LaneRange rows_{window_.pixels.top, window_.pixels.bottom};
  const Lanes top_ = all_lanes(own_.top);
  const Lanes bottom_ = all_lanes(own_.bottom);
  const float margin_ = dblmuldbl(kNearMiss, window_.ref_size);
  const LaneRange just_above_{first_above(clump_.band_top - margin_), clump_.band_top - 1};
  const LaneRange just_below_{clump_.band_bottom + 1, last_below(clump_.band_bottom + margin_)};
  const LaneRange close_ = like(own_.height(), kCloseRatio);
  const LaneRange like_ = like(own_.height(), kLikeRatio);
  const int highest_like_ = first_above(dblmuldbl(own_.height(), kLikeRatio)) - 1;
  const LaneRange same_row_ = around(own_.centre().y, last_below(dblmuldbl(kCloseRatio - 1, own_.height())));
  const float far_ = dblmuldbl(kFarDistance, own_.height());
  const Lanes far_top_ = all_lanes(last_below(own_.top - far_) + 1);
  const Lanes far_bottom_ = all_lanes(first_above(own_.bottom + far_) - 1);

  LaneSides vote_sums_;
  SideSums votes_{};
  Likes above_;
  Likes below_;
  BandMean bands_;
};

}  // namespace

void score_alignment(const CLUMP_BUCKETS& grid) {
  CLUMP_LANES lanes(grid);
  lanes.take_bands();
  CancelPoll poll;
  for (int slot = 0; slot < grid.slot_count() && !poll.is_cancelled(); ++slot) {
    if (lanes.clump(slot).band_height() == 0) {
      lanes.clump(slot).nbr_score = 0;
    } else {
      BandNeighbours(grid, lanes, slot).score();
      BandLikes(grid, lanes, slot).vote();
    }
  }
}

void score_clumps(CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps, uint32_t options) {
  grid.fill(clumps, options);
  grid.build_width_map();
  compute_clump_bands(grid);
  if (run_is_cancelled()) return;
  score_alignment(grid);
  if (run_is_cancelled()) return;
  grid.build_cell_means();
  grid.refill(clumps);
  grid.build_width_map();
  compute_clump_bands(grid);
}

}  // namespace tevk
