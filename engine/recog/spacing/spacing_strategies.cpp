/*
 * Sorts the gaps of a text line into no space, thin, thick and real ones, by one of three
 * strategies. make_line_strategy() picks it by the pitch of the line and by how many of its cells
 * are known. The constructors measure the line's groups, so a strategy must be made while the line
 * still has its members; afterwards they may be moved away. Each strategy then compares one gap at
 * a time with limits that were set for the whole line.
 */
#include "engine/recog/spacing/spacing_strategies.h"

#include <algorithm>
#include <string_view>

#include "engine/blocking/block_records.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/groups/choice.h"
#include "engine/model/groups/group_measures.h"
#include "engine/recog/spacing/line_codes.h"
#include "engine/recog/spacing/spacing_samples.h"
#include "host/base/log.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

// Fixed pitch, in pitches
DOUBLE_THRESHOLD spacing_pitch_thin{0.61};
DOUBLE_THRESHOLD spacing_pitch_thick{0.72};
DOUBLE_THRESHOLD spacing_pitch_real{0.78};

// Fixed pitch without known cells, in heights of the letters
DOUBLE_THRESHOLD spacing_height_thin{0.5};
DOUBLE_THRESHOLD spacing_height_thick{0.8};
DOUBLE_THRESHOLD spacing_height_real{1.0};

// Other text, in gaps between characters
DOUBLE_THRESHOLD spacing_kern_low{1.7};
DOUBLE_THRESHOLD spacing_kern_high{2.1};
// Taken off spacing_kern_low, and only when the line has enough gaps between words to go by.
DOUBLE_THRESHOLD spacing_tight_reduction{0.2};  // where many characters touch
DOUBLE_THRESHOLD spacing_tight_fraction{0.06};
// The gaps between its words tell more, once there are so many.
INT_THRESHOLD spacing_min_gap_samples{2};
DOUBLE_THRESHOLD spacing_median_gap_factor{0.5};

// Corrections by the characters beside the gap, in x-heights
DOUBLE_THRESHOLD spacing_closing_punct_adjust{-0.1};
DOUBLE_THRESHOLD spacing_opening_punct_adjust{-0.1};
DOUBLE_THRESHOLD spacing_tall_right_ratio{0.3};
DOUBLE_THRESHOLD spacing_tall_t_adjust{0.12};

INT_THRESHOLD spacing_debug_log{0};

/// From which width on a gap is a space of each kind.
struct GapLimits {
  // Must not fall from left to right, as they are tested in this order. A width equal to a limit
  // belongs to the wider kind.
  double thin, thick, real;

  // With a pitch of 20 the limits are 12.2, 14.4 and 15.6: a gap of 12 is none, 13 thin, 15 thick
  // and 16 real.
  BreakKind operator()(int gap) const {
    if (gap < thin) return BreakKind::none;
    if (gap < thick) return BreakKind::thin;
    return gap < real ? BreakKind::thick : BreakKind::real;
  }
};

int gap_between(const LineMember& left, const LineMember& right) {
  return right.group->box.left - left.group->box.right;
}

class FIXED_PITCH_STRATEGY final : public LINE_STRATEGY {
 public:
  // Keeps iterators into the line's pitch_gaps, which must outlive the strategy and stay
  // unchanged.
  explicit FIXED_PITCH_STRATEGY(const LINE_SPACING_INFO& info)
      : limits_{dblmuldbl(spacing_pitch_thin, info.pitch), dblmuldbl(spacing_pitch_thick, info.pitch),
                dblmuldbl(spacing_pitch_real, info.pitch)},
        pitch_(info.pitch),
        cell_(info.bline.pitch_gaps.begin()),
        end_(info.bline.pitch_gaps.end()) {}

  /// Of a gap that reaches into two cells, the larger part counts.
  BreakKind classify_gap(const LineMember& left, const LineMember& right) override {
    const int from = left.group->box.right;
    const int to = right.group->box.left;
    int gap = to - from;
    // A gap of a whole pitch is a space wherever the cell boundaries lie.
    if (gap >= pitch_) return BreakKind::real;
    while (cell_ != end_ && cell_->x < from) ++cell_;
    // A gap from 100 to 116 with a boundary at 106 has parts of 6 and 10 and counts as 10. At a
    // pitch of 20 that is no space, while 16 uncut would be a real one. `cell_` only moves
    // forward, so gaps must come from left to right.
    for (; cell_ != end_ && cell_->x < to; ++cell_) gap = std::min(gap, std::max(to - cell_->x, cell_->x - from));
    return limits_(gap);
  }

 private:
  GapLimits limits_;
  int pitch_;
  std::vector<PITCH_GAP>::const_iterator cell_;  // the first boundary that later gaps may reach
  std::vector<PITCH_GAP>::const_iterator end_;
};

