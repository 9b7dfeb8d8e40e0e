#pragma once
// What networks learn by: where their weights begin, and how these follow what a batch of lessons wants of them.
#include <span>
#include <vector>

#include "tools/models/numbers/matrix.h"
#include "tools/models/numbers/random.h"

namespace tevk {

/// Weights of a layer, a row for each input and a last one for the biases, which begin at 0.
Matrix random_layer(int inputs, int outputs, float deviation, Random& random);

/// Adam's way to follow gradients, for one layer.
class Descent {
 public:
  /// With `lessons` in a batch its gradient is their mean, otherwise their sum.
  explicit Descent(const Matrix& weights, int lessons = 1);

  /// The parts of a batch are added up in their order, so that any number of threads finds the same.
  void step(Matrix& weights, std::span<const Matrix* const> gradients, float rate);

 private:
  std::vector<float> mean_;
  std::vector<float> square_;
  float lessons_;
  float mean_left_ = 1;
  float square_left_ = 1;
};

/// Rises to the highest until `warm` of the way is gone, then falls to 0.
float learning_rate(float progress, float highest, float warm);

}  // namespace tevk
