/*
 * Runs a network in whole numbers, layer by layer: each layer sums weighted inputs, adds its bias
 * and scales the result, and between two layers the outputs are squashed into the next inputs.
 * Sums are read from the padded weights alone, so fwx_net_prepare has to run before the first
 * forward pass and again after weights change. The last layer's outputs are answered without
 * squashing.
 */
#include "engine/fwx/network_eval.h"

#include <algorithm>
#include <array>

#include "engine/fwx/squashing.h"

namespace tevk {
namespace {

// Limits a layer's inputs and outputs, padding included, since the buffers have this fixed size.
constexpr int kMostUnits = 256;
constexpr int kInputsAtOnce = 16;
constexpr int kOutputsAtOnce = 4;  // share an input that was fetched

// Rounds up to a multiple of the unit: 81 inputs in steps of 16 make 96.
constexpr int padded(int count, int unit) { return (count + unit - 1) / unit * unit; }

/// A layer's inputs, followed by zeros.
using Inputs = std::array<int16_t, kMostUnits>;
using Outputs = std::array<int, kMostUnits>;

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
void evaluate(const FWX_LAYER& layer, const Inputs& inputs, Outputs& outputs) {
  const int count = layer.outputs;
  const int row = padded(layer.inputs, kInputsAtOnce);
  const int16_t* weights = layer.padded_weights.data();
  // With a count that is no multiple of four, the last round also writes sums of zero rows; the
  // loop below leaves them alone.
  for (int output = 0; output < count; output += kOutputsAtOnce, weights += kOutputsAtOnce * row) {
    int a = 0, b = 0, c = 0, d = 0;
    for (int i = 0; i < row; ++i) {
      a += inputs[i] * weights[i];
      b += inputs[i] * weights[i + row];
      c += inputs[i] * weights[i + 2 * row];
      d += inputs[i] * weights[i + 3 * row];
    }
    outputs[output] = a;
    outputs[output + 1] = b;
    outputs[output + 2] = c;
    outputs[output + 3] = d;
  }
  // A sixth, without its fraction, then a 32768th, rounded down. What is half a unit off stays so: a quotient that is
  // no whole number can't become one.
  constexpr double kShare = 1.0 / (6 * 32768);
  // The cast cuts towards zero, so negative values are shifted first: -5 becomes -196607.5 and
  // gives 0, -6 becomes -196608.5 and gives -1.
  constexpr double kBelowZero = -6 * 32767 - 0.5;
  const int8_t* bias = layer.bias.data();
  const double scale = layer.scale;
  for (int output = 0; output < count; ++output) {
    // The bias acts as a weight on a constant input of 512.
    const double scaled = scale * (512 * bias[output] + outputs[output]);
    outputs[output] = static_cast<int>((scaled + (scaled < 0 ? kBelowZero : 0.5)) * kShare);
  }
}

}  // namespace

void fwx_net_prepare(FWX_NET& net) {
  for (FWX_LAYER& layer : net.layers) {
    const int row = padded(layer.inputs, kInputsAtOnce);
    // Clears as well as sizes, so padding is zero and a second call gives the same layout.
    layer.padded_weights.assign(static_cast<std::size_t>(padded(layer.outputs, kOutputsAtOnce)) * row, 0);
    for (int output = 0; output < layer.outputs; ++output) {
      std::copy_n(layer.weights.begin() + output * layer.inputs, layer.inputs,
                  layer.padded_weights.begin() + output * row);
    }
  }
}

// Answers an empty vector when the inputs don't fit the first layer, or a layer doesn't fit the
// one before.
std::vector<int> fwx_net_forward(std::span<const int16_t> inputs, const FWX_NET& net) {
  if (static_cast<int>(inputs.size()) != net.layers.front().inputs) return {};
  Inputs values{};
  std::ranges::copy(inputs, values.begin());
  Outputs outputs;
  evaluate(net.layers.front(), values, outputs);
  for (std::size_t i = 1; i < net.layers.size(); ++i) {
    const int count = net.layers[i - 1].outputs;
    if (count != net.layers[i].inputs) return {};
    fwx_squash(std::span(outputs).first(count), values);
    std::fill(values.begin() + count, values.end(), 0);
    evaluate(net.layers[i], values, outputs);
  }
  return {outputs.begin(), outputs.begin() + net.layers.back().outputs};
}

std::vector<int> fwx_net_forward(const FWX_FEATURES& features, const FWX_NET& net) {
  std::array<int16_t, std::tuple_size_v<FWX_FEATURES>> inputs;
  // Doubled values reach 510, more than a feature's own type holds.
  std::ranges::transform(features, inputs.begin(), [](uint8_t feature) { return static_cast<int16_t>(2 * feature); });
  return fwx_net_forward(std::span<const int16_t>(inputs), net);
}

}  // namespace tevk
