#include "tools/models/csel/shape_index.h"

#include <algorithm>
#include <bit>
#include <map>
#include <numeric>

namespace tevk {
namespace {

using Floats = float __attribute__((vector_size(16)));
constexpr int kFloats = sizeof(Floats) / sizeof(float);
constexpr int kVectors = 16 / kFloats;
constexpr int kAtOnce = 2;  // shapes that are compared with a block at a time

Floats load(const float* numbers) {
  Floats floats;
  __builtin_memcpy(&floats, numbers, sizeof floats);
  return floats;
}

using Mask = int32_t __attribute__((vector_size(16)));
bool any(Mask mask) {
  const auto halves = std::bit_cast<std::array<uint64_t, 2>>(mask);
  return (halves[0] | halves[1]) != 0;
}

float square_of(const Shape& shape) { return std::inner_product(shape.begin(), shape.end(), shape.begin(), 0.0f); }

}  // namespace

ShapeIndex::ShapeIndex(std::span<const ClassedShape> shapes) {
  std::map<int, std::pair<std::size_t, int>> open;  // a class's last block, and how many stand in it
  for (std::size_t i = 0; i < shapes.size(); ++i) {
    const auto& [shape, shape_class] = shapes[i];
    auto [last, is_new] = open.try_emplace(shape_class);
    auto& [at, count] = last->second;
    if (is_new || count == kBlockSize) {
      at = blocks_.size();
      count = 0;
      blocks_.emplace_back().shape_class = shape_class;
      blocks_.back().squares.fill(std::numeric_limits<float>::infinity());
    }
    Block& block = blocks_[at];
    for (int d = 0; d < kShapeSize; ++d) block.values[d][count] = shape[d];
    block.squares[count] = square_of(shape);
    block.indices[count++] = static_cast<int>(i);
  }
}

std::vector<Neighbours> ShapeIndex::nearest(std::span<const ClassedShape> wanted) const {
  std::vector<Neighbours> found(wanted.size());
  for (const Block& block : blocks_)
    for (std::size_t first = 0; first < wanted.size(); first += kAtOnce) {
      const ClassedShape* shapes[kAtOnce];
      for (std::size_t i = 0; i < kAtOnce; ++i) shapes[i] = &wanted[std::min(first + i, wanted.size() - 1)];
      Floats products[kAtOnce][kVectors]{};
      for (int d = 0; d < kShapeSize; ++d) {
        const float* values = block.values[d].data();
#pragma GCC unroll 8
        for (int k = 0; k < kVectors; ++k)
#pragma GCC unroll 8
          for (int i = 0; i < kAtOnce; ++i) products[i][k] += shapes[i]->shape[d] * load(values + k * kFloats);
      }
      for (std::size_t i = 0; i < kAtOnce && first + i < wanted.size(); ++i) {
        Neighbours& neighbours = found[first + i];
        Neighbour& best = shapes[i]->shape_class == block.shape_class ? neighbours.own : neighbours.foreign;
        for (int k = 0; k < kVectors; ++k) {
          const Floats distances = load(&block.squares[k * kFloats]) - 2 * products[i][k];
          if (!any(distances < best.distance)) continue;
          for (int lane = 0; lane < kFloats; ++lane)
            if (distances[lane] < best.distance) best = {block.indices[k * kFloats + lane], distances[lane]};
        }
      }
    }
  for (std::size_t i = 0; i < wanted.size(); ++i) {
    const float square = square_of(wanted[i].shape);
    found[i].own.distance += square;
    found[i].foreign.distance += square;
  }
  return found;
}

}  // namespace tevk
