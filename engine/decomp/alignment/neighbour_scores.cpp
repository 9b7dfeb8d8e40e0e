/*
 * Scores how well a group fits into a line of text by the groups along its band, and writes the
 * result to its nbr_score. Neighbours arrive eight at a time and are sorted by height and by how
 * their edges meet those of the band, which gives points to their side and feeds two tallies on
 * whether the band holds text. Once the last of them are settled, the points are corrected where
 * misfits prevail, and the two sides are joined. Comparisons leave -1 or 0 in each lane, and much
 * of the arithmetic counts with that -1.
 */
#include "engine/decomp/alignment/neighbour_scores.h"

#include <algorithm>
#include <cstdlib>

#include "engine/decomp/alignment/row_lanes.h"
#include "engine/decomp/limits.h"
#include "engine/model/groups/group_measures.h"

namespace tevk {
namespace {

constexpr int kTallRatio = 2;

// A neighbour lines up within this distance.
constexpr double kTolerancePerHeight = 0.04;
// Added to the share of the height: a band 50 high at 300 dpi gets 2 + 3.6 = 5.6 pixels.
constexpr double kTolerancePerInch = 0.012;

constexpr double kCoveringShare = 0.8;  // of the band's area: a neighbour over the group itself
constexpr double kNearBand = 0.25;      // band heights
constexpr int kNearBandCost = 5;
constexpr int kTinyRatio = 40;          // band heights to one of a neighbour inside it
constexpr int kTinyRatioOfSpecks = 15;  // for those under the smallest window size

constexpr double kWidestOpener = 3.0;  // inches
constexpr double kOpenerSideRatio = 0.2;
constexpr double kOpenedHeight = 0.25;  // of the opener's

/// The neighbours along the band of a group.
class BandNeighbours {
 public:
  BandNeighbours(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot)
      : grid_(grid),
        lanes_(lanes),
        slot_(slot),
        clump_(lanes.clump(slot)),
        band_(band_box(clump_)),
        window_(grid.window(band_, kWindowReach, 0)),
        tolerance_(static_cast<float>(kTolerancePerHeight * band_.height() + kTolerancePerInch * grid.dpi())),
        places_(window_.pixels, clump_.box.centre().x, lanes.widest()) {}

  void score() {
    // All that is just above or below the band counts, also beyond the ends of the window.
    const I2BOX& page = grid_.box();
    const int top = clamp_coordinate(band_.top - near_), bottom = clamp_coordinate(band_.bottom + near_);
    lanes_.for_each_near(window_, {page.left, top, page.right, bottom}, *this);
    add_what_does_not_fit();
    int total = joined_sides(points_);
    // A side at exactly 0, be it empty or evenly split, makes the total count twice.
    if (points_[kLeftSide] == 0 || points_[kRightSide] == 0) total *= 2;
    clump_.nbr_score = clamp_coordinate(total);
  }

  static bool passes_over(const CellBlock&, int) { return false; }
  void operator()(const ClumpLanes& others) {
    const auto [are_in, are_right_in_row] = places_.of(others);
    Lanes scored = others.without(slot_) & are_in & (others.top < bottom_) & (others.bottom > top_);
    scored &= ~lie_over_band(others, scored);
    // Lanes that aren't scored may still be near misses below, so they need a side as well.
    const Lanes are_right = scored ? are_right_in_row : places_.are_right(others);
    if (any_lane(scored)) judge(others, scored, are_right);
    // Near misses count in all cells visited, whether or not they are in the window's row, but
    // take effect only through add_what_does_not_fit().
    const Lanes misses = others.present & (just_above_.has(others.y) | just_below_.has(others.y));
    near_miss_sums_.add(misses & -kNearBandCost, are_right);
  }

  // May run several times for one group; score() goes on with the values that the last call
  // leaves.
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
    // The width is a cheap first test, set a little low so that rounding loses nobody; the area
    // then decides. For a band of 100 x 40 it lets through 79 pixels, but 3200 square pixels must
    // be covered, such as 80 x 40.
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
      // A group flagged as descending passes at any distance; otherwise its reference row, not its
      // box, is held against the other's bottom.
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

    // From here each scored neighbour is in just one class: close, tall, high or lower. With a
    // band 30 high, those not close are tall above 60 and high from 31 to 60.
    const Lanes close = scored & close_.has(height);
    const Lanes higher = scored & ~close & (height > band_height_);
    const Lanes tall = higher & (height > tall_height_);
    const Lanes high = higher & ~tall;
    const Lanes lower = scored & ~close & ~higher;

    // A tall one costs 1 point. A high one gets (-1 & 4) - 2 = 2 if aligned and -2 if not.
    Lanes points = tall | (high & ((are_aligned & 4) - 2));
    if (any_lane(close)) {
      const Lanes known = at_own_side | at_top;
      // Gives 3 or -3. Only those that no quicker test has aligned are asked for their baseline,
      // which is done group by group.
      points |= close & (((known | share_baseline(others, close & ~known)) & 6) - 3);
    }
    const Lanes half_as_high = lower & (height >= half_height_);
    const Lanes stick_out = lower & ((others.bottom > lowest_) | (others.top < highest_));
    const Lanes fit = lower & ~stick_out & are_aligned;
    const Lanes small = lower & ~stick_out & ~are_aligned;
    const Lanes tiny = small & ((height <= tiny_height_) | ((height <= tiny_speck_height_) & (height < kMinWindow)));
    // Sticking out and being tiny cost 1 each. A lower one that fits gets 1, or 1 - (-1) = 2 if it
    // is at least half as high as the band. Other small ones get nothing here.
    points |= stick_out | (fit & (1 - half_as_high)) | tiny;

