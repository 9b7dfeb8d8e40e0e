#include "engine/fwx/network_eval.h"

#include <algorithm>
#include <numeric>

#include "engine/fwx/squashing.h"

namespace tevk {
namespace {

std::vector<int> outputs_of(const FWX_LAYER& layer, const std::vector<int16_t>& inputs) {
  std::vector<int> outputs(layer.outputs);
  const int16_t* weights = layer.weights.data();
  for (int unit = 0; unit < layer.outputs; ++unit, weights += layer.inputs) {
    const int sum = std::inner_product(inputs.begin(), inputs.end(), weights, 0);
    const int64_t scaled = (int64_t{512} * layer.bias[unit] + sum) * layer.scale;
    outputs[unit] = static_cast<int>(scaled / 6 >> 15);
  }
  return outputs;
}

}  // namespace

std::vector<int> fwx_net_forward(std::vector<int16_t> inputs, const FWX_NET& net) {
  std::vector<int> outputs;
  for (const FWX_LAYER& layer : net.layers) {
    if (!outputs.empty()) {
      inputs.resize(outputs.size());
      std::ranges::transform(outputs, inputs.begin(),
                             [](int output) { return static_cast<int16_t>(fwx_squash(output)); });
    }
    if (static_cast<int>(inputs.size()) != layer.inputs) return {};
    outputs = outputs_of(layer, inputs);
  }
  return outputs;
}

std::vector<int> fwx_net_forward(const FWX_FEATURES& features, const FWX_NET& net) {
  std::vector<int16_t> inputs(features.size());
  std::ranges::transform(features, inputs.begin(), [](uint8_t feature) { return static_cast<int16_t>(2 * feature); });
  return fwx_net_forward(std::move(inputs), net);
}

}  // namespace tevk
