#pragma once
// How far an outline reaches to the left and right between two of its chops.
#include <vector>

#include "engine/model/cuts/chop.h"

namespace tevk {

/// Knows the chops of one outline, as long as they stay. Their columns must be set.
class ChopArcs {
 public:
  explicit ChopArcs(const POLY_STEP& outline);

  /// From a chop on to another one or its own partner, whichever comes first. Chops of other outlines take longer.
  ColumnRange columns(const CHOP& from, const CHOP& to) const;

 private:
  ColumnRange run_columns(int first, int end) const;

  const POLY_STEP* outline_;
  // By powers of 2: what so many chops that follow each other cover, for each place to begin. When there are few, only
  // what single ones do.
  std::vector<std::vector<ColumnRange>> runs_;
};

}  // namespace tevk
