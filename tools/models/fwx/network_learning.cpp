/*
 * Trains a network with one hidden layer by gradient descent and turns it into the whole numbers
 * that the classifier counts in. learn_network numbers the classes and makes a lesson of each
 * sample, and learn takes the shuffled lessons batch by batch. The slices of a batch go through
 * gradient in parallel and only read the weights, which learn changes between batches. At the end
 * layer_of rounds both matrices to bytes. Lessons point into the samples, so these must stay in
 * place until training ends.
 */
#include "tools/models/fwx/network_learning.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "host/base/task.h"
#include "tools/models/numbers/descent.h"
#include "tools/models/numbers/exponential.h"

namespace tevk {
namespace {

constexpr int kInputs = std::tuple_size_v<FWX_FEATURES>;
constexpr int kSlices = 8;  // of a batch; they are fixed, so that any number of threads finds the same
constexpr int kSliceSize = 32;
constexpr int kBatch = kSlices * kSliceSize;

// A quotient of polynomials close to tanh. The clamp is needed: at 4.97 the quotient has
// practically reached 1, and further out it would exceed 1, where the slope 1 - value * value in
// gradient turns negative.
float squash(float x) {
  x = std::clamp(x, -4.97F, 4.97F);
  const float q = x * x;
  return x * (135135 + q * (17325 + q * (378 + q))) / (135135 + q * (62370 + q * (3150 + q * 28)));
}

/// Inputs and hidden units have one more, always 1, whose weights are the biases.
struct Weights {
  Matrix hidden;
  Matrix output;
};

/// Turns outputs into their errors: the answer is to be the logarithm of its own probability.
void outputs_to_errors(std::span<float> outputs, int right) {
  constexpr double kOwnProbability = 0.05;
  const float most = *std::ranges::max_element(outputs);
  double sum = 0;
  for (float& output : outputs) {
    // Less the largest output, the exponents are 0 at most, so that nothing overflows. The
    // logarithm below adds `most` again.
    output = static_cast<float>(exponential(output - most));
    sum += output;
  }
  // The slope of -log(probability) + 0.05 * log(total)², where the total is the sum of the
  // exponentials. The second part draws the total towards 1, so that an output is a logarithm
  // without a division. Outputs 0 and 0 have the total 2, its logarithm is 0.69 and `part` 0.535:
  // the errors are -0.465 for the right one and 0.535 for the other.
  const auto part = static_cast<float>((1 + 2 * kOwnProbability * (std::log(sum) + most)) / sum);
  for (float& output : outputs) output *= part;
  outputs[right] -= 1;
}

struct Lesson {
  const CellSample* sample;
  int output;
};

/// How the weights should change by some letters, added up.
Weights gradient(const Weights& weights, const Matrix& output_transposed, std::span<const Lesson> lessons) {
  const int count = static_cast<int>(lessons.size());
  Matrix inputs(count, kInputs + 1);
  for (int i = 0; i < count; ++i) {
    std::ranges::transform(lessons[i].sample->features, inputs.row(i).begin(),
                           [](uint8_t feature) { return static_cast<float>(feature) / 255; });
    inputs.row(i).back() = 1;
  }
  const Matrix sums = product(inputs, weights.hidden);
  Matrix hidden(count, sums.columns + 1);
  for (int i = 0; i < count; ++i) {
    std::ranges::transform(sums.row(i), hidden.row(i).begin(), squash);
    hidden.row(i).back() = 1;
  }
  Matrix errors = product(hidden, weights.output);
  for (int i = 0; i < count; ++i) outputs_to_errors(errors.row(i), lessons[i].output);

  const Matrix passed_back = product(errors, output_transposed);
  Matrix hidden_errors(count, sums.columns);
  for (int i = 0; i < count; ++i) {
    // passed_back has one more column, for the unit that is always 1. No weights lead into that
    // unit, so its error is left out.
    for (int unit = 0; unit < sums.columns; ++unit) {
      const float value = hidden.row(i)[unit];
      hidden_errors.row(i)[unit] = passed_back.row(i)[unit] * (1 - value * value);
    }
  }
  return {product(transposed(inputs), hidden_errors), product(transposed(hidden), errors)};
}

Weights learn(std::vector<Lesson>& lessons, const NetworkPlan& plan, int outputs) {
  constexpr float kHighestRate = 0.002F;
  constexpr float kWarm = 0.05F;
  const auto deviation = [](float spread, int inputs) { return spread / std::sqrt(static_cast<float>(inputs)); };
  Random random(plan.hidden_units);
  Weights weights{random_layer(kInputs, plan.hidden_units, deviation(1.5F, kInputs), random),
                  random_layer(plan.hidden_units, outputs, deviation(1, plan.hidden_units), random)};
  Descent hidden(weights.hidden, kBatch), output(weights.output, kBatch);
  // Lessons beyond the last full batch are left out of a pass, and the next shuffle may bring them
  // in. Fewer than 256 make no batch: the weights then stay as they were drawn.
  const int batches = static_cast<int>(lessons.size()) / kBatch;
  for (int pass = 0; pass < plan.passes; ++pass) {
    random.shuffle(std::span(lessons));
    for (int batch = 0; batch < batches; ++batch) {
      // Made anew for each batch, because output.step changes the weights. The slices share it.
      const Matrix output_transposed = transposed(weights.output);
      std::array<Weights, kSlices> gradients;
      run_parallel(kSlices, [&](int slice) {
        const std::size_t first = static_cast<std::size_t>(batch) * kBatch + slice * kSliceSize;
        gradients[slice] = gradient(weights, output_transposed, std::span(lessons).subspan(first, kSliceSize));
      });
      std::array<const Matrix*, kSlices> parts;
      const float progress = static_cast<float>(pass * batches + batch + 1) / (plan.passes * batches);
      const float rate = learning_rate(progress, kHighestRate, kWarm);
      std::ranges::transform(gradients, parts.begin(), [](const Weights& part) { return &part.hidden; });
      hidden.step(weights.hidden, parts, rate);
      std::ranges::transform(gradients, parts.begin(), [](const Weights& part) { return &part.output; });
      output.step(weights.output, parts, rate);
    }
  }
  return weights;
}

/// In whole numbers, as the classifier counts. Weights and biases are multiplied with what it expects of each.
FWX_LAYER layer_of(const Matrix& weights, double weight_factor, double bias_factor, double bias_shift) {
  constexpr double kUnit = 6.0 * 32768 * 170;
  constexpr double kMostByte = 127;
  const int inputs = weights.rows - 1;
  const auto value = [&](int input, int output) {
    const double weight = weights.row(input)[output];
    return input == inputs ? (weight + bias_shift) * bias_factor : weight * weight_factor;
  };
  double most = 0;
  for (int input = 0; input <= inputs; ++input)
    for (int output = 0; output < weights.columns; ++output) most = std::max(most, std::abs(value(input, output)));
  FWX_LAYER layer{.inputs = inputs, .outputs = weights.columns};
  // Rounded up, so that the largest value still fits into 127: for 0.001 the product with kUnit is
  // 33423, the scale 264 and the byte 127. Where the limit of 65535 holds, the clamp below cuts
  // what is too large.
  layer.scale = static_cast<int>(std::min(std::ceil(most * kUnit / kMostByte), 65535.0));
  const auto byte = [&](int input, int output) {
    return static_cast<int8_t>(
        std::clamp(std::round(value(input, output) * kUnit / layer.scale), -kMostByte, kMostByte));
  };
  for (int output = 0; output < weights.columns; ++output) {
    layer.bias.push_back(byte(inputs, output));
    for (int input = 0; input < inputs; ++input) layer.weights.push_back(byte(input, output));
  }
  return layer;
}

}  // namespace

FWX_NET learn_network(std::span<const CellSample> samples, const NetworkPlan& plan) {
  FWX_NET net;
  std::vector<Lesson> lessons;
  for (const CellSample& sample : samples) {
    const auto known = std::ranges::find(net.codes, sample.character_class);
    // A new class isn't among the codes yet, but the end is just the place that it gets: classes
    // 65, 66, 65 become outputs 0, 1, 0.
    lessons.push_back({&sample, static_cast<int>(known - net.codes.begin())});
    if (known == net.codes.end()) net.codes.push_back(sample.character_class);
  }
  const Weights weights = learn(lessons, plan, static_cast<int>(net.codes.size()));
  constexpr double kGain = 1000.0 / 170;
  constexpr double kShift = 2;  // an answer of a seventh's probability is worth nothing
  net.layers.push_back(layer_of(weights.hidden, 1.0 / 510, 1.0 / 512, 0));
  net.layers.push_back(layer_of(weights.output, kGain / 500, kGain / 512, kShift));
  return net;
}

}  // namespace tevk
