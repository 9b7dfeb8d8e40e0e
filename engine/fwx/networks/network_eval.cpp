/*
 * Runs small layered networks on 16-bit inputs. fwx_net_prepare must come first: it rearranges the
 * weights into blocks of 32 outputs and pairs of inputs, the order in which both summing functions
 * read them straight through. fwx_net_forward then takes each layer through sum_inputs and
 * scale_sums and squashes the results into the inputs of the next one. The last layer's results
 * are returned unsquashed.
 */
#include "engine/fwx/networks/network_eval.h"

#include <algorithm>
#include <array>
#include <cstring>
#ifdef __x86_64__
#include <immintrin.h>
#endif

#include "engine/fwx/networks/squashing.h"

namespace tevk {
namespace {

// Bounds a layer's inputs and also its outputs, these after rounding up to whole blocks.
constexpr int kMostUnits = 256;
// Four AVX2 registers of eight sums each.
constexpr int kOutputsAtOnce = 32;

// 45 outputs in units of 32 become 64.
constexpr int rounded_up(int count, int unit) { return (count + unit - 1) / unit * unit; }

/// A layer's inputs, followed by zeros.
using Inputs = std::array<int16_t, kMostUnits>;
using Outputs = std::array<int, kMostUnits>;

// These add up the weighted inputs of each output.

void sum_plainly(const FWX_LAYER& layer, const Inputs& inputs, Outputs& outputs) {
  const int16_t* weights = layer.paired_weights.data();
  for (int first = 0; first < layer.outputs; first += kOutputsAtOnce) {
    std::array<int, kOutputsAtOnce> sums{};
    for (int input = 0; input < layer.inputs; input += 2) {
      for (int& sum : sums) {
        // With an odd number of inputs the last pair reads one past them, where a zero stands.
        sum += inputs[input] * weights[0] + inputs[input + 1] * weights[1];
        weights += 2;
      }
    }
    // Whole blocks are written: a layer of 40 outputs fills 64 places.
    std::ranges::copy(sums, outputs.begin() + first);
  }
}

#ifdef __x86_64__
[[gnu::target("avx2")]] void sum_with_avx2(const FWX_LAYER& layer, const Inputs& inputs, Outputs& outputs) {
  const auto* weights = reinterpret_cast<const __m256i*>(layer.paired_weights.data());
  for (int first = 0; first < layer.outputs; first += kOutputsAtOnce) {
    __m256i sums[4] = {};
#pragma GCC unroll 4
    for (int input = 0; input < layer.inputs; input += 2) {
      int pair;
      std::memcpy(&pair, &inputs[input], sizeof pair);
      // Each 32-bit lane holds the same two inputs. madd multiplies them by an output's two
      // weights and adds the products: 3 and 5 with weights 10 and -2 give 20.
      const __m256i values = _mm256_set1_epi32(pair);
      for (__m256i& sum : sums) {
        sum = _mm256_add_epi32(sum, _mm256_madd_epi16(values, _mm256_loadu_si256(weights++)));
      }
    }
    auto* to = reinterpret_cast<__m256i*>(&outputs[first]);
    for (const __m256i& sum : sums) _mm256_storeu_si256(to++, sum);
  }
}

#endif

void sum_inputs(const FWX_LAYER& layer, const Inputs& inputs, Outputs& outputs) {
#ifdef __x86_64__
  if (__builtin_cpu_supports("avx2")) return sum_with_avx2(layer, inputs, outputs);
#endif
  sum_plainly(layer, inputs, outputs);
}

#ifdef __x86_64__
[[gnu::target_clones("arch=x86-64-v4", "arch=x86-64-v3", "default")]]
#endif
void scale_sums(const FWX_LAYER& layer, Outputs& outputs) {
  // A sixth, without its fraction, then a 32768th, rounded down. What is half a unit off stays so: a quotient that is
  // no whole number can't become one.
  constexpr double kShare = 1.0 / (6 * 32768);
  constexpr double kBelowZero = -6 * 32767 - 0.5;
  const int count = layer.outputs;
  const int8_t* bias = layer.bias.data();
  const double scale = layer.scale;
  for (int output = 0; output < count; ++output) {
    // The bias works like the weight of one more input that is 512 each time.
    const double scaled = scale * (512 * bias[output] + outputs[output]);
    // A scaled sum of -5 gives 0 and one of -6 gives -1, while 196607 still gives 0 and 196608
    // gives 1.
    outputs[output] = static_cast<int>((scaled + (scaled < 0 ? kBelowZero : 0.5)) * kShare);
  }
}

void evaluate(const FWX_LAYER& layer, const Inputs& inputs, Outputs& outputs) {
  sum_inputs(layer, inputs, outputs);
  scale_sums(layer, outputs);
}

}  // namespace

void fwx_net_prepare(FWX_NET& net) {
  for (FWX_LAYER& layer : net.layers) {
    const int inputs = rounded_up(layer.inputs, 2);
    layer.paired_weights.assign(static_cast<std::size_t>(rounded_up(layer.outputs, kOutputsAtOnce)) * inputs, 0);
    const int16_t* weight = layer.weights.data();
    for (int output = 0; output < layer.outputs; ++output) {
      int16_t* const to = layer.paired_weights.data() + output / kOutputsAtOnce * kOutputsAtOnce * inputs;
      for (int input = 0; input < layer.inputs; ++input) {
        // With 10 inputs, the weight of output 33 for input 5 lands at 320 + 128 + 2 + 1 = 451:
        // second block, third pair of inputs, second output, second of the pair.
        to[input / 2 * 2 * kOutputsAtOnce + output % kOutputsAtOnce * 2 + input % 2] = *weight++;
      }
    }
  }
}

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
    // A wider layer before may have left values here, and zeros must follow the inputs.
    std::fill(values.begin() + count, values.end(), 0);
    evaluate(net.layers[i], values, outputs);
  }
  return {outputs.begin(), outputs.begin() + net.layers.back().outputs};
}

std::vector<int> fwx_net_forward(const FWX_FEATURES& features, const FWX_NET& net) {
  std::array<int16_t, std::tuple_size_v<FWX_FEATURES>> inputs;
  // Doubling takes 0..255 to 0..510, about as far as the 499 that squashed values reach.
  std::ranges::transform(features, inputs.begin(), [](uint8_t feature) { return static_cast<int16_t>(2 * feature); });
  return fwx_net_forward(std::span<const int16_t>(inputs), net);
}

}  // namespace tevk
