// Makes the data files of the table classifier: make_csel FOLDER
#include <string_view>

#include "tools/models/csel/table_model.h"
#include "tools/models/printing/text_fonts.h"
#include "tools/run_tool.h"

// The count includes the program's name, so 2 means that just FOLDER was given. The first twelve
// languages share one call and the text fonts; the others get a call each, with fonts of all
// scripts.
int main(int count, char** arguments) {
  constexpr std::string_view languages[] = {"eng", "frn", "grm", "spn", "itl", "dut",
                                            "swd", "nrw", "dan", "prt", "fin", "brz"};
  constexpr std::string_view others[] = {"rus", "grk"};
  return tevk::run_tool("make_csel FOLDER", count == 2, [&] {
    tevk::make_csel_files(arguments[1], languages, tevk::text_fonts());
    for (const std::string_view& language : others)
      tevk::make_csel_files(arguments[1], {&language, 1}, tevk::fonts_of_all_scripts());
  });
}
