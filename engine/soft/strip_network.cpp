#include "engine/soft/strip_network.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <fstream>

#include "engine/run/run_state.h"

namespace tevk {
namespace {

constexpr int kMostCodes = 1000, kMostLayers = 8, kMostUnits = 4096;
constexpr float kGreatestByte = 127;

/// So many columns' sums of so many outputs stay in registers.
constexpr int kColumns = 6, kOutputs = 16;
using Inputs = std::array<const float*, kColumns>;
using Sums = std::array<float, kColumns * kOutputs>;

// These sums are compared with no threshold: products may go into them unrounded, which takes fewer steps.
#pragma GCC push_options
#pragma GCC optimize("fp-contract=fast")

/// Vectors must be as wide as the processor's: wider ones are taken apart in memory.
template <int size>
[[gnu::always_inline]] inline void add_in_vectors(std::span<const float> rows, const Inputs& inputs, Sums& sums) {
  constexpr int kParts = kOutputs / size;
  using Part [[gnu::vector_size(size * sizeof(float)), gnu::aligned(alignof(float)), gnu::may_alias]] = float;
  // `auto` would lose the alignment.
  const Part* row = reinterpret_cast<const Part*>(rows.data());
  Part* const all = reinterpret_cast<Part*>(sums.data());
  Part parts[kColumns][kParts];
  for (int column = 0; column < kColumns; ++column)
    for (int part = 0; part < kParts; ++part) parts[column][part] = all[column * kParts + part];
  for (std::size_t i = 0; i < rows.size() / kOutputs; ++i, row += kParts)
    for (int column = 0; column < kColumns; ++column)
      for (int part = 0; part < kParts; ++part) parts[column][part] += inputs[column][i] * row[part];
  for (int column = 0; column < kColumns; ++column)
    for (int part = 0; part < kParts; ++part) all[column * kParts + part] = parts[column][part];
}

/// Adds what rows of weights, one for each input, make of the inputs of some columns.
#ifdef __x86_64__
[[gnu::target("arch=x86-64-v4")]] void add_products(std::span<const float> rows, const Inputs& inputs, Sums& sums) {
  add_in_vectors<16>(rows, inputs, sums);
}
[[gnu::target("arch=x86-64-v3")]] void add_products(std::span<const float> rows, const Inputs& inputs, Sums& sums) {
  add_in_vectors<8>(rows, inputs, sums);
}
[[gnu::target("default")]]
#endif
void add_products(std::span<const float> rows, const Inputs& inputs, Sums& sums) {
  add_in_vectors<4>(rows, inputs, sums);
}

#pragma GCC pop_options

/// Of a layer, column by column. The inputs of each column begin so many behind those of the one before.
std::vector<float> outputs_of(const StripLayer& layer, std::span<const float> inputs, int step, int columns) {
  std::vector<float> outputs(static_cast<std::size_t>(columns) * layer.outputs);
  std::vector<float> rows(static_cast<std::size_t>(layer.inputs + 1) * kOutputs);  // of some outputs
  for (int first = 0; first < layer.outputs; first += kOutputs) {
    end_if_cancelled();
    const int count = std::min(kOutputs, layer.outputs - first);
    for (int i = 0; i <= layer.inputs; ++i)
      std::copy_n(&layer.weights[static_cast<std::size_t>(i) * layer.outputs + first], count, &rows[i * kOutputs]);
    for (int column = 0; column < columns; column += kColumns) {
      Inputs starts;
      Sums sums;
      for (int i = 0; i < kColumns; ++i) {
        starts[i] = &inputs[static_cast<std::size_t>(std::min(column + i, columns - 1)) * step];
        std::copy_n(rows.end() - kOutputs, kOutputs, &sums[i * kOutputs]);
      }
      add_products(std::span(rows).first(rows.size() - kOutputs), starts, sums);
      for (int i = 0; i < std::min(kColumns, columns - column); ++i)
        std::copy_n(&sums[i * kOutputs], count, &outputs[static_cast<std::size_t>(column + i) * layer.outputs + first]);
    }
  }
  return outputs;
}

void to_logarithms(std::span<float> outputs) {
  const float most = *std::ranges::max_element(outputs);
  float sum = 0;
  for (const float output : outputs) sum += std::exp(output - most);
  const float shift = most + std::log(sum);
  for (float& output : outputs) output -= shift;
}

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

StripLayer read_layer(Reader& file) {
  StripLayer layer;
  layer.inputs = file.count(kMostUnits);
  layer.outputs = file.count(kMostUnits);
  const std::vector<float> steps = file.list<float>(layer.outputs);
  const std::vector<int8_t> bytes = file.list<int8_t>(static_cast<std::size_t>(layer.inputs + 1) * layer.outputs);
  layer.weights.resize(bytes.size());
  for (std::size_t row = 0; row < bytes.size(); row += steps.size())
    for (std::size_t i = 0; i < steps.size(); ++i)
      layer.weights[row + i] = static_cast<float>(bytes[row + i]) * steps[i];
  return layer;
}

/// Whether each layer takes what the one before gives, no sum can leave the numbers, and letters can end.
bool fits_together(const StripNetwork& network) {
  constexpr float kGreatestWeight = 1000;
  const auto is_sound = [](float weight) { return std::abs(weight) < kGreatestWeight; };
  int values = LineStrip::kWindowSize;
  for (const StripLayer& layer : network.layers) {
    if (layer.inputs != values || layer.outputs == 0 || !std::ranges::all_of(layer.weights, is_sound)) return false;
    values = layer.outputs;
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

void write_layer(std::ofstream& file, const StripLayer& layer) {
  std::vector<float> steps(layer.outputs, 1e-9F);
  const std::size_t columns = steps.size();
  for (std::size_t i = 0; i < layer.weights.size(); ++i)
    steps[i % columns] = std::max(steps[i % columns], std::abs(layer.weights[i]) / kGreatestByte);
  std::vector<int8_t> bytes;
  for (std::size_t i = 0; i < layer.weights.size(); ++i)
    bytes.push_back(static_cast<int8_t>(std::lround(layer.weights[i] / steps[i % columns])));
  write(file, static_cast<std::size_t>(layer.inputs));
  write(file, columns);
  write<float>(file, steps);
  write<int8_t>(file, bytes);
}

}  // namespace

std::vector<float> StripNetwork::read(const LineStrip& strip) const {
  std::vector<float> values = outputs_of(layers.front(), strip.ink(), LineStrip::kRows, strip.size());
  for (const StripLayer& layer : std::span(layers).subspan(1)) {
    for (float& value : values) value = std::max(value, 0.0F);
    values = outputs_of(layer, values, layer.inputs, strip.size());
  }
  for (std::size_t first = 0; first < values.size(); first += codes.size())
    to_logarithms(std::span(values).subspan(first, codes.size()));
  return values;
}

StripNetwork load_strip_network(const std::string& path) {
  Reader file(path);
  StripNetwork network;
  network.codes = file.list<char16_t>(file.count(kMostCodes));
  for (int layers = file.count(kMostLayers); layers > 0; --layers) network.layers.push_back(read_layer(file));
  if (file.failed() || !fits_together(network)) return {};
  return network;
}

bool save_strip_network(const StripNetwork& network, const std::string& path) {
  std::ofstream file(path, std::ios::binary);
  write(file, network.codes.size());
  write<char16_t>(file, network.codes);
  write(file, network.layers.size());
  for (const StripLayer& layer : network.layers) write_layer(file, layer);
  return file.good();
}

}  // namespace tevk
