#include "engine/fwx/network_eval.h"

#include <algorithm>

#include "engine/fwx/squashing.h"

namespace tevk {
namespace {

std::vector<int> sums(const std::vector<int>& inputs, const FWX_LAYER& layer) {
  std::vector<int> outputs(layer.outputs);
  const int8_t* weights = layer.weights.data();
  for (int unit = 0; unit < layer.outputs; ++unit, weights += layer.inputs) {
    int sum = 0;
    for (int i = 0; i < layer.inputs; ++i) sum += weights[i] * inputs[i];
    const int64_t scaled = (int64_t{512} * layer.bias[unit] + sum) * layer.scale;
    outputs[unit] = static_cast<int>(scaled / 6 >> 15);
  }
  return outputs;
}

}  // namespace

std::vector<int> fwx_net_forward(std::vector<int> inputs, const FWX_NET& net) {
  for (const FWX_LAYER& layer : net.layers) {
    if (static_cast<int>(inputs.size()) != layer.inputs) return {};
    if (&layer != &net.layers.front()) std::ranges::transform(inputs, inputs.begin(), fwx_squash);
    inputs = sums(inputs, layer);
  }
  return inputs;
}

std::vector<int> fwx_net_forward(const FWX_FEATURES& features, const FWX_NET& net) {
  std::vector<int> inputs(features.size());
  std::ranges::transform(features, inputs.begin(), [](uint8_t feature) { return 2 * feature; });
  return fwx_net_forward(std::move(inputs), net);
}

}  // namespace tevk
