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

/// The weighted inputs of each output. Four are summed side by side, so that an input is fetched once for them all.
#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
void sum_inputs(const FWX_LAYER& layer, const Inputs& inputs, std::vector<int>& sums) {
  const std::ptrdiff_t row = layer.inputs;
  const int padded = (layer.inputs + kBlock - 1) / kBlock * kBlock;
  const int16_t* weights = layer.weights.data();
  const int16_t* const end = weights + layer.weights.size();
  int* sum = sums.data();
  int* const sums_end = sum + sums.size();
  // Zeros may meet the weights of the next output, but nothing behind the last ones.
  for (; sums_end - sum >= 4 && end - weights >= 3 * row + padded; sum += 4, weights += 4 * row) {
    int a = 0, b = 0, c = 0, d = 0;
    for (int i = 0; i < padded; ++i) {
      a += inputs[i] * weights[i];
      b += inputs[i] * weights[i + row];
      c += inputs[i] * weights[i + 2 * row];
      d += inputs[i] * weights[i + 3 * row];
    }
    sum[0] = a;
    sum[1] = b;
    sum[2] = c;
    sum[3] = d;
  }
  for (; sum != sums_end; ++sum, weights += row) {
    *sum = 0;
    for (int i = 0; i < layer.inputs; ++i) *sum += inputs[i] * weights[i];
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
