#include "tools/models/soft/strip_learning.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>

#include "host/base/task.h"
#include "tools/models/numbers/descent.h"
#include "tools/models/numbers/exponential.h"

namespace tevk {
namespace {

/// A matrix for each layer, with a last row for the biases.
using Weights = std::vector<Matrix>;

// What a network gets wrong

/// Turns probabilities, a row for each column of a strip, into their errors.
using ToErrors = std::function<void(Matrix& chances)>;

/// The last column becomes 1.
Matrix with_bias(const Matrix& values) {
  Matrix wider(values.rows, values.columns + 1);
  for (int y = 0; y < values.rows; ++y) {
    std::ranges::copy(values.row(y), wider.row(y).begin());
    wider.row(y).back() = 1;
  }
  return wider;
}

void to_probabilities(std::span<float> outputs) {
  const float most = *std::ranges::max_element(outputs);
  float sum = 0;
  for (float& output : outputs) sum += output = static_cast<float>(exponential(output - most));
  for (float& output : outputs) output /= sum;
}

/// How the weights should change.
Weights gradients(const Weights& weights, const Matrix& inputs, const ToErrors& to_errors) {
  std::vector<Matrix> values{with_bias(inputs)};
  Matrix errors;
  for (const Matrix& layer : weights) {
    errors = product(values.back(), layer);
    if (&layer == &weights.back()) break;
    for (float& value : errors.numbers) value = std::max(value, 0.0F);
    values.push_back(with_bias(errors));
  }
  for (int y = 0; y < errors.rows; ++y) to_probabilities(errors.row(y));
  to_errors(errors);
  Weights changes(weights.size());
  for (int i = static_cast<int>(weights.size()) - 1;; --i) {
    changes[i] = product(transposed(values[i]), errors);
    if (i == 0) return changes;
    const Matrix passed_back = product(errors, transposed(weights[i]));
    errors = Matrix(errors.rows, passed_back.columns - 1);
    for (int y = 0; y < errors.rows; ++y)
      for (int x = 0; x < errors.columns; ++x) errors.row(y)[x] = values[i].row(y)[x] > 0 ? passed_back.row(y)[x] : 0;
  }
}

/// 0 for paper and 1 for ink.
float ink_of(uint8_t level) {
  return static_cast<float>(level - LineStrip::kPaper) / (LineStrip::kInk - LineStrip::kPaper);
}

/// How lessons are learnt, each of them once.
struct Course {
  int lessons;
  int parts;  // of a batch, which are learnt side by side
  int lessons_of_part;
  float highest_rate;
  std::function<Weights(std::span<const uint32_t> lessons)> learn;  // how they want to change the weights
};

void follow(const Course& course, Weights& weights, Random& random) {
  constexpr float kWarm = 0.03F;
  std::vector<uint32_t> order(course.lessons);
  std::iota(order.begin(), order.end(), 0);
  random.shuffle(std::span(order));
  std::vector<Descent> descents(weights.begin(), weights.end());
  const int batches = course.lessons / (course.parts * course.lessons_of_part);
  for (int batch = 0; batch < batches; ++batch) {
    std::vector<Weights> parts(course.parts);
    run_parallel(course.parts, [&](int part) {
      const std::size_t first = (static_cast<std::size_t>(batch) * course.parts + part) * course.lessons_of_part;
      parts[part] = course.learn(std::span(order).subspan(first, course.lessons_of_part));
    });
    const float progress = static_cast<float>(batch + 1) / static_cast<float>(batches);
    const float rate = learning_rate(progress, course.highest_rate, kWarm);
    run_parallel(static_cast<int>(weights.size()), [&](int layer) {
      std::vector<const Matrix*> changes;
      for (const Weights& part : parts) changes.push_back(&part[layer]);
      descents[layer].step(weights[layer], changes, rate);
    });
  }
}

// Texts, of which nobody tells where their letters stand

/// All ways to spell a text in the columns of a strip: each letter in one column or more, with or without something
/// between, but always so between two of a kind. A way leads through states: odd ones are letters, even ones lie
/// between.
class Spelling {
 public:
  Spelling(std::span<const int> text, int between) : outputs_(2 * text.size() + 1, between) {
    for (std::size_t i = 0; i < text.size(); ++i) outputs_[2 * i + 1] = text[i];
  }

  /// Takes from the probabilities what they would be if they were right.
  void subtract_from(Matrix& chances) const {
    const std::vector<Sums> before = sums_before(chances);
    Sums behind(outputs_.size());
    for (std::size_t state = outputs_.size() - std::min<std::size_t>(outputs_.size(), 2); state < behind.size();
         ++state)
      behind[state] = 1;
    for (int x = chances.rows - 1; x >= 0; --x) {
      Sums through = before[x];
      for (std::size_t state = 0; state < through.size(); ++state) through[state] *= behind[state];
      if (!scale(through)) {  // fewer columns than letters
        std::ranges::fill(chances.numbers, 0.0F);
        return;
      }
      behind = sums_behind(chances.row(x), behind);
      for (std::size_t state = 0; state < through.size(); ++state)
        chances.row(x)[outputs_[state]] -= static_cast<float>(through[state]);
    }
  }

