/*
 * Compares the sums of a network layer, which adds up several inputs at once, with a plain loop
 * over the same random weights and levels.
 */
#include "engine/soft/strip_layer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace tevk {
namespace {

/// Their counts are no multiples of what is added up at once.
TEST(StripLayer, AddsUpAllInputsOfAllColumns) {
  constexpr int kInputs = 30, kOutputs = 21, kColumns = 17, kZero = 24;
  std::mt19937 random(1);
  std::vector<int8_t> weights;
  // The last row of weights belongs to no input. It is the constant part of each output.
  for (int i = 0; i < (kInputs + 1) * kOutputs; ++i) weights.push_back(static_cast<int8_t>(random() % 255 - 127));
  // The first two inputs have the greatest weights and, below, the greatest levels, so sums of
  // neighbours get as large as they can.
  std::ranges::fill_n(weights.begin(), 2 * kOutputs, 127);
  // The stride leaves two levels at the end of each column that must not be added. The step of 0.5
  // and the scale of 2 cancel out, so results are whole numbers and can be compared exactly.
  LayerInputs inputs{.levels = {}, .stride = kInputs + 2, .zero = kZero, .steps = std::vector(kColumns, 0.5F)};
  for (int i = 0; i < kColumns * inputs.stride; ++i)
    inputs.levels.push_back(i % inputs.stride < 2 ? LayerInputs::kMostLevel : random() % (LayerInputs::kMostLevel + 1));

  const std::vector<float> outputs = StripLayer(std::vector(kOutputs, 2.0F), weights).outputs_of(inputs);
  ASSERT_EQ(outputs.size(), kColumns * kOutputs);
  for (int column = 0; column < kColumns; ++column) {
    for (int output = 0; output < kOutputs; ++output) {
      // The constant part is scaled by 2 but has no step, hence the factor.
      int sum = 2 * weights[kInputs * kOutputs + output];
      for (int i = 0; i < kInputs; ++i)
        sum += (inputs.levels[column * inputs.stride + i] - kZero) * weights[i * kOutputs + output];
      EXPECT_EQ(outputs[column * kOutputs + output], sum) << column << ", " << output;
    }
  }
}

}  // namespace
}  // namespace tevk
