// The scores of groups by their neighbours, one neighbour and one rule after the other. The engine judges eight at once
// with masks; who changes a rule there changes it here too.
#include <gtest/gtest.h>

#include <cstdlib>
#include <random>

#include "engine/decomp/alignment/alignment_scores.h"
#include "engine/decomp/alignment/row_lanes.h"
#include "engine/decomp/limits.h"
#include "engine/model/groups/group_measures.h"
#include "tests/engine/decomp/groups/group_page.h"

namespace tevk {
namespace {

// True when `other` lies between height / ratio and height * ratio, both ends included: for 40 and
// a ratio of 1.75, from 23 to 70. The lower bound is narrowed to float before comparing, which
// matters because the test asks for exactly equal scores.
bool is_like(int height, int other, double ratio) {
  return other >= static_cast<float>(height / ratio) && other <= dblmuldbl(height, ratio);
}

// The two boxes are copied at construction, so the group's band must be final by then.
// neighbour_score() comes first: it sets the tolerance and window that its helpers read, and
// votes() takes its result as an argument before replacing the window with a taller one.
class PlainScores {
 public:
  PlainScores(const CLUMP_BUCKETS& grid, CHAR_GROUP& clump)
      : grid_(grid), clump_(clump), own_(clump.box), band_(band_box(clump)) {}

  // Sums points for each side of the group, judging neighbours by their height against the band:
  // about as high, more than twice as high, higher, or lower. If too many low ones don't fit, the
  // sums are corrected before the two sides are joined.
  int neighbour_score() {
    window_ = grid_.window(band_, kWindowReach, 0);
    // For a band of 40 pixels at 300 dpi this is 1.6 + 3.6 = 5.2, so is_near() accepts edges up to
    // 5 pixels apart.
    tolerance_ = static_cast<float>(0.04 * band_.height() + 0.012 * grid_.dpi());
    SideSums points{}, near_misses{}, small{};
    int small_heights = 0, likes = 0, misfits = 0;
    grid_.for_each_near(window_, [&](const FiledClump& other) {
      const I2BOX& box = other.box;
      const bool scored = other.clump != &clump_ && stands_in_window(box) && box.top < band_.bottom &&
                          box.bottom > band_.top && !covers_band(box);
      // A scored neighbour is placed by place_in_row() and the others by their centre. One exactly
      // at the group's own centre goes to the left.
      const RowSide side =
          (scored ? place_in_row(box, window_.pixels) : box.centre().x) > own_.centre().x ? kRightSide : kLeftSide;
      const int y = box.centre().y, near = static_cast<int>(0.25 * band_.height());
      // With a band from 100 to 140, centres at 90 to 99 and 141 to 150 lie beside it. This comes
      // before the return below, so groups that aren't scored still cost their side 5 points each.
      const bool is_beside = (band_.top - near <= y && y < band_.top) || (band_.bottom < y && y <= band_.bottom + near);
      if (is_beside) near_misses[side] -= 5;
      if (!scored) return;

      const int height = box.height();
      // The band's bottom isn't among these sides. A neighbour of similar height that fits only
      // there has to share the baseline to earn points, while higher and lower ones get by with
      // is_aligned.
      const bool at_known_side =
          is_near(box.top, own_.top) || is_near(box.bottom, own_.bottom) || is_near(box.top, band_.top);
      const bool is_aligned = at_known_side || is_near(box.bottom, band_.bottom);
      if (is_like(band_.height(), height, kCloseHeights)) {
        points[side] += at_known_side || shares_baseline(*other.clump) ? 3 : -3;
        ++likes;
        misfits -= 2;
      } else if (height > 2 * band_.height()) {
        points[side] -= 1;
      } else if (height > band_.height()) {
        points[side] += is_aligned ? 2 : -2;
        ++likes;
        misfits -= 3;
      } else {
        // In a band of 40, a height of 20 counts as alike and 19 as a misfit.
        const bool is_half_as_high = 2 * height >= band_.height();
        is_half_as_high ? ++likes : ++misfits;
        if (box.bottom > band_.bottom + tolerance_ || box.top < band_.top - tolerance_) {
          points[side] -= 1;
        } else if (is_aligned) {
          points[side] += is_half_as_high ? 2 : 1;
          misfits -= is_half_as_high;
        } else {
          small_heights += height;
          ++small[side];
          // Tiny is under a fortieth of the band, or under a fifteenth if it's also below
          // kMinWindow. Only such ones cost a point here; the rest are just counted for the
          // correction below.
          const bool is_tiny = 40 * height < band_.height() || (15 * height < band_.height() && height < kMinWindow);
          points[side] -= is_tiny;
        }
      }
    });

    // Well fitting neighbours outweigh misfits: four low ones beside one of similar height give 4
    // - 2 = 2, so nothing is corrected. The mean is 0 when all the low ones were aligned or stuck
    // out of the band.
    if (misfits > 2) {
      const int count = small[kLeftSide] + small[kRightSide], mean = count == 0 ? 0 : small_heights / count;
      const bool may_open = points[kLeftSide] < points[kRightSide] || small[kLeftSide] < small[kRightSide];
      const bool opens = mean > kMinWindow / 2 && likes == 0 && may_open && opens_row(mean);
      for (const RowSide side : {kLeftSide, kRightSide}) {
        const RowSide other = side == kLeftSide ? kRightSide : kLeftSide;
        // near_misses is zero or negative, so subtracting it turns the penalty into a gain: for a
        // group that opens a row, -5 becomes +5, and each side also gets the other side's count of
        // small ones.
        points[side] += opens ? small[other] - near_misses[side] : near_misses[side];
        if (mean > kMinWindow / 2 && !opens) points[side] -= small[side];
      }
    }
    const int total = joined_sides(points);
    // A side with 0 points, be it empty or cancelled out, has the total doubled.
    return points[kLeftSide] == 0 || points[kRightSide] == 0 ? 2 * total : total;
  }

