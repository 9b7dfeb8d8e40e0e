// Makes the data files of the cell classifier: make_fwx FOLDER

#include <malloc.h>

#include "tools/models/fwx/cell_files.h"
#include "tools/run_tool.h"

int main(int count, char** arguments) {
  // Matrices come and go by the thousand: their memory stays with the program.
  mallopt(M_MMAP_THRESHOLD, 1 << 30);
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  return tevk::run_tool("make_fwx FOLDER", count == 2, [=] { tevk::make_cell_files(arguments[1]); });
}
