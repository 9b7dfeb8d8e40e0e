#pragma once
// How far an outline reaches to the left and right between two of its chops.
#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/model/cuts/chop.h"

namespace tevk {

struct ColumnRange {
  int16_t left = 32767;
  int16_t right = -32767;

  void add(const ColumnRange& other) {
    left = std::min(left, other.left);
    right = std::max(right, other.right);
  }
};

/// Knows the chops of one outline, as long as they stay. Their boxes must be set.
class ChopArcs {
 public:
  explicit ChopArcs(const POLY_STEP& outline);

  /// From a chop on to another one or its own partner, whichever comes first. Chops of other outlines take longer.
  ColumnRange columns(const CHOP& from, const CHOP& to) const;

 private:
  std::size_t place_of(const CHOP& chop) const;
  ColumnRange run_columns(std::size_t first, std::size_t end) const;

  const POLY_STEP* outline_;
  std::vector<int32_t> steps_;  // of the chops, ascending; empty when there are few
  // By powers of 2: what so many chops that follow each other cover, for each place to begin.
  std::vector<std::vector<ColumnRange>> runs_;
};

}  // namespace tevk
