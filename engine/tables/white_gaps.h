#pragma once
#include <span>
#include <vector>

#include "engine/tables/text_rows.h"

namespace tevk {

/// How many rows have text at each place between two others.
class RowCover {
 public:
  /// Text that is less than `least` pixels wide there doesn't count.
  RowCover(std::span<const TextRow> rows, int left, int right, int least);

  int rows() const { return rows_; }
  /// Gaps with text on both sides, at least so wide, that at most so many rows cross.
  std::vector<TextSpan> gaps(int most_crossing, int least_width) const;
  /// The widest part of a gap that the fewest rows cross.
  TextSpan clearest_part(const TextSpan& gap) const;

 private:
  int left_;
  int rows_ = 0;
  std::vector<int> counts_;
};

}  // namespace tevk
