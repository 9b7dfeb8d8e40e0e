#pragma once
// Parts characters that only stand too close: whole outlines go to the left or the right, none is cut.
#include "engine/chop/chopper.h"
#include "engine/model/groups/group_editing.h"

namespace tevk {

/// Intervals in a left and a right cluster, with the widest gap between the two.
struct IntervalClusters {
  IntervalClusters(int first_low, int first_high)
      : low(first_low), high(first_high), left_end(first_high), right_start(first_low) {}

  int low;  // of all intervals
  int high;
  int left_end;     // where the left cluster ends
  int right_start;  // where the right one begins: before `left_end` as long as they overlap
};
void merge_interval_extent(IntervalClusters& clusters, int low, int high);

std::optional<ChopperCut> sepchop_find_cut(const ChopperInput& input);
CHAR_GROUP* sepchop_split(ChopperCut& cut, DLIST_ITERATOR<CHAR_GROUP>& place, POLY_REGN& region);
/// The same with copies of the outlines.
TrialSplit split_outlines_by_projection(CHAR_GROUP& group, const ChopperCut& cut, const DLIST<CHAR_GROUP>& groups);

/// Whether the cell can be parted so.
bool has_separator_cut(CHAR_RESULT& cell, const DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