 private:
  using Sums = std::vector<double>;  // of the ways to each state

  /// To a sum of 1, as they would soon be too small. False when there is no way.
  static bool scale(Sums& sums) {
    const double all = std::accumulate(sums.begin(), sums.end(), 0.0);
    for (double& sum : sums) sum /= all;
    return all > 0;
  }
  double chance(std::span<const float> chances, std::size_t state) const {
    return std::max(chances[outputs_[state]], 1e-12F);
  }
  /// Whether a way may go from the letter before to this one without anything between.
  bool may_follow_letter(std::size_t state) const {
    return state % 2 == 1 && state > 1 && outputs_[state] != outputs_[state - 2];
  }

  /// Column by column, with the column itself.
  std::vector<Sums> sums_before(const Matrix& chances) const {
    std::vector<Sums> sums(chances.rows, Sums(outputs_.size()));
    for (int x = 0; x < chances.rows; ++x) {
      for (std::size_t state = 0; state < outputs_.size(); ++state) {
        double sum = x == 0 && state < 2 ? 1 : 0;
        if (x > 0) {
          const Sums& before = sums[x - 1];
          sum = before[state];
          if (state > 0) sum += before[state - 1];
          if (may_follow_letter(state)) sum += before[state - 2];
        }
        sums[x][state] = sum * chance(chances.row(x), state);
      }
      scale(sums[x]);
    }
    return sums;
  }

  /// Of the ways on from the column before, when `behind` has those on from this one.
  Sums sums_behind(std::span<const float> chances, const Sums& behind) const {
    Sums sums(behind.size());
    for (std::size_t state = 0; state < behind.size(); ++state) {
      const double sum = behind[state] * chance(chances, state);
      sums[state] += sum;
      if (state > 0) sums[state - 1] += sum;
      if (may_follow_letter(state)) sums[state - 2] += sum;
    }
    scale(sums);
    return sums;
  }

  std::vector<int> outputs_;  // of the network, for each state
};

int output_of(char16_t code, const StripNetwork& network) {
  return static_cast<int>(std::ranges::find(network.codes, code) - network.codes.begin());
}

}  // namespace

StripNetwork learn_columns(const std::vector<StripColumn>& columns, std::span<const int> hidden_units) {
  StripNetwork network;
  std::vector<int> outputs;
  for (const StripColumn& column : columns) {
    outputs.push_back(output_of(column.code, network));
    if (outputs.back() == std::ssize(network.codes)) network.codes.push_back(column.code);
  }
  Random random(1);
  Weights weights;
  int inputs = LineStrip::kWindowSize;
  const auto add_layer = [&](int units) {
    weights.push_back(random_layer(inputs, units, std::sqrt(2.0F / static_cast<float>(inputs)), random));
    inputs = units;
  };
  std::ranges::for_each(hidden_units, add_layer);
  add_layer(static_cast<int>(network.codes.size()));

  const auto learn = [&](std::span<const uint32_t> lessons) {
    Matrix ink(static_cast<int>(lessons.size()), LineStrip::kWindowSize);
    for (int i = 0; i < ink.rows; ++i) std::ranges::transform(columns[lessons[i]].ink, ink.row(i).begin(), ink_of);
    return gradients(weights, ink, [&](Matrix& chances) {
      for (int i = 0; i < ink.rows; ++i) chances.row(i)[outputs[lessons[i]]] -= 1;
    });
  };
  follow({static_cast<int>(columns.size()), 8, 64, 0.0015F, learn}, weights, random);
  for (const Matrix& layer : weights) network.layers.push_back(StripLayer::rounded(layer.columns, layer.numbers));
  return network;
}

void learn_texts(StripNetwork& network, const std::vector<StripText>& texts) {
  Weights weights;
  for (const StripLayer& layer : network.layers) {
    Matrix& numbers = weights.emplace_back(layer.inputs() + 1, layer.outputs());
    for (std::size_t i = 0; i < numbers.numbers.size(); ++i)
      numbers.numbers[i] = static_cast<float>(layer.weights()[i]) * layer.steps()[i % layer.steps().size()];
  }
  const int between = output_of(kBetweenLetters, network);
  const auto learn = [&](std::span<const uint32_t> lessons) {
    const StripText& lesson = texts[lessons.front()];
    Matrix ink(lesson.size, LineStrip::kWindowSize);
    for (int x = 0; x < lesson.size; ++x)
      std::ranges::transform(std::span(lesson.ink).subspan(x * LineStrip::kRows, LineStrip::kWindowSize),
                             ink.row(x).begin(), ink_of);
    std::vector<int> text;
    for (const char16_t code : lesson.text)
      if (const int output = output_of(code, network); output < std::ssize(network.codes)) text.push_back(output);
    return gradients(weights, ink, [&](Matrix& chances) { Spelling(text, between).subtract_from(chances); });
  };
  Random random(2);
  follow({static_cast<int>(texts.size()), 16, 1, 0.001F, learn}, weights, random);
  network.layers.clear();
  for (const Matrix& layer : weights) network.layers.push_back(StripLayer::rounded(layer.columns, layer.numbers));
}

}  // namespace tevk
