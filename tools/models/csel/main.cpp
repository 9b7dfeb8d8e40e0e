// Makes the data files of the table classifier: make_csel FOLDER
#include <cstdio>
#include <exception>
#include <string_view>

#include "tools/models/csel/table_model.h"
#include "tools/models/printing/text_fonts.h"

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("usage: make_csel FOLDER\n", stderr);
    return 2;
  }
  constexpr std::string_view languages[] = {"eng", "frn", "grm", "spn", "itl", "dut",
                                            "swd", "nrw", "dan", "prt", "fin", "brz"};
  try {
    tevk::make_csel_files(arguments[1], languages, tevk::text_fonts());
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "make_csel: %s\n", failure.what());
    return 1;
  }
}
