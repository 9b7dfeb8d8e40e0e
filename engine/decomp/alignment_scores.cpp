#include "engine/decomp/alignment_scores.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "engine/decomp/clump_grid.h"
#include "engine/decomp/limits.h"
#include "engine/decomp/text_line_bands.h"
#include "engine/model/group_measures.h"
#include "engine/model/run_state.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kReach = 2.5;  // of the window, in sizes of the band
constexpr double kCloseRatio = 1.2;
constexpr double kLikeRatio = 1.75;
constexpr double kTallRatio = 2.0;
constexpr int kDecisiveScore = 6;  // from here on the neighbours' score replaces the vote

// A neighbour lines up within this distance.
constexpr double kTolerancePerHeight = 0.04;
constexpr double kTolerancePerInch = 0.012;

constexpr double kCoveringShare = 0.8;  // of the band's area: a neighbour over the group itself
constexpr double kNearBand = 0.25;      // band heights
constexpr int kNearBandCost = 5;
constexpr double kTinyRatio = 40.0;          // band heights to one of a neighbour inside it
constexpr double kTinyRatioOfSpecks = 15.0;  // for those under the smallest window size

constexpr double kWidestOpener = 3.0;  // inches
constexpr double kOpenerSideRatio = 0.2;
constexpr double kOpenedHeight = 0.25;  // of the opener's

constexpr double kNearMiss = 0.5;     // window sizes beside the band
constexpr double kFarDistance = 1.7;  // heights of the group

enum Side { kLeft, kRight };
using SideSums = std::array<int, 2>;

/// Heights that differ from one by no more than a factor.
struct LikeHeights {
  float least;
  float most;

  LikeHeights(int height, double ratio) : least(static_cast<float>(height / ratio)), most(dblmuldbl(height, ratio)) {}
  bool has(int height) const { return height >= least && height <= most; }
};

int band_height(const CHAR_GROUP& clump) { return clump.band_bottom - clump.band_top; }

I2BOX band_box(const CHAR_GROUP& clump) { return {clump.box.left, clump.band_top, clump.box.right, clump.band_bottom}; }

/// Where a neighbour stands in the row: its centre, or the end that lies in the window when the centre doesn't.
int place_in_row(const I2BOX& box, const I2BOX& window) {
  const int centre = box.centre().x;
  if (centre > window.right && box.left <= window.right) return box.left;
  if (centre < window.left && box.right >= window.left) return box.right;
  return centre;
}

bool is_in_row(int x, const I2BOX& window) { return window.left <= x && x <= window.right; }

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

  void add(const CHAR_GROUP& clump) {
    sum += band_height(clump);
    ++count;
  }
  int16_t mark() const { return count < 2 ? 0 : clamp_coordinate(sum / (4 * count)); }
};

/// The neighbours along the band of a group.
class BandNeighbours {
 public:
  BandNeighbours(const CLUMP_BUCKETS& grid, CHAR_GROUP& clump)
      : grid_(grid),
        clump_(clump),
        band_(band_box(clump)),
        centre_(clump.box.centre().x),
        window_(grid.window(band_, kReach, 0)),
        tolerance_(static_cast<float>(kTolerancePerHeight * band_.height() + kTolerancePerInch * grid.dpi())),
        close_(band_.height(), kCloseRatio),
        bands_{band_.height()} {}

  void score() {
    const int near = static_cast<int>(kNearBand * band_.height());
    grid_.for_each_near(window_, [&](const FiledClump& other) {
      const I2COORD centre = other.box.centre();
      Side side = centre.x > centre_ ? kRight : kLeft;
      const int x = place_in_row(other.box, window_.pixels);
      if (other.clump != &clump_ && is_beside(other.box) && is_in_row(x, window_.pixels)) {
        side = x > centre_ ? kRight : kLeft;
        const int points = judge(other, side);
        points_[side] += points;
        if (points > 0) bands_.add(*other.clump);
      }
      const bool is_near_above = centre.y < band_.top && centre.y >= band_.top - near;
      const bool is_near_below = centre.y > band_.bottom && centre.y <= band_.bottom + near;
      if (is_near_above || is_near_below) near_misses_[side] -= kNearBandCost;
    });
    add_what_does_not_fit();
    int total = joined(points_);
    if (points_[kLeft] == 0 || points_[kRight] == 0) total *= 2;
    clump_.nbr_score = clamp_coordinate(total);
    clump_.band_mark = bands_.mark();
  }

