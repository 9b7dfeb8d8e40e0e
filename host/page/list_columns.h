#pragma once
// White that runs down a page between columns. `parts` are what stands between the wider gaps of its lines, on a page
// whose columns don't lean.
#include <span>
#include <vector>

#include "host/base/geometry.h"

namespace tevk {

/// Places close to the left of where several parts begin.
std::vector<int> aligned_sides(std::span<const I2BOX> parts, double x_height);

/// The rows between two parts that run through the gutter, where most of the others are.
struct RowRange {
  int above;
  int below;
  bool holds(const I2BOX& part) const { return part.centre().y > above && part.centre().y < below; }
};
RowRange rows_beside(std::span<const I2BOX> parts_by_height, int gutter);
/// From top to bottom by their middles.
std::vector<I2BOX> sorted_by_height(std::span<const I2BOX> parts);

/// The columns of lists that stand side by side, each with headings of its own, as on a menu; none where there are no
/// such lists, or only one. For each pixel to the right, lines fall by `skew`.
std::vector<I2BOX> columns_of_lists(std::span<const I2BOX> parts, double skew, double x_height);

}  // namespace tevk
