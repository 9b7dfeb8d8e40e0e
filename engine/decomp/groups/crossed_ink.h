#pragma once
#include <array>
#include <vector>

#include "engine/model/outlines/axis.h"

namespace tevk {

class CHAR_GROUP;

/// The edges of a line where it passes a group: each at the group's low and at its high side.
struct LineBand {
  std::array<double, 2> near;
  std::array<double, 2> far;
};

/// The ink of a group under the lines that cross it.
class CrossedInk {
 public:
  void add_band(const CHAR_GROUP& group, Axis line, const LineBand& band);
  /// Of all ink.
  double share() const { return area_ != 0 ? static_cast<double>(covered_) / area_ : 0; }

 private:
  void measure(const CHAR_GROUP& group);

  int area_ = 0;
  int covered_ = 0;
  int crossed_rows_ = 0;                      // under horizontal lines
  std::array<std::vector<int>, 2> profiles_;  // what each row encloses, and each column
};

}  // namespace tevk
