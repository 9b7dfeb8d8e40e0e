#include "engine/decomp/alignment/alignment_votes.h"

#include <cstdlib>

#include "engine/decomp/alignment/row_lanes.h"

namespace tevk {
namespace {

constexpr double kLikeRatio = 1.75;
constexpr int kDecisiveScore = 6;  // from here on the neighbours' score needs no vote

constexpr double kNearMiss = 0.5;     // window sizes beside the band
constexpr double kFarDistance = 1.7;  // heights of the group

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
        window_(grid.window(band_box(clump_), kWindowReach, kWindowReach)),
        places_(window_.pixels, own_.centre().x, lanes.widest()),
        is_decided_(std::abs(clump_.nbr_score) >= kDecisiveScore),
        first_row_(grid.row_of(own_.top)),
        last_row_(grid.row_of(own_.bottom)),
        bands_{own_.height()} {}

  void vote() {
    lanes_.for_each_near(window_, window_.pixels, *this);
    clump_.align_score = is_decided_ ? clump_.nbr_score : clamp_coordinate(joined_sides(votes_));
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
  const LaneRange close_ = like_heights(own_.height(), kCloseHeights);
  const LaneRange like_ = like_heights(own_.height(), kLikeRatio);
  const int highest_like_ = first_above(dblmuldbl(own_.height(), kLikeRatio)) - 1;
  const LaneRange same_row_ = places_near(own_.centre().y, last_below(dblmuldbl(kCloseHeights - 1, own_.height())));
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

void clump_alignment_vote(const CLUMP_BUCKETS& grid, const CLUMP_LANES& lanes, int slot) {
  BandLikes(grid, lanes, slot).vote();
}

}  // namespace tevk