    point_sums_.add(points, are_right);
    likes_ += (close | high | half_as_high) & 1;
    // A close neighbour takes off 2, a high one 3, and a fitting one of half the height 1, while
    // each one below half adds 1. Six low ones and a close one make 6 - 2 = 4.
    misfits_ += (close & -2) + (high & -3) + ((lower & ~half_as_high) & 1) + (fit & half_as_high);
    if (any_lane(small)) {
      // Heights are too large for sums that stay open over many batches, so they go straight into
      // an int.
      small_heights_ += sum_of(height & small);
      small_sums_.add(small & 1, are_right);
    }
  }

  /// Where misfits outweigh the text, what floats in the band or lies just beside it counts as well.
  void add_what_does_not_fit() {
    // Up to 2, the points stand as they are.
    if (misfits_.total() <= 2) return;
    const int small = small_[kLeftSide] + small_[kRightSide];
    const int mean_height = small == 0 ? 0 : small_heights_ / small;
    // Also taken when there are no small ones, as the mean is 0 then.
    if (mean_height <= kMinWindow / 2) {
      for (RowSide side : {kLeftSide, kRightSide}) points_[side] += near_misses_[side];
    } else if (likes_.total() == 0 &&
               (points_[kLeftSide] < points_[kRightSide] || small_[kLeftSide] < small_[kRightSide]) &&
               opens_row(mean_height)) {
      // Small ones are credited to the opposite side, and near misses, being negative, turn into a
      // gain. With 6 small ones on the right and one near miss on the left, the left gains 6 + 5 =
      // 11.
      points_[kLeftSide] += small_[kRightSide] - near_misses_[kLeftSide];
      points_[kRightSide] += small_[kLeftSide] - near_misses_[kRightSide];
    } else {
      // Here both count against their own side: the same neighbours would cost the left 5 and the
      // right 6.
      for (RowSide side : {kLeftSide, kRightSide}) points_[side] += near_misses_[side] - small_[side];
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
      const RowSide side = x > centre ? kRightSide : kLeftSide;
      const int gap = side == kRightSide ? box.left - band_.right : band_.left - box.right;
      // A neighbour within one height adds 2, one within two heights adds 1. A gap below 0, where
      // it reaches into the band's width, adds 2 as well.
      close[side] += (gap <= 2 * height) + (gap <= height);
    });
    // With neighbours 20 high beside a group 200 high, the right needs more than 50 / 20, so at
    // least 3, and at 3 the left must have none. An empty right side fails, as 0 < 0 is false.
    return close[kLeftSide] < dblmuldbl(kOpenerSideRatio, close[kRightSide]) &&
           close[kRightSide] * height > dblmuldbl(kOpenedHeight, clump_.box.height());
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
  // Members are set up in the order they are declared, so this has to stay behind band_ and
  // tolerance_ and ahead of the ranges made from it.
  const int distance_ = last_below(tolerance_);
  const LaneRange band_top_ = places_near(band_.top, distance_);
  const LaneRange band_bottom_ = places_near(band_.bottom, distance_);
  const LaneRange own_top_ = places_near(clump_.box.top, distance_);
  const LaneRange own_bottom_ = places_near(clump_.box.bottom, distance_);
  const Lanes highest_ = all_lanes(last_below(band_.top - tolerance_) + 1);
  const Lanes lowest_ = all_lanes(first_above(band_.bottom + tolerance_) - 1);
  const int near_ = static_cast<int>(kNearBand * band_.height());
  // For a band from 100 to 140 these are rows 90 to 99 and 141 to 150. The band's own edges belong
  // to neither, and a band less than 4 high has no such rows.
  const LaneRange just_above_{band_.top - near_, band_.top - 1};
  const LaneRange just_below_{band_.bottom + 1, band_.bottom + near_};
  const LaneRange close_ = like_heights(band_.height(), kCloseHeights);
  const Lanes band_height_ = all_lanes(band_.height());
  const Lanes tall_height_ = all_lanes(kTallRatio * band_.height());
  // Rounded up, so that half of 31 is 16 and 15 falls short.
  const Lanes half_height_ = all_lanes((band_.height() + kTallRatio - 1) / kTallRatio);
  // Taking off 1 first makes the ratio strict: for a band 81 high the limit is 80 / 40 = 2, and 2
  // x 40 is still below 81.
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

}  // namespace

// The slot must be one of this grid, and the lanes must have been made from the grid as it is
// filed now.
void clump_neighbour_score(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot) {
  BandNeighbours(grid, lanes, slot).score();
}

}  // namespace tevk
