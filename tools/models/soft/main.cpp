// Makes the network that reads the lines of coarse, blurred scans: make_soft FOLDER
#include <stdexcept>

#include "tools/models/printing/text_fonts.h"
#include "tools/models/soft/strip_learning.h"
#include "tools/run_tool.h"

int main(int count, char** arguments) {
  constexpr int kHiddenUnits[] = {320, 160};
  constexpr int kPagesOfColumns = 3, kPagesOfTexts = 40;  // in each font
  return tevk::run_tool("make_soft FOLDER", count == 2, [=] {
    const std::vector<std::string> fonts = tevk::text_fonts();
    tevk::StripNetwork network = tevk::learn_columns(tevk::strip_columns(fonts, kPagesOfColumns, 1), kHiddenUnits);
    tevk::learn_texts(network, tevk::strip_texts(fonts, kPagesOfTexts, 7));
    const std::string path = std::string(arguments[1]) + "/soft.net";
    if (!tevk::save_strip_network(network, path)) throw std::runtime_error("can't write " + path);
  });
}
