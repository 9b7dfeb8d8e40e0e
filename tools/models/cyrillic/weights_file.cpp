/*
 * Prints Cyrillic letters and their look-alikes in each font, turns each print into grid
 * densities, learns a small network from them and writes its two layers as constant arrays. One
 * random generator with a fixed seed runs through all prints, so a change to the fonts, the
 * lessons or the counts also changes the prints that follow. The header is opened only when
 * learning is done.
 */
#include "tools/models/cyrillic/weights_file.h"

#include <fstream>

#include "engine/fwx/networks/cyrillic_letters.h"
#include "tools/models/fwx/network_learning.h"
#include "tools/models/printing/printed_letter.h"
#include "tools/models/printing/text_fonts.h"

namespace tevk {
namespace {

constexpr int kPrintsOfLetter = 120;  // in each font, of those with an output of their own
constexpr int kPrintsOfOther = 12;

struct Lesson {
  char32_t letter;
  CyrillicLetter output;
};
// A capital shares the output of its small letter. Latin u and n have outputs of their own, and
// the rest go to kOtherLetter.
std::vector<Lesson> lessons() {
  std::vector<Lesson> lessons{{U'и', kCyrillicI}, {U'н', kCyrillicN}, {U'п', kCyrillicP}, {U'u', kLatinU},
                              {U'n', kLatinN},    {U'И', kCyrillicI}, {U'Н', kCyrillicN}, {U'П', kCyrillicP}};
  for (const char32_t other : std::u32string_view(U"абвгдежзйклморстуфхцчшщъыьэюяіїєЙЛЦ"))
    lessons.push_back({other, kOtherLetter});
  return lessons;
}

// The em is in 64ths of a pixel, so letters are 22 to 70 pixels large. Draws come in a fixed
// order; moving one changes all prints.
Printing random_printing(Random& random) {
  Printing printing;
  printing.em = 64 * random.between(22, 70);
  printing.x_shift = random.between(0, 63);
  printing.y_shift = random.between(0, 63);
  printing.slant = random.between(-8, 8);
  printing.blur = random.between(20, 64);
  printing.noise = random.between(0, 31);
  printing.threshold = random.between(51, 204);
  return printing;
}

/// The learner's cells have more features; the last ones stay empty.
CellSample sample_of(PrintedLetter& letter, CyrillicLetter output) {
  const PIXELS image(&letter.image);
  const GridDensities densities = fwx_grid_densities(FwxInkRows(image, image.x_size(), image.y_size()).bitmap());
  CellSample sample;
  sample.character_class = static_cast<uint16_t>(output);
  // Halved and capped to fit a byte: 300 becomes 150, and 510 or more becomes 255. The weights fit
  // inputs on this scale.
  std::ranges::transform(densities, sample.features.begin(),
                         [](int density) { return static_cast<uint8_t>(std::min(density / 2, 255)); });
  return sample;
}

// Writes just the first inputs weights of each output, while layer.inputs remains the step from
// one output to the next. The hidden layer can drop the others because their features were zero in
// all samples.
void write_layer(std::ofstream& file, const std::string& name, const FWX_LAYER& layer, int inputs) {
  file << "inline constexpr int8_t " << name << '[' << layer.outputs << "][" << inputs << "] = {\n";
  for (int output = 0; output < layer.outputs; ++output) {
    file << "{";
    for (int input = 0; input < inputs; ++input) file << layer.weights[output * layer.inputs + input] << ", ";
    file << "},\n";
  }
  file << "};\ninline constexpr int8_t " << name << "Bias[" << layer.outputs << "] = {";
  for (const int bias : layer.bias) file << bias << ", ";
  file << "};\ninline constexpr int " << name << "Scale = " << layer.scale << ";\n";
}

}  // namespace

void make_cyrillic_weights(const std::filesystem::path& path) {
  std::vector<CellSample> samples;
  Random random(1);
  for (const std::string& name : fonts_of_all_scripts()) {
    PrintFont font(name);
    for (const auto& [character, output] : lessons()) {
      for (int n = output == kOtherLetter ? kPrintsOfOther : kPrintsOfLetter; n > 0; --n) {
        auto letter = font.print(character, random_printing(random), random);
        // A letter that can't be printed is skipped, not replaced.
        if (letter) samples.push_back(sample_of(*letter, output));
      }
    }
  }
  const FWX_NET net = learn_network(samples, {.hidden_units = 10, .passes = 30});
  std::ofstream file;
  // Set before opening, so that a path that can't be opened throws too.
  file.exceptions(std::ios::failbit | std::ios::badbit);
  file.open(path);
  file << "#pragma once\n// Made by make_cyrillic: the weights of the network for three Cyrillic letters.\n"
          "#include <cstdint>\n\nnamespace tevk {\n\n";
  write_layer(file, "kCyrillicHidden", net.layers[0], std::tuple_size_v<GridDensities>);
  write_layer(file, "kCyrillicOutput", net.layers[1], net.layers[1].inputs);
  file << "\n}  // namespace tevk\n";
}

}  // namespace tevk
