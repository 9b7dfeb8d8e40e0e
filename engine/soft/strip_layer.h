#pragma once
// A layer of a network. Its inputs and weights are bytes, whose products processors add up many at once.
#include <cstdint>
#include <span>
#include <vector>

namespace tevk {

/// What goes into a layer, column by column.
struct LayerInputs {
  static constexpr int kMostLevel = 127;  // two products of such levels fit into 16 bits

  std::vector<uint8_t> levels;
  int stride = 0;            // from the levels of a column to those of the next one
  int zero = 0;              // the level that stands for 0
  std::vector<float> steps;  // from level to level, for each column
};
/// Of what the layer before gave for so many columns; values below 0 count as 0.
LayerInputs positive_inputs(std::span<const float> values, int columns);

class StripLayer {
 public:
  /// A row of weights for each input, and one for the biases. All are in steps, of which each output has its own.
  StripLayer(std::vector<float> steps, std::vector<int8_t> weights);
  /// Finds the steps by which these weights, ordered alike, become bytes.
  static StripLayer rounded(int outputs, std::span<const float> weights);

  int inputs() const { return static_cast<int>(weights_.size() / steps_.size()) - 1; }
  int outputs() const { return static_cast<int>(steps_.size()); }
  std::span<const float> steps() const { return steps_; }
  std::span<const int8_t> weights() const { return weights_; }

  /// Column by column. A cancelled run throws `RunCancelled`.
  std::vector<float> outputs_of(const LayerInputs& from) const;

  /// The weights of some inputs for some outputs, in the order in which their products are added up.
  struct alignas(64) Tile {
    static constexpr int kInputs = 4, kOutputs = 16;
    int8_t weights[kOutputs][kInputs];
  };

 private:
  std::vector<float> steps_;
  std::vector<int8_t> weights_;
  std::vector<Tile> tiles_;  // first those of all inputs for the first outputs; 0 beyond the last ones
  std::vector<int> sums_;    // of each output's weights
};

}  // namespace tevk
