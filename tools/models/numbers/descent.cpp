/*
 * Gives layers their random first weights, moves weights against their gradients and sets how fast
 * over the course of learning. A `Descent` keeps running means for one layer, so it must be given
 * the same layer at every step.
 */
#include "tools/models/numbers/descent.h"

#include <algorithm>
#include <cmath>

namespace tevk {

Matrix random_layer(int inputs, int outputs, float deviation, Random& random) {
  constexpr int kSteps = 1 << 16;
  Matrix layer(inputs + 1, outputs);
  const float step = deviation / kSteps;
  // The random numbers are whole, so they are drawn in steps of 1/65536 of the deviation.
  for (float& weight : layer.numbers) weight = step * static_cast<float>(random.normal(kSteps));
  std::ranges::fill(layer.row(inputs), 0.0F);
  return layer;
}

Descent::Descent(const Matrix& weights, int lessons)
    : mean_(weights.numbers.size()), square_(weights.numbers.size()), lessons_(static_cast<float>(lessons)) {}

void Descent::step(Matrix& weights, std::span<const Matrix* const> gradients, float rate) {
  constexpr float kMeanKept = 0.9F;
  constexpr float kSquareKept = 0.999F;
  // The share that the zeros at the start still have in the means. Dividing by the rest makes up
  // for them: after one step the mean is 0.1 of the gradient, divided by 0.1.
  mean_left_ *= kMeanKept;
  square_left_ *= kSquareKept;
  for (std::size_t i = 0; i < mean_.size(); ++i) {
    float gradient = 0;
    for (const Matrix* part : gradients) gradient += part->numbers[i];
    gradient /= lessons_;
    mean_[i] = kMeanKept * mean_[i] + (1 - kMeanKept) * gradient;
    square_[i] = kSquareKept * square_[i] + (1 - kSquareKept) * gradient * gradient;
    weights.numbers[i] -= rate * mean_[i] / (1 - mean_left_) / (std::sqrt(square_[i] / (1 - square_left_)) + 1e-8F);
  }
}

float learning_rate(float progress, float highest, float warm) {
  if (progress < warm) return highest * progress / warm;
  const float left = (1 - progress) / (1 - warm);
  // Halfway down `left` is 0.5, which gives 0.25 * 2, half the highest rate.
  return highest * left * left * (3 - 2 * left);
}

}  // namespace tevk
