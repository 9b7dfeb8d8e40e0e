/*
 * Measures recognition results by walking the groups of their run or the outlines in them.
 * Functions that go through result_groups() see the run in the caller's list, while those built on
 * for_result_outlines() see the traced group instead when the result has one. Sums, means and
 * votes pass over groups that stand for a space. Most functions only read; result_update_held()
 * changes the result's flags, and region_for_each_small_outline() hands control to a callback that
 * may replace the result, after which it gathers the outlines afresh.
 */
#include "engine/model/groups/result_measures.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_measures.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/groups/result_outlines.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/text/characters.h"

namespace tevk {
namespace {

int sum_over_run(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups, int (*measure)(const CHAR_GROUP&)) {
  // A single group is measured whatever its space_kind; only in longer runs are spaces left out.
  if (result.group_count == 1) return measure(*result.first_group);
  int sum = 0;
  for (const CHAR_GROUP* group : result_groups(result, groups)) {
    if (group->space_kind == BreakKind::none) sum += measure(*group);
  }
  return sum;
}

}  // namespace

int result_perimeter(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  return sum_over_run(result, groups, group_perimeter);
}
int result_area(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  return sum_over_run(result, groups, group_area);
}
bool result_is_compact(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  return is_compact_shape(result_area(result, groups), result_perimeter(result, groups));
}

double result_mean_outline_measure(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  if (result.group_count == 1) return group_mean_outline_measure(*result.first_group);
  // The mean is weighted by perimeter, and the box's two sides join in with weight 1 each, so the
  // divisor is never 0. For a box from 10 to 30 and groups with means 12 and 25 and perimeters 20
  // and 18, it is (40 + 240 + 450) / 40 = 18.25.
  double columns = result.box.left + result.box.right;
  double weight = 2;
  for (const CHAR_GROUP* group : result_groups(result, groups)) {
    if (group->space_kind != BreakKind::none) continue;
    const int perimeter = group_perimeter(*group);
    columns += group_mean_outline_measure(*group) * perimeter;
    weight += perimeter;
  }
  return columns / weight;
}

int result_neighbour_overlap(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  const CHAR_GROUP* previous = groups.previous_of(result.first_group);
  const CHAR_GROUP* next = result.end_group ? result.end_group : groups.next_of(result.first_group);
  int overlap = 0;
  for (const CHAR_GROUP* neighbour : {previous, next}) {
    if (neighbour) overlap = std::max(overlap, result.box.h_overlap(neighbour->box));
  }
  // The larger of the two overlaps, not their sum, and 0 when there is no neighbour.
  return overlap;
}

void groups_extent_in_rows(const CHAR_RESULT& result, int y0, int y1, const DLIST<CHAR_GROUP>& groups, I2BOX& box) {
  for (const CHAR_GROUP* group : result_groups(result, groups)) {
    // Both y0 and y1 belong to the range. For rows 10 to 20, a group from 12 to 18 joins with its
    // whole box, while one from 5 to 15 has to be measured within the rows.
    if (group->box.bottom < y0 || group->box.top > y1) continue;
    if (group->box.top >= y0 && group->box.bottom <= y1) {
      box |= group->box;
    } else {
      group_horizontal_extent_in_rows(*group, y0, y1, box);
    }
  }
}

OutlinesAboveMean result_outlines_above_mean(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  OutlinesAboveMean found;
  found.body_top = result.box.bottom;
  for_result_outlines(result, groups, [&](POLY_STEP& outline, const CHAR_GROUP& group) {
    // Rows grow downwards, so an outline whose bottom lies on the mean row still counts as above
    // it. The row is that of the outline's own group, and may differ within a run.
    if (outline.box.bottom > group.rows.mean) {
      found.body_top = std::min<int>(found.body_top, outline.box.top);
      return;
    }
    ++found.count;
    (found.first ? found.second : found.first) = &outline;
  });
  return found;
}

ISLIST<POLY_STEP> result_collect_outlines(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  constexpr int kMostOverlap = 6;  // rows
  const auto lies_under = [](const POLY_STEP& a, const POLY_STEP& b) {
    // `a` must have more than half of b's height and area, end lower, and start at most 5 rows
    // above b's bottom: with a's top at row 30, b may reach down to row 35. A body 12 rows high
    // thus goes before a mark of 20 above it.
    return 2 * a.box.height() > b.box.height() && 2 * std::abs(a.area) > std::abs(b.area) &&
           a.box.bottom > b.box.bottom && b.box.bottom < a.box.top + kMostOverlap;
  };
  ISLIST<POLY_STEP> outlines;
  for_result_outlines(result, groups, [&](POLY_STEP& outline, const CHAR_GROUP&) { outlines.append_at_end(&outline); });
  outlines.sort([&](const POLY_STEP* a, const POLY_STEP* b) {
    if (lies_under(*a, *b)) return -1;
    return lies_under(*b, *a) ? 1 : b->box.height() - a->box.height();
  });
  return outlines;
}

int result_slant_vote(const CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  const char16_t code = result.choices.empty() ? kEmptyCode : result.choices.front()->codes[0];
  // These characters have slanted strokes even in upright type, so their slant says nothing about
  // the font.
  if (!ChrUIsAlNum(code) || is_one_of(code, u"7VvWwYy")) return 0;
  int vote = 0;
  for (CHAR_GROUP* group : result_groups(result, groups)) {
    if (group->space_kind == BreakKind::none) vote += group_slant(*group).x != 0 ? 1 : -1;
  }
  // Reduces the majority to its sign: two leaning groups and an upright one give 1, a tie gives 0.
  return (vote > 0) - (vote < 0);
}

bool result_update_held(CHAR_RESULT& result, const DLIST<CHAR_GROUP>& groups) {
  if (result.flags.has(ResultFlag::never_held)) {
    result.flags.clear(ResultFlag::held);
    return false;
  }
  // Once set, the flag stays without another look at the groups; here only never_held clears it.
  if (result.flags.has(ResultFlag::held)) return true;
  for (const CHAR_GROUP* group : result_groups(result, groups)) {
    if (group->flags.has(GroupFlag::held)) {
      result.flags.set(ResultFlag::held);
      return true;
    }
  }
  return false;
}

// `largest` is never reset, so it covers outlines that a change has since removed. After a change
// the walk starts over, and outlines that the callback has already declined are shown to it again.
int region_for_each_small_outline(CHAR_RESULT* result, POLY_REGN& region, const SmallOutlineCallback& callback) {
  int largest = 0;
  std::vector<POLY_STEP*> outlines;
  auto gather = [&] {
    outlines.clear();
    for_result_outlines(*result, region.groups, [&](POLY_STEP& outline, const CHAR_GROUP&) {
      outlines.push_back(&outline);
      largest = std::max(largest, std::abs(outline.area));
    });
  };
  gather();
  // Each change may use up one outline.
  std::size_t changes_left = outlines.size();
  for (std::size_t i = 0; i < outlines.size(); ++i) {
    // Dividing by 4.0 keeps the fraction: with a largest area of 10 the limit is 2.5, and an
    // outline of area 2 is still shown.
    if (std::abs(outlines[i]->area) >= largest / 4.0) continue;
    if (callback(result, *outlines[i], region)) {
      if (changes_left-- == 0) break;
      // The callback may have replaced the result or used up outlines, so the old pointers must
      // not be used again.
      gather();
      // Wraps around to 0 with the loop's increment.
      i = static_cast<std::size_t>(-1);
    }
  }
  return largest;
}

}  // namespace tevk