// Serves lines of fixed pitch whose cells are too few to cut gaps at, so the full gap is compared
// with the letters' height.
class MEDIAN_HEIGHT_STRATEGY final : public LINE_STRATEGY {
 public:
  explicit MEDIAN_HEIGHT_STRATEGY(const LINE_SPACING_INFO& info) {
    const double height = line_median_letter_height(info);
    limits_ = {spacing_height_thin * height, spacing_height_thick * height, spacing_height_real * height};
  }
  BreakKind classify_gap(const LineMember& left, const LineMember& right) override {
    return limits_(gap_between(left, right));
  }

 private:
  GapLimits limits_;
};

/// How far the arms of an 'f' reach over its neighbours, to both sides.
struct Overhang {
  int left = 0;
  int right = 0;
};
// The body is what lies between the mean line and the baseline. With a box from 10 to 30 and a
// body from 14 to 22 the arms reach 4 to the left and 8 to the right. Without a body there is no
// overhang.
Overhang overhang_of_f(const CHAR_GROUP& group) {
  I2BOX body;
  group_horizontal_extent_in_rows(group, group.rows.mean, group.rows.base, body);
  if (body.is_empty()) return {};
  return {std::max(0, body.left - group.box.left), std::max(0, group.box.right - body.right)};
}

class KERN_GAP_STRATEGY final : public LINE_STRATEGY {
 public:
  explicit KERN_GAP_STRATEGY(const LINE_SPACING_INFO& info)
      : codes_(info.bline.members, info.x_height), x_height_(info.x_height), low_(spacing_kern_low * info.kern_ratio) {
    const WordGapSamples word_gaps = line_sample_word_gaps(info);
    if (word_gaps.count >= spacing_min_gap_samples) {
      const bool is_tight = info.prechop_fraction > spacing_tight_fraction;
      const double least = (spacing_kern_low - (is_tight ? spacing_tight_reduction : 0.0)) * info.kern_ratio;
      // With a kern_ratio of 0.1 and a median word gap of 0.6, `least` is 0.17 and half the median
      // 0.3, so low_ becomes 0.3. The first term keeps narrow samples from pulling the limit down
      // among the letter gaps.
      low_ = std::max(least, spacing_median_gap_factor * word_gaps.median);
    }
    // Stays 0.4 kern ratios above low_, wherever that was moved: 0.34 in the example above.
    high_ = (spacing_kern_high - spacing_kern_low) * info.kern_ratio + low_;
  }

  /// Corrections alone never make a sure space.
  BreakKind classify_gap(const LineMember& left, const LineMember& right) override {
    constexpr int kTracePoint = 1275;
    if (spacing_debug_log) global_log.trace_point(kTracePoint);
    const double gap = gap_between(left, right) / x_height_;
    const double corrected = gap + correction(left, right);
    if (corrected < low_) return BreakKind::none;
    if (corrected < high_) return BreakKind::thin;
    // With limits of 0.17 and 0.21, a gap of 0.2 corrected to 0.25 is thick, not real, as the bare
    // gap stays below the upper limit. A correction downwards can still undo a wide gap.
    return gap < high_ ? BreakKind::thick : BreakKind::real;
  }

 private:
  // The indices of the members must count the groups in the order in which codes_ was built.
  // Corrections add up; '-' and '/' narrow the gap on both of their sides.
  double correction(const LineMember& left, const LineMember& right) const {
    const char16_t before = codes_[left.index];
    const char16_t after = codes_[right.index];
    double sum = numeric_gap_adjust(codes_, left.index, right.index);
    if (is_one_of(after, u".,?)}]!\"':-/")) sum += spacing_closing_punct_adjust;
    if (is_one_of(before, u"({[-/")) sum += spacing_opening_punct_adjust;
    const int rise = left.group->box.top - right.group->box.top;
    // A T that rises well above the group before it has its gap counted as wider.
    if (after == u'T' && rise / x_height_ > spacing_tall_right_ratio) sum += spacing_tall_t_adjust;
    // The arm of the f covers part of the gap, so its reach is added back and the gap is measured
    // from the body.
    if (before == u'f') sum += overhang_of_f(*left.group).right / x_height_;
    if (after == u'f') sum += overhang_of_f(*right.group).left / x_height_;
    return sum;
  }

  LINE_CODES codes_;
  double x_height_;
  // In x-heights: below `low_` no space, from `high_` on a sure one.
  double low_;
  double high_ = 0;
};

}  // namespace

std::unique_ptr<LINE_STRATEGY> make_line_strategy(const LINE_SPACING_INFO& info) {
  if (!info.fixed_pitch) return std::make_unique<KERN_GAP_STRATEGY>(info);
  // use_median is worked out for lines without fixed pitch too, so it may only be asked after
  // fixed_pitch.
  if (info.use_median) return std::make_unique<MEDIAN_HEIGHT_STRATEGY>(info);
  return std::make_unique<FIXED_PITCH_STRATEGY>(info);
}

}  // namespace tevk
