/*
 * Parts a line whose members don't share one baseline. One way walks along the members to a gap
 * and compares how high those on either side stand; the other collects the members that lie wholly
 * below the baseline. Both measure against the line's present fit, so it must have a baseline and
 * a mean height beforehand. Afterwards both halves are fitted anew, and the new line goes to the
 * caller with its record already attached.
 */
#include "engine/blocking/baselines/line_parting.h"

#include <algorithm>
#include <cmath>

#include "engine/blocking/line_ops.h"
#include "engine/model/groups/group_measures.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kBottomTolerance = 0.375;  // of the members' mean height
constexpr int kSampledMembers = 5;          // on either side of a gap
constexpr int kFewestSamples = 2;

/// How high the members from `from` on stand above the baseline, to the right or to the left.
HISTOGRAM sample_levels(const BK_LINE& line, const CHAR_GROUP* from, int min_height, bool rightwards) {
  const int range = static_cast<int>(line.mean_height);
  HISTOGRAM levels(-range, range);
  int taken = 0;
  for (const CHAR_GROUP* member = from; member && taken < kSampledMembers;
       member = rightwards ? line.members.next_of(member) : line.members.previous_of(member)) {
    // Members that are too small are passed over without being counted, so the walk may go further
    // than five members. A null `from` gives an empty histogram.
    if (member->band_height() < min_height) continue;
    levels.add(trunc_plus_half(baseline_at(line, member->box.left) - member->box.bottom));
    ++taken;
  }
  return levels;
}

// Either the medians or the spread within one side can tell. At a mean height of 40 the tolerance
// is 15: medians of 0 and 18 differ, and so does a side with a deviation of 16. With fewer than
// two samples on a side the answer is no, and the medians aren't asked for.
bool levels_differ(const HISTOGRAM& left, const HISTOGRAM& right, double tolerance) {
  return std::min(left.total_count(), right.total_count()) >= kFewestSamples &&
         (std::abs(left.median() - right.median()) > tolerance || std::max(left.sd(), right.sd()) > tolerance);
}

// The mean height is taken from the new fit, as the old one described both parts together. Rows
// grow downwards, so the baseline has the larger value.
void refit(BK_LINE& line, int min_height) {
  refit_line(line, min_height);
  line.mean_height = line.baseline - line.top_line;
}

/// The member at which the levels change; null when they don't.
CHAR_GROUP* find_level_change(const BK_LINE& line, int gap_limit, int min_height) {
  const DLIST<CHAR_GROUP>& members = line.members;
  const CHAR_GROUP* before = members.front();
  const CHAR_GROUP* before_that = nullptr;
  if (!before) return nullptr;
  CHAR_GROUP* next = nullptr;
  for (CHAR_GROUP* member = members.next_of(before); member; member = next) {
    next = members.next_of(member);
    if (!next) break;
    // A small member doesn't become `before` either, so the gap is measured across it.
    if (member->band_height() < min_height) continue;
    const int gap_before = member->box.left - before->box.right;
    const int gap_after = next->box.left - member->box.right;
    // A sign that stands in a gap doesn't close it.
    const bool is_bridged = gap_before <= gap_limit;
    // Takes the width of the sign out of the distance. With a limit of 30, text ending at 100, a
    // sign from 120 to 130 and a member at 145, the gap before the member is only 15, but 145 - 10
    // - 100 = 35 counts as a gap.
    const bool is_gap = !is_bridged || (before_that && !group_is_complex_alnum(*before) &&
                                        member->box.left - before->box.width() - before_that->box.right > gap_limit);
    // The member must stand closer to what follows than to what precedes it, or it isn't the start
    // of the right part.
    if (gap_after < gap_before && is_gap) {
      const CHAR_GROUP* last_left = members.previous_of(member);
      // With a bridged gap the left samples start one member further back, so that the one just
      // before `member` doesn't count. If none is left there, the samples are too few and the line
      // stays whole.
      if (is_bridged && last_left) last_left = members.previous_of(last_left);
      if (levels_differ(sample_levels(line, last_left, min_height, false),
                        sample_levels(line, member, min_height, true), kBottomTolerance * line.mean_height)) {
        return member;
      }
    }
    before_that = before;
    before = member;
  }
  return nullptr;
}

}  // namespace

std::unique_ptr<TEXT_LINE> split_line_at_gap(BK_LINE& line, int gap_limit, int min_height) {
  CHAR_GROUP* member = find_level_change(line, gap_limit, min_height);
  std::unique_ptr<BK_LINE> right = member ? line_split_at(line, member, line.slope) : nullptr;
  if (!right) return nullptr;
  refit(line, min_height);
  refit(*right, min_height);
  auto added = std::make_unique<TEXT_LINE>();
  // Must come before the move, which leaves `right` empty.
  right->owner = added.get();
  added->blocking_record = std::move(right);
  return added;
}

std::unique_ptr<TEXT_LINE> split_low_members(BK_LINE& line, int min_height, int max_height) {
  const auto is_low = [&](const CHAR_GROUP& member) { return member.box.top > baseline_at(line, member.box.left); };
  bool has_text_below = false;
  for (const CHAR_GROUP* member : line.members) {
    // One member higher than half the mean height must lie below, so commas and specks alone don't
    // part the line.
    has_text_below |= is_low(*member) && member->box.height() > dblmuldbl(0.5, line.mean_height);
  }
  if (!has_text_below) return nullptr;

  auto added = std::make_unique<TEXT_LINE>();
  added->blocking_record = std::make_unique<BK_LINE>(added.get());
  BK_LINE& low = *bk_line_of(*added);
  low.slope = line.slope;
  for (CHAR_GROUP* member = line.members.front(); member;) {
    CHAR_GROUP* next = line.members.next_of(member);
    if (is_low(*member)) {
      line_remove_component(line, member);
      line_add_component_fitted(low, member, {group_is_complex_alnum(*member), min_height, max_height});
    }
    member = next;
  }
  // Only after the loop: `is_low` reads the baseline of `line`, and a refit in between would shift
  // the border for the remaining members.
  refit(line, min_height);
  refit(low, min_height);
  return added;
}

}  // namespace tevk
