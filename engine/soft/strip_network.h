#pragma once
// Tells for each column of a strip which letter has its middle there.
#include <string>
#include <vector>

#include "engine/soft/line_strip.h"
#include "engine/soft/strip_layer.h"

namespace tevk {

/// The code of columns without a letter's middle.
constexpr char16_t kBetweenLetters = 0;

struct StripNetwork {
  std::vector<char16_t> codes;  // of the last layer's outputs
  std::vector<StripLayer> layers;

  /// The codes' probabilities, column by column.
  std::vector<float> read(const LineStrip& strip) const;
};

/// Without layers when there is no such file, or it's damaged.
StripNetwork load_strip_network(const std::string& path);
/// False when the file can't be written.
bool save_strip_network(const StripNetwork& network, const std::string& path);

}  // namespace tevk
