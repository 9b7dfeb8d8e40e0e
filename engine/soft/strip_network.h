#pragma once
// Tells for each column of a strip which letter has its middle there.
#include <span>
#include <string>
#include <vector>

#include "engine/soft/line_strip.h"

namespace tevk {

/// The code of columns without a letter's middle.
constexpr char16_t kBetweenLetters = 0;

struct StripLayer {
  int inputs = 0;
  int outputs = 0;
  std::vector<float> weights;  // a row for each input and one for the biases
};

struct StripNetwork {
  std::vector<char16_t> codes;  // of the last layer's outputs
  std::vector<StripLayer> layers;

  /// Logarithms of the codes' probabilities, column by column.
  std::vector<float> read(const LineStrip& strip) const;
};

/// Without layers when there is no such file, or it's damaged.
StripNetwork load_strip_network(const std::string& path);
/// Weights are rounded to bytes. False when the file can't be written.
bool save_strip_network(const StripNetwork& network, const std::string& path);

}  // namespace tevk
