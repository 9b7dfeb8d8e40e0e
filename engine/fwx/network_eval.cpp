#include "engine/fwx/network_eval.h"

#include <algorithm>
#include <array>

#include "engine/fwx/squashing.h"

namespace tevk {
namespace {

constexpr int kMostInputs = 256;
constexpr int kBlock = 16;  // inputs that are multiplied at once

/// A layer's inputs, followed by zeros.
using Inputs = std::array<int16_t, kMostInputs>;

/// The weighted inputs of each output.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
void sum_inputs(const FWX_LAYER& layer, const Inputs& inputs, std::vector<int>& sums) {
  const int blocks = (layer.inputs + kBlock - 1) / kBlock;
  const int16_t* weights = layer.weights.data();
  const int16_t* end = weights + layer.weights.size();
  for (int& sum : sums) {
    // Zeros may meet the weights of the next output, but nothing behind the last ones.
    const int count = end - weights >= kBlock * blocks ? kBlock * blocks : layer.inputs;
    sum = 0;
    for (int i = 0; i < count; ++i) sum += inputs[i] * weights[i];
    weights += layer.inputs;
  }
}

std::vector<int> outputs_of(const FWX_LAYER& layer, const Inputs& inputs) {
  std::vector<int> outputs(layer.outputs);
  sum_inputs(layer, inputs, outputs);
  for (int unit = 0; unit < layer.outputs; ++unit) {
    const int64_t scaled = (int64_t{512} * layer.bias[unit] + outputs[unit]) * layer.scale;
    outputs[unit] = static_cast<int>(scaled / 6 >> 15);
  }
  return outputs;
}

}  // namespace

std::vector<int> fwx_net_forward(std::span<const int16_t> inputs, const FWX_NET& net) {
  if (static_cast<int>(inputs.size()) != net.layers.front().inputs) return {};
  Inputs values{};
  std::ranges::copy(inputs, values.begin());
  std::vector<int> outputs = outputs_of(net.layers.front(), values);
  for (const FWX_LAYER& layer : std::span(net.layers).subspan(1)) {
    if (static_cast<int>(outputs.size()) != layer.inputs) return {};
    const auto end = std::ranges::transform(outputs, values.begin(), [](int output) {
                       return static_cast<int16_t>(fwx_squash(output));
                     }).out;
    std::fill(end, values.end(), 0);
    outputs = outputs_of(layer, values);
  }
  return outputs;
}

std::vector<int> fwx_net_forward(const FWX_FEATURES& features, const FWX_NET& net) {
  std::array<int16_t, std::tuple_size_v<FWX_FEATURES>> inputs;
  std::ranges::transform(features, inputs.begin(), [](uint8_t feature) { return static_cast<int16_t>(2 * feature); });
  return fwx_net_forward(std::span<const int16_t>(inputs), net);
}

}  // namespace tevk
