#pragma once
// Shapes that prototypes are learnt from, and a quick search for the nearest ones.
#include <array>
#include <limits>
#include <span>
#include <vector>

#include "engine/csel/csel_types.h"
#include "tools/models/numbers/products.h"

namespace tevk {

/// A prototype's zones have 16 steps; learning moves them by a 16th of a step.
constexpr int kShapeUnit = 16;
constexpr int kShapeSize = kZoneCount + 1;

/// The zones, then half the aspect value. Always whole numbers, so small that sums of their squares are exact: results
/// don't depend on the processor.
using Shape = std::array<float, kShapeSize>;

struct ClassedShape {
  Shape shape{};
  int shape_class = 0;
};

struct Neighbour {
  int index = 0;
  float distance = std::numeric_limits<float>::infinity();  // squared, in squares of kShapeUnit
};

/// The nearest shape of the same class, and of any other.
struct Neighbours {
  Neighbour own;
  Neighbour foreign;
};

class ShapeIndex {
 public:
  explicit ShapeIndex(std::span<const ClassedShape> shapes);

  std::vector<Neighbours> nearest(std::span<const ClassedShape> wanted) const;

 private:
  /// Shapes of one class, side by side.
  struct Block {
    std::array<TileRow, kShapeSize> values{};
    TileRow squares;  // of the shapes' lengths
    std::array<int, kTileColumns> indices{};
    int shape_class = 0;
  };
  std::vector<Block> blocks_;
};

}  // namespace tevk