  struct Votes {
    int align_score;
    int band_mark;
    Flags<GroupFlag> likes;
    bool operator==(const Votes&) const = default;
  };
  // Looks above and below as well as along the row. A neighbour score of at least 6 either way is
  // passed on as align_score and overrides the votes, but the band mark and the flags are worked
  // out in any case.
  Votes votes(int neighbour_score) {
    window_ = grid_.window(band_, kWindowReach, kWindowReach);
    const float margin = dblmuldbl(0.5, window_.ref_size), far = dblmuldbl(1.7, own_.height());
    SideSums votes{};
    Likes above, below;
    int heights = own_.height(), bands = 1;
    grid_.for_each_near(window_, [&](const FiledClump& other) {
      const I2BOX& box = other.box;
      const int y = box.centre().y, height = box.height();
      if (other.clump == &clump_ || !stands_in_window(box)) return;
      if (y < window_.pixels.top || y > window_.pixels.bottom) return;
      const RowSide side = place_in_row(box, window_.pixels) > own_.centre().x ? kRightSide : kLeftSide;
      // Just outside the band, within half the window's reference size of its edge. Such a
      // neighbour always costs votes, more if its height is close, and it can't count as alike.
      const bool is_beside =
          (y > band_.top - margin && y < band_.top) || (y > band_.bottom && y < band_.bottom + margin);
      const bool is_close = is_like(own_.height(), height, kCloseHeights);
      const bool is_tall = height > dblmuldbl(own_.height(), 1.75);
      const bool is_alike = !is_beside && is_like(own_.height(), height, 1.75);
      if (is_beside) votes[side] -= is_close ? 3 : 1;
      if (is_tall) votes[side] -= 1;
      if (is_alike) {
        const bool is_level = std::abs(y - own_.centre().y) < dblmuldbl(kCloseHeights - 1, own_.height());
        votes[side] += is_close && is_level ? 2 : 1;
      }
      // Centres above or below the group's own box feed the flags. Those level with the box add
      // their band height to the mean instead, if they are alike.
      if (y < own_.top) {
        above.add(is_alike, is_close && y < own_.top - far, is_tall);
      } else if (y > own_.bottom) {
        below.add(is_alike, is_close && y > own_.bottom + far, is_tall);
      } else if (is_alike) {
        heights += other.clump->band_height();
        ++bands;
      }
    });
    Flags<GroupFlag> likes;
    above.mark(likes, GroupFlag::like_above, GroupFlag::like_far_above);
    below.mark(likes, GroupFlag::like_below, GroupFlag::like_far_below);
    // The band mark is a quarter of the mean height, the group's own included: 40 with bands of 44
    // and 48 gives 132 / 12 = 11. Without a neighbour that is alike it's 0.
    return {std::abs(neighbour_score) >= 6 ? neighbour_score : joined_sides(votes),
            bands < 2 ? 0 : heights / (4 * bands), likes};
  }

 private:
  // What was seen on one side, above or below. A single tall neighbour there hides all the others,
  // whatever the order in which they came, so mark() then sets neither flag.
  struct Likes {
    bool near = false, far = false, hidden = false;
    void add(bool is_alike, bool is_far, bool is_tall) {
      near |= is_alike;
      far |= is_alike && is_far;
      hidden |= is_tall;
    }
    void mark(Flags<GroupFlag>& flags, GroupFlag near_flag, GroupFlag far_flag) const {
      if (hidden || !near) return;
      flags.set(near_flag);
      flags.set(far_flag, far);
    }
  };

