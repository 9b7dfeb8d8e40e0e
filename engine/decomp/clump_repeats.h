#pragma once
#include "engine/model/axis.h"

namespace tevk {

class CHAR_GROUP;
class CLUMP_BUCKETS;

/// Marks groups that repeat in even steps along a row or a column.
void find_bucket_repeats(CLUMP_BUCKETS& grid);

struct ClumpReach {
  int from;  // along the axis; the search may go either way
  int to;
  int cross_low;  // the centre lies between these across the axis
  int cross_high;
  bool must_overlap = true;  // across the axis
};
/// The nearest group from a place on along an axis; null when there is none.
CHAR_GROUP* next_clump(CLUMP_BUCKETS& grid, const CHAR_GROUP& clump, Axis axis, const ClumpReach& reach);

}  // namespace tevk
