/*
 * Pins down the integer arithmetic of the networks: the squashing curve, the rounding of a layer's
 * output, the squashing between layers and the weighted sum over many inputs. Small layers are
 * worked out by hand, a large random one is compared with a plain inner product.
 */
#include "engine/fwx/networks/network_eval.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "engine/fwx/networks/squashing.h"

namespace tevk {
namespace {

TEST(NetworkEval, SquashesInAnS) {
  const std::pair<int, int> values[] = {{0, 0},     {1, 2},     {50, 143},    {100, 264},  {200, 414},
                                        {511, 499}, {600, 499}, {-600, -499}, {-100, -264}};
  for (const auto& [value, squashed] : values) EXPECT_EQ(fwx_squash(value), squashed) << value;
  // The curve may be flat but must not fall, also where it reaches its limit of 499.
  for (int value = 1; value < 520; ++value) EXPECT_GE(fwx_squash(value), fwx_squash(value - 1)) << value;
}

std::vector<int> forward(const std::vector<int16_t>& inputs, FWX_NET net) {
  // A network has to be prepared before it is run; taking it by value leaves the caller's layers
  // as they were.
  fwx_net_prepare(net);
  return fwx_net_forward(inputs, net);
}

TEST(NetworkEval, HandsFromLayerToLayer) {
  constexpr int kUnit = 6 * 32768 / 512;  // a scale at which a bias of 1 gives 1
  const FWX_LAYER first{.inputs = 2, .outputs = 2, .weights = {1, 0, 1, 1}, .bias = {100, -100}, .scale = kUnit};
  const FWX_LAYER second{.inputs = 2, .outputs = 1, .weights = {127, -1}, .bias = {0}, .scale = kUnit};
  // Bias counts 512 times: (512 + 51200) * 64 >> 15 is 101. The second output, -50687 * 64 /
  // 32768, is just above -99 and goes down to it.
  EXPECT_EQ(forward({512, 1}, {.layers = {first}}), (std::vector<int>{101, -99}));
  EXPECT_EQ(forward({-1, 0}, {.layers = {first}}), (std::vector<int>{99, -101})) << "rounds down";
  // The second layer gets squashed values. The sum is positive, so dividing by 512 rounds as the
  // shift does.
  const int sum = 127 * fwx_squash(101) - fwx_squash(-99);
  EXPECT_EQ(forward({512, 1}, {.layers = {first, second}}), std::vector<int>{sum / 512});
  EXPECT_TRUE(forward({512}, {.layers = {first}}).empty()) << "inputs that don't fit";
}

TEST(NetworkEval, WeighsEachOfManyInputs) {
  std::mt19937 random(1);
  FWX_LAYER layer{.inputs = 91, .outputs = 70, .scale = 40};
  std::vector<int16_t> inputs(layer.inputs);
  for (int16_t& input : inputs) input = static_cast<int16_t>(random() % 511);
  for (int i = 0; i < layer.inputs * layer.outputs; ++i) layer.weights.push_back(random() % 256 - 128);
  for (int i = 0; i < layer.outputs; ++i) layer.bias.push_back(random() % 256 - 128);
  std::vector<int> expected;
  for (int output = 0; output < layer.outputs; ++output) {
    const int sum = std::inner_product(inputs.begin(), inputs.end(), layer.weights.begin() + output * layer.inputs,
                                       512 * layer.bias[output]);
    // The order matters for negative sums: the division cuts towards zero, the shift then rounds
    // down. The largest sum is about 6 million, so times 40 it still fits an int.
    expected.push_back(sum * layer.scale / 6 >> 15);
  }
  EXPECT_EQ(forward(inputs, {.layers = {layer}}), expected);
}

}  // namespace
}  // namespace tevk
