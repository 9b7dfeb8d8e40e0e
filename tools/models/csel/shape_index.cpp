/*
 * Finds for each shape the nearest one of its own class and the nearest of any other, by comparing
 * it with all that are indexed. The constructor sorts the shapes into blocks of one class each,
 * with their squared lengths. The search multiplies a group of wanted shapes with a whole block at
 * once and derives the distances from the products.
 */
#include "tools/models/csel/shape_index.h"

#include <algorithm>
#include <map>
#include <numeric>

namespace tevk {
namespace {

float square_of(const Shape& shape) { return std::inner_product(shape.begin(), shape.end(), shape.begin(), 0.0f); }

/// Where the least number stands, when it is below a limit; else -1, which is soon seen.
int least_below(float limit, const TileRow& numbers) {
  int below = 0;
  for (const float number : numbers) below += number < limit;
  return below ? static_cast<int>(std::ranges::min_element(numbers) - numbers.begin()) : -1;
}

}  // namespace

ShapeIndex::ShapeIndex(std::span<const ClassedShape> shapes) {
  std::map<int, std::pair<std::size_t, int>> open;  // a class's last block, and how many stand in it
  blocks_.reserve(shapes.size() / kTileColumns + 1);
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    const auto& [shape, shape_class] = shapes[i];
    auto [last, is_new] = open.try_emplace(shape_class);
    auto& [at, count] = last->second;
    if (is_new || count == kTileColumns) {
      at = blocks_.size();
      count = 0;
      blocks_.emplace_back().shape_class = shape_class;
      // Columns that stay unused keep an infinite square, so their distance is never below a limit
      // and their index is never read.
      blocks_.back().squares.fill(std::numeric_limits<float>::infinity());
    }
    // Looked up by number each time, because adding a block may move the others.
    Block& block = blocks_[at];
    for (int d = 0; d < kShapeSize; ++d) block.values[d][count] = shape[d];
    block.squares[count] = square_of(shape);
    block.indices[count++] = static_cast<int>(i);
  }
}

std::vector<Neighbours> ShapeIndex::nearest(std::span<const ClassedShape> wanted) const {
  std::vector<float> squares(wanted.size());
  std::ranges::transform(wanted, squares.begin(), [](const ClassedShape& one) { return square_of(one.shape); });
  std::vector<Neighbours> found(wanted.size());
  for (const Block& block : blocks_)
    for (std::size_t first = 0; first < wanted.size(); first += kTileRows) {
      const std::size_t count = std::min<std::size_t>(kTileRows, wanted.size() - first);
      std::array<const float*, kTileRows> vectors;
      // The last group may be short. Its final shape is repeated to fill the tile, and the rows
      // beyond count are ignored.
      for (std::size_t i = 0; i < kTileRows; ++i) vectors[i] = wanted[first + std::min(i, count - 1)].shape.data();
      const ProductTile products = multiply_tile(vectors, block.values);
      for (std::size_t i = first; i < first + count; ++i) {
        // One choice serves the whole row, since a block holds a single class.
        Neighbour& best = wanted[i].shape_class == block.shape_class ? found[i].own : found[i].foreign;
        TileRow distances;
        // The squared distance is a² - 2ab + b². For (3, 4) and (3, 1) that is 25 - 26 + 10 = 9.
        for (int k = 0; k < kTileColumns; ++k)
          distances[k] = squares[i] - 2 * products[i - first][k] + block.squares[k];
        if (const int k = least_below(best.distance, distances); k >= 0) best = {block.indices[k], distances[k]};
      }
    }
  return found;
}

}  // namespace tevk
