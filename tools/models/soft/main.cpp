// Makes the network that reads the lines of coarse, blurred scans: make_soft FOLDER
#include <stdexcept>
#include <string>
#include <vector>

#include "tools/models/printing/text_fonts.h"
#include "tools/models/soft/strip_learning.h"
#include "tools/run_tool.h"

namespace {

/// Much of what is scanned so coarsely was typed: such fonts come three times.
std::vector<std::string> fonts_of_coarse_scans() {
  std::vector<std::string> fonts = tevk::text_fonts();
  for (const std::string& font : tevk::text_fonts())
    if (font.find("Mono") != font.npos || font.find("mono") != font.npos) fonts.insert(fonts.end(), 2, font);
  return fonts;
}

}  // namespace

int main(int count, char** arguments) {
  constexpr int kHiddenUnits[] = {448, 192};
  constexpr int kPagesOfColumns = 3, kPagesOfTexts = 40;  // in each font
  return tevk::run_tool("make_soft FOLDER", count == 2, [=] {
    const std::vector<std::string> fonts = fonts_of_coarse_scans();
    tevk::StripNetwork network = tevk::learn_columns(tevk::strip_columns(fonts, kPagesOfColumns, 1), kHiddenUnits);
    tevk::learn_texts(network, tevk::strip_texts(fonts, kPagesOfTexts, 7));
    const std::string path = std::string(arguments[1]) + "/soft.net";
    if (!tevk::save_strip_network(network, path)) throw std::runtime_error("can't write " + path);
  });
}
