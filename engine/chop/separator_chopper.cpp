/*
 * Projects outlines onto an axis across the slant of the writing and gathers their extents in two
 * clusters. If these are far enough apart, twice the middle between them becomes the cut's
 * `divide`. The splitting functions send each outline left or right by that number, so they need
 * `divide` and `slant` from the same cut. Finding a cut also notes the outcome in the cell, where
 * has_separator_cut looks it up.
 */
#include "engine/chop/separator_chopper.h"

#include <algorithm>
#include <memory>

#include "engine/model/groups/char_group.h"
#include "engine/model/groups/char_result.h"
#include "engine/model/groups/group_run.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

/// 0: only the first group of a cell, and only leaning letters; 1: all groups, and upright letters too; 2: also a
/// second slant.
INT_THRESHOLD sepchop_multi_group{1};

constexpr int kUpright = 1;
constexpr int kSlants[] = {4, 3};  // rows to a column in which letters lean

struct Interval {
  int low;
  int high;
  // Twice the middle, on the same scale as `divide`, so that no half is lost to rounding.
  int sum() const { return low + high; }
};

/// What the outline covers across letters of a slant; of a column in so many rows the unit is one row.
Interval extent_across(const POLY_STEP& outline, int slant) {
  if (slant == kUpright) return {outline.box.left, outline.box.right};
  // The values are slant * x + y. With slant 4, the points (10, 20) and (11, 16) both give 60, as
  // they lie on one leaning line.
  const VALUE_RANGE range = outline.projection_range({-1, slant});
  return {range.min, range.max};
}

// A small overlap is allowed, below half the width of either cluster: 0 to 20 and 16 to 40 overlap
// by 4, less than 10 and 12. A single interval overlaps itself entirely and so never passes.
bool are_apart(const IntervalClusters& clusters) {
  const int overlap = clusters.left_end - clusters.right_start;
  return overlap < 0 ||
         (overlap < (clusters.high - clusters.right_start) / 2 && overlap < (clusters.left_end - clusters.low) / 2);
}

/// The outlines of the cell as intervals, in two clusters.
IntervalClusters clusters_of(const ChopperInput& input, int slant) {
  const CHAR_RESULT& cell = input.cell;
  const Interval first = extent_across(*cell.first_group->outlines.front(), slant);
  IntervalClusters clusters(first.low, first.high);
  const bool takes_all = sepchop_multi_group > 0;
  for (const CHAR_GROUP* group : result_groups(cell, input.groups)) {
    for (const POLY_STEP* outline : group->outlines) {
      if (outline == cell.first_group->outlines.front()) continue;
      const Interval extent = extent_across(*outline, slant);
      merge_interval_extent(clusters, extent.low, extent.high);
    }
    if (!takes_all) break;
  }
  return clusters;
}

/// Whether the cell has outlines that can go to two sides.
bool may_be_parted(const CHAR_RESULT& cell) {
  const CHAR_GROUP& first = *cell.first_group;
  if (cell.group_count > 1 && sepchop_multi_group == 0) return false;
  // clusters_of reads the front outline of the first group unasked, so an empty group has to be
  // turned down here.
  if (first.outlines.empty() || (cell.group_count == 1 && first.outlines.size() < 2)) return false;
  return first.space_kind == BreakKind::none;
}

/// The line between the clusters, from the bottom to the top of the cell.
void set_cut_line(ChopperCut& cut, const I2BOX& box) {
  const int height = box.height();
  if (cut.slant == kUpright) {
    cut.start = {cut.divide / 2, box.bottom};
    cut.vector = {0, -height};
  } else {
    const auto slant = static_cast<float>(cut.slant);
    // Solves slant * x + y = divide / 2 for x at the bottom row. Slant 4, divide 200, bottom 60
    // and height 40 give a line from (10, 60) to (20, 20), and both ends yield 100.
    cut.start = {
        static_cast<int>((static_cast<float>(cut.divide) * 0.5F - static_cast<float>(box.bottom)) / slant + 0.5F),
        box.bottom};
    cut.vector = {(cut.slant / 2 + height) / cut.slant, -height};
  }
  cut.side = cut.vector;
}