  bool is_near(int a, int b) const { return std::abs(a - b) < tolerance_; }
  bool stands_in_window(const I2BOX& box) const {
    const int x = place_in_row(box, window_.pixels);
    return window_.pixels.left <= x && x <= window_.pixels.right;
  }
  bool covers_band(const I2BOX& box) const {
    // The horizontal overlap is cut off at 0, as two negative overlaps would multiply to a
    // positive area.
    const int common = std::max(box.h_overlap(band_), 0) * box.v_overlap(band_);
    return common >= dblmuldbl(0.8, band_.width() * band_.height());
  }
  // Takes whichever of the two reaches lower, this group if they are level. It must either be
  // marked as descending or have its reference row near the other's bottom.
  bool shares_baseline(CHAR_GROUP& other) {
    const bool other_is_lower = other.box.bottom > own_.bottom;
    CHAR_GROUP& lower = other_is_lower ? other : clump_;
    const int bottom = other_is_lower ? own_.bottom : other.box.bottom;
    return lower.flags.has(GroupFlag::descends) || is_near(group_lower_reference_row(lower), bottom);
  }
  /// Whether smaller ones follow it closely on the right, and none on the left.
  bool opens_row(int height) const {
    const float widest = dblmuldbl(3.0, grid_.dpi());
    if (own_.height() > widest || own_.width() > widest) return false;
    SideSums close{};
    grid_.for_each_near(window_, [&](const FiledClump& other) {
      const I2BOX& box = other.box;
      if (other.clump == &clump_ || box.top >= band_.bottom || box.bottom <= band_.top || !stands_in_window(box))
        return;
      const bool is_right = place_in_row(box, window_.pixels) > own_.centre().x;
      const int gap = is_right ? box.left - band_.right : band_.left - box.right;
      // A gap up to the given height counts 2 and one up to twice that counts 1: at height 10, a
      // gap of 8 gives 2, 15 gives 1 and 25 nothing. Overlapping boxes have a negative gap and
      // count 2.
      close[is_right ? kRightSide : kLeftSide] += (gap <= 2 * height) + (gap <= height);
    });
    // The left has to stay below a fifth of the right, so 1 against 6 passes and 1 against 5
    // doesn't. With nothing on either side the comparison is 0 < 0 and fails.
    return close[kLeftSide] < dblmuldbl(0.2, close[kRightSide]) &&
           close[kRightSide] * height > dblmuldbl(0.25, own_.height());
  }

  const CLUMP_BUCKETS& grid_;
  CHAR_GROUP& clump_;
  const I2BOX own_;
  const I2BOX band_;
  ClumpWindow window_;
  float tolerance_ = 0;
};

TEST(PlainScoresTest, AgreeWithTheMasksOnRandomGroups) {
  constexpr int kPages = 200, kWidth = 500, kHeight = 300;
  std::mt19937 random(1);
  // Plain remainders of a fixed seed give the same pages with every standard library, which the
  // standard distributions wouldn't, so a page number in a failure can be looked up again.
  const auto below = [&random](int end) { return static_cast<int>(random() % static_cast<unsigned>(end)); };
  constexpr Flags<GroupFlag> kLikes =
      Flags(GroupFlag::like_above) | GroupFlag::like_far_above | GroupFlag::like_below | GroupFlag::like_far_below;
  int judged = 0;
  for (int number = 0; number < kPages; ++number) {
    ClumpPage page(kWidth, kHeight);
    const int size = 6 + below(30);  // most groups of a page are about as high
    for (int i = 0; i < 120; ++i) {
      const int width = 2 + below(below(8) == 0 ? 150 : size), height = 2 + below(below(8) == 0 ? 90 : size);
      // Two tops in three are multiples of the page's size, which lines the shapes up in rows. The
      // others fall anywhere.
      const int top = below(3) == 0 ? below(kHeight - height) : below((kHeight - height) / size + 1) * size;
      page.ink(below(kWidth - width), std::min(top, kHeight - height), width, height);
    }
    page.find_clumps();
    CLUMP_BUCKETS grid(page.box(), 300);
    grid.refill(page.clumps);
    // Bands reach up to 6 pixels beyond the box at either end. They and the flag must be set
    // before the pass and before PlainScores copies the band.
    for (CHAR_GROUP* clump : grid.clumps()) {
      clump->band_top = static_cast<int16_t>(clump->box.top - below(4) * below(3));
      clump->band_bottom = static_cast<int16_t>(clump->box.bottom + below(4) * below(3));
      clump->flags.set(GroupFlag::descends, below(6) == 0);
    }
    clump_alignment_pass(grid);
    for (CHAR_GROUP* clump : grid.clumps()) {
      PlainScores plain(grid, *clump);
      const int score = plain.neighbour_score();
      ASSERT_EQ(clump->nbr_score, score) << "page " << number;
      const PlainScores::Votes votes = plain.votes(score);
      ASSERT_EQ(clump->align_score, votes.align_score) << "page " << number;
      ASSERT_EQ(clump->band_mark, votes.band_mark) << "page " << number;
      ASSERT_EQ(clump->flags & kLikes, votes.likes) << "page " << number;
      ++judged;
    }
    grid.drain(page.clumps);
  }
  // Guards against passing with hardly any groups to compare.
  EXPECT_GT(judged, 500);
}

}  // namespace
}  // namespace tevk
