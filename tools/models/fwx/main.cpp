// Makes the data files of the cell classifier: make_fwx FOLDER
#include <cstdio>
#include <exception>

#include "tools/models/fwx/cell_files.h"

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("usage: make_fwx FOLDER\n", stderr);
    return 2;
  }
  try {
    tevk::make_cell_files(arguments[1]);
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "make_fwx: %s\n", failure.what());
    return 1;
  }
}