 private:
  /// Shares rows with the band, but doesn't lie over it.
  bool is_beside(const I2BOX& box) const {
    if (box.top >= band_.bottom || box.bottom <= band_.top) return false;
    const int common = std::max(box.h_overlap(band_), 0) * box.v_overlap(band_);
    return common < dblmuldbl(kCoveringShare, band_.width() * band_.height());
  }

  /// How far two baselines lie apart; the lower one of the groups may reach below its own.
  int baseline_distance(CHAR_GROUP& other, int bottom) const {
    const bool other_is_lower = other.box.bottom > bottom;
    CHAR_GROUP& lower = other_is_lower ? other : clump_;
    if (lower.flags.has(GroupFlag::descends)) return 0;
    return std::abs(group_lower_reference_row(lower) - (other_is_lower ? bottom : other.box.bottom));
  }

  /// The points of a neighbour; also gathers what tells whether the band holds text at all.
  int judge(const FiledClump& other, Side side) {
    const I2BOX& box = other.box;
    const int height = box.height(), band_height = band_.height();
    const int from_top = std::abs(box.top - band_.top);
    const int from_own_top = std::abs(box.top - clump_.box.top);
    const int from_own_bottom = std::abs(box.bottom - clump_.box.bottom);
    int from_bottom = std::abs(box.bottom - band_.bottom);
    const auto is_aligned = [&] {
      return std::min({from_top, from_bottom, from_own_top, from_own_bottom}) < tolerance_;
    };

    if (close_.has(height)) {
      misfits_ -= 2;
      ++likes_;
      if (std::min(from_top, from_bottom) >= tolerance_) from_bottom = baseline_distance(*other.clump, band_.bottom);
      if (std::min(from_own_top, from_own_bottom) >= tolerance_) {
        from_bottom = baseline_distance(*other.clump, clump_.box.bottom);
      }
      return is_aligned() ? 3 : -3;
    }
    if (height > dblmuldbl(kTallRatio, band_height)) return -1;
    if (height > band_height) {
      misfits_ -= 3;
      ++likes_;
      return is_aligned() ? 2 : -2;
    }

    const bool is_half_as_high = band_height <= dblmuldbl(kTallRatio, height);
    ++(is_half_as_high ? likes_ : misfits_);
    if (box.bottom > band_.bottom + tolerance_ || box.top < band_.top - tolerance_) return -1;
    if (is_aligned()) {
      if (!is_half_as_high) return 1;
      --misfits_;
      return 2;
    }
    small_heights_ += height;
    ++small_[side];
    const double tiny = height < kMinWindow ? kTinyRatioOfSpecks : kTinyRatio;
    return band_height > dblmuldbl(tiny, height) ? -1 : 0;
  }

  /// Where misfits outweigh the text, what floats in the band or lies just beside it counts as well.
  void add_what_does_not_fit() {
    if (misfits_ <= 2) return;
    const int small = small_[kLeft] + small_[kRight];
    const int mean_height = small == 0 ? 0 : small_heights_ / small;
    if (mean_height <= kMinWindow / 2) {
      for (Side side : {kLeft, kRight}) points_[side] += near_misses_[side];
    } else if (likes_ == 0 && (points_[kLeft] < points_[kRight] || small_[kLeft] < small_[kRight]) &&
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
    SideSums close{};
    grid_.for_each_near(window_, [&](const FiledClump& other) {
      const I2BOX& box = other.box;
      const int x = place_in_row(box, window_.pixels);
      if (other.clump == &clump_ || box.top >= band_.bottom || box.bottom <= band_.top ||
          !is_in_row(x, window_.pixels)) {
        return;
      }
      const Side side = x > centre_ ? kRight : kLeft;
      const int gap = side == kRight ? box.left - band_.right : band_.left - box.right;
      close[side] += (gap <= 2 * height) + (gap <= height);
    });
    return close[kLeft] < dblmuldbl(kOpenerSideRatio, close[kRight]) &&
           close[kRight] * height > dblmuldbl(kOpenedHeight, clump_.box.height());
  }

  const CLUMP_BUCKETS& grid_;
  CHAR_GROUP& clump_;
  const I2BOX band_;
  const int centre_;
  const ClumpWindow window_;
  const float tolerance_;
  const LikeHeights close_;

  SideSums points_{};
  SideSums near_misses_{};  // just above or below the band
  SideSums small_{};        // in the band, but on none of its lines
  int small_heights_ = 0;
  int likes_ = 0;
  int misfits_ = 0;  // less the neighbours that speak for text
  BandMean bands_;
};

/// Whether there are likes in one direction. A tall neighbour there hides them, whenever it is seen.
struct Likes {
  bool near = false;
  bool far = false;
  bool hidden = false;