std::optional<ChopperCut> find_separation(const ChopperInput& input) {
  if (!may_be_parted(input.cell)) return {};
  const auto try_slant = [&input](int slant) -> std::optional<ChopperCut> {
    const IntervalClusters clusters = clusters_of(input, slant);
    if (!are_apart(clusters)) return {};
    std::optional<ChopperCut> cut(std::in_place);
    cut->divide = clusters.left_end + clusters.right_start;
    cut->slant = slant;
    set_cut_line(*cut, input.cell.box);
    return cut;
  };
  // Setting 0 tries slant 4 alone, 1 then goes on to upright, and 2 tries slant 3 in between.
  for (const int slant : kSlants) {
    if (auto cut = try_slant(slant)) return cut;
    if (sepchop_multi_group < 2) break;
  }
  if (sepchop_multi_group == 0) return {};
  return try_slant(kUpright);
}

// An outline whose middle is exactly on the line goes left.
bool lies_right(const POLY_STEP& outline, int divide, int slant) {
  return extent_across(outline, slant).sum() > divide;
}

}  // namespace

// Keeps the widest gap seen so far. From 0 to 10, adding 14 to 20 puts the gap at 10 to 14; adding
// 30 to 35 moves it to 20 to 30, and the former right cluster joins the left one.
void merge_interval_extent(IntervalClusters& clusters, int low, int high) {
  auto& [all_low, all_high, left_end, right_start] = clusters;
  const int gap = right_start - left_end;
  if (low - all_high > gap && low - all_high > all_low - high) {
    left_end = all_high;
    right_start = low;
    all_high = std::max(all_high, high);
    return;
  }
  if (all_low - high > gap) {
    left_end = high;
    right_start = all_low;
    all_low = std::min(all_low, low);
    return;
  }
  all_low = std::min(all_low, low);
  all_high = std::max(all_high, high);
  const bool holds_right_start = low < right_start && right_start <= high;
  const bool holds_left_end = low <= left_end && left_end < high;
  const bool lies_in_gap = left_end < low && high < right_start;
  // An interval in the gap, or over both its edges, goes to the nearer cluster. Between 10 and 30,
  // one from 12 to 16 moves the left end to 16; on a tie the right cluster gets it.
  if ((holds_right_start && holds_left_end) || lies_in_gap) {
    if (low - left_end < right_start - high) {
      left_end = high;
    } else {
      right_start = low;
    }
  } else if (holds_right_start) {
    right_start = low;
  } else if (holds_left_end) {
    left_end = high;
  }
}

// Notes a failure as well, together with the box that the answer holds for.
std::optional<ChopperCut> sepchop_find_cut(const ChopperInput& input) {
  std::optional<ChopperCut> cut = find_separation(input);
  input.cell.flags.set(ResultFlag::separator_cut, cut.has_value());
  input.cell.parted_box = input.cell.box;
  return cut;
}

CHAR_GROUP* sepchop_split(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region) {
  CHAR_GROUP* group = *place;
  if (!group || group->outlines.size() < 2) return nullptr;
  ISLIST<POLY_STEP> left;
  ISLIST<POLY_STEP> right;
  while (POLY_STEP* outline = group->outlines.pop_front()) {
    (lies_right(*outline, cut.divide, cut.slant) ? right : left).append_at_end(outline);
  }
  const bool is_parted = !left.empty() && !right.empty();
  // The outlines were all taken out above, so they have to go back even if they ended up on one
  // side.
  group_move_outline_boxes(*group, left.empty() ? right : left);
  if (!is_parted) return nullptr;
  CHAR_GROUP* piece = group_init_copy(*group);
  group_move_outline_boxes(*piece, right);
  group_insert_piece(group, piece, region.groups);
  return piece;
}

// The group keeps its outlines, but their chop links are cleared.
TrialSplit split_outlines_by_projection(CHAR_GROUP& group, const ChopperCut& cut, const DLIST<CHAR_GROUP>& groups) {
  CutSides sides;
  for (POLY_STEP* outline : group.outlines) {
    auto copy = std::make_unique<POLY_STEP>();
    copy->copy_from(*outline);
    outline->clear_chop_links();
    copy->parent = nullptr;
    (lies_right(*outline, cut.divide, cut.slant) ? sides.right : sides.left).append_at_end(copy.release());
  }
  if (!sides.left.empty() && !sides.right.empty()) return group_trial_chain(&group, sides, groups);
  // With one side empty no trial takes the copies over, and the lists were given ownership of
  // them.
  delete_poly_list(sides.left);
  delete_poly_list(sides.right);
  return {};
}

bool has_separator_cut(CHAR_RESULT& cell, const DLIST<CHAR_GROUP>& groups) {
  // Looks again only if the box has changed since the last answer and no chop was tried yet;
  // otherwise the noted flag stands.
  if (cell.chop_tries == 0 && cell.parted_box != cell.box) sepchop_find_cut({cell, groups});
  return cell.flags.has(ResultFlag::separator_cut);
}

}  // namespace tevk
