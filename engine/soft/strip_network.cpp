/*
 * Runs a strip through the layers, and loads and saves the network. A file holds the count of
 * codes, the codes, the count of layers, and then for each layer its inputs, outputs, steps and
 * weights; `load_strip_network` and `save_strip_network` must keep to the same order. Numbers are
 * stored as they lie in memory.
 */
#include "engine/soft/strip_network.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <utility>

namespace tevk {
namespace {

// These bound what a damaged file can make the loader allocate, and keep sums within 32 bits: 4096
// * 127 * 128 is about 67 million.
constexpr int kMostCodes = 1000, kMostLayers = 8, kMostUnits = 4096;

// Taking off the greatest output first keeps the exponentials at 1 or below. Outputs 2, 0 and -20
// become about 0.88, 0.12 and 0.000005; the last gets the floor, which isn't counted in the sum.
// The floor matters to the search, which takes logarithms of what it multiplies by these.
void to_probabilities(std::span<float> outputs) {
  constexpr float kFarBelow = -12;
  static const float kLeast = std::exp(kFarBelow);  // nothing is impossible
  const float most = *std::ranges::max_element(outputs);
  float sum = 0;
  for (float& output : outputs) {
    const float below = output - most;
    output = kLeast;
    if (below > kFarBelow) sum += output = std::exp(below);
  }
  for (float& output : outputs) output /= sum;
}

// A failed read leaves the stream failed, so later counts are 0 and the loader can ask once at the
// end.
class Reader {
 public:
  explicit Reader(const std::string& path) : file_(path, std::ios::binary) {}

  template <class T>
  std::vector<T> list(std::size_t count) {
    std::vector<T> values(count);
    file_.read(reinterpret_cast<char*>(values.data()), static_cast<std::streamsize>(count * sizeof(T)));
    return values;
  }
  /// 0 when it's out of range.
  int count(int most) {
    const int32_t value = list<int32_t>(1).front();
    return file_ && value > 0 && value <= most ? value : 0;
  }
  bool failed() const { return !file_; }

 private:
  std::ifstream file_;
};

/// Whether each layer takes what the one before gives, no sum can leave the numbers, and letters can end.
bool fits_together(const StripNetwork& network) {
  constexpr float kGreatestStep = 8;
  // A step that is not a number fails this comparison too.
  const auto is_sound = [](float step) { return std::abs(step) < kGreatestStep; };
  int values = LineStrip::kWindowSize;
  for (const StripLayer& layer : network.layers) {
    if (layer.inputs() != values || !std::ranges::all_of(layer.steps(), is_sound)) return false;
    values = layer.outputs();
  }
  return !network.layers.empty() && values == std::ssize(network.codes) &&
         std::ranges::count(network.codes, kBetweenLetters) == 1;
}

template <class T>
void write(std::ofstream& file, std::span<const T> values) {
  file.write(reinterpret_cast<const char*>(values.data()), static_cast<std::streamsize>(values.size_bytes()));
}
void write(std::ofstream& file, std::size_t count) {
  const auto value = static_cast<int32_t>(count);
  write(file, std::span(&value, 1));
}

}  // namespace

std::vector<float> StripNetwork::read(const LineStrip& strip) const {
  // The windows overlap: each column reads 600 levels but begins only 20 behind the one before, so
  // the ink needs no copy per column. Paper becomes 0, usual ink 1.
  LayerInputs inputs{.levels = {strip.ink().begin(), strip.ink().end()},
                     .stride = LineStrip::kRows,
                     .zero = LineStrip::kPaper,
                     .steps = std::vector(strip.size(), 1.0F / (LineStrip::kInk - LineStrip::kPaper))};
  // There must be at least one layer. Negative values are dropped between layers, but the last
  // layer's reach `to_probabilities` as they are.
  std::vector<float> values = layers.front().outputs_of(inputs);
  for (const StripLayer& layer : std::span(layers).subspan(1))
    values = layer.outputs_of(positive_inputs(values, strip.size()));
  for (std::size_t first = 0; first < values.size(); first += codes.size())
    to_probabilities(std::span(values).subspan(first, codes.size()));
  return values;
}

StripNetwork load_strip_network(const std::string& path) {
  Reader file(path);
  StripNetwork network;
  network.codes = file.list<char16_t>(file.count(kMostCodes));
  for (int layers = file.count(kMostLayers); layers > 0; --layers) {
    const int inputs = file.count(kMostUnits), outputs = file.count(kMostUnits);
    // A layer without outputs would make `inputs()` divide by 0.
    if (inputs == 0 || outputs == 0) return {};
    // Read in a statement of its own, since the order in which arguments are evaluated isn't
    // fixed.
    std::vector<float> steps = file.list<float>(outputs);
    network.layers.emplace_back(std::move(steps), file.list<int8_t>(static_cast<std::size_t>(inputs + 1) * outputs));
  }
  if (file.failed() || !fits_together(network)) return {};
  return network;
}

bool save_strip_network(const StripNetwork& network, const std::string& path) {
  std::ofstream file(path, std::ios::binary);
  write(file, network.codes.size());
  write<char16_t>(file, network.codes);
  write(file, network.layers.size());
  for (const StripLayer& layer : network.layers) {
    write(file, static_cast<std::size_t>(layer.inputs()));
    write(file, layer.steps().size());
    write(file, layer.steps());
    // Includes the row of biases, hence `inputs + 1` rows when loading.
    write(file, layer.weights());
  }
  return file.good();
}

}  // namespace tevk