  void mark(CHAR_GROUP& clump, GroupFlag near_flag, GroupFlag far_flag) const {
    if (hidden || !near) return;
    clump.flags.set(near_flag);
    if (far) clump.flags.set(far_flag);
  }
};

}  // namespace

void clump_neighbour_score(const CLUMP_BUCKETS& grid, CHAR_GROUP& clump) {
  if (band_height(clump) == 0) {
    clump.nbr_score = 0;
  } else {
    BandNeighbours(grid, clump).score();
  }
}

void clump_alignment_vote(const CLUMP_BUCKETS& grid, CHAR_GROUP& clump) {
  if (band_height(clump) == 0) return;
  const I2BOX& own = clump.box;
  const I2COORD centre = own.centre();
  const int height = own.height();
  const ClumpWindow window = grid.window(band_box(clump), kReach, kReach);
  const LikeHeights close(height, kCloseRatio), like(height, kLikeRatio);
  const float margin = dblmuldbl(kNearMiss, window.ref_size);
  const float far = dblmuldbl(kFarDistance, height);
  const float same_row = dblmuldbl(kCloseRatio - 1, height);
  SideSums votes{};
  Likes above, below;
  BandMean bands{height};

  grid.for_each_near(window, [&](const FiledClump& other) {
    const int x = place_in_row(other.box, window.pixels);
    const int y = other.box.centre().y;
    if (other.clump == &clump || !window.pixels.contains(I2COORD(x, y))) return;
    int& vote = votes[x > centre.x ? kRight : kLeft];
    const int other_height = other.box.height();
    const bool is_close = close.has(other_height);

    const bool misses_above = y < clump.band_top && y > clump.band_top - margin;
    const bool misses_below = y > clump.band_bottom && y < clump.band_bottom + margin;
    if (misses_above || misses_below) {
      vote -= is_close ? 3 : 1;
    } else if (like.has(other_height)) {
      vote += is_close && std::abs(centre.y - y) < same_row ? 2 : 1;
      if (y < own.top) {
        above.near = true;
        above.far |= is_close && y < own.top - far;
      } else if (y > own.bottom) {
        below.near = true;
        below.far |= is_close && y > own.bottom + far;
      } else {
        bands.add(*other.clump);
      }
    }
    if (other_height > like.most) {
      --vote;
      if (y < own.top) above.hidden = true;
      if (y > own.bottom) below.hidden = true;
    }
  });

  clump.align_score = clamp_coordinate(joined(votes));
  clump.band_mark = bands.mark();
  above.mark(clump, GroupFlag::like_above, GroupFlag::like_far_above);
  below.mark(clump, GroupFlag::like_below, GroupFlag::like_far_below);
}

void score_clumps(CLUMP_BUCKETS& grid, DLIST<CHAR_GROUP>& clumps, uint32_t options) {
  grid.fill(clumps, options);
  grid.build_width_map();
  compute_clump_bands(grid);
  if (run_is_cancelled()) return;
  for (CHAR_GROUP* clump : grid.clumps()) clump_neighbour_score(grid, *clump);
  for (CHAR_GROUP* clump : grid.clumps()) {
    clump_alignment_vote(grid, *clump);
    if (std::abs(clump->nbr_score) >= kDecisiveScore) clump->align_score = clump->nbr_score;
  }
  if (run_is_cancelled()) return;
  grid.build_cell_means();
  grid.refill(clumps);
  grid.build_width_map();
  compute_clump_bands(grid);
}

}  // namespace tevk
