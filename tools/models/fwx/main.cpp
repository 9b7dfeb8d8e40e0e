// Makes the data files of the cell classifier: make_fwx FOLDER

#include "tools/models/fwx/cell_files.h"
#include "tools/models/model_program.h"

int main(int count, char** arguments) {
  return tevk::run_model_program("make_fwx FOLDER", count == 2, [=] { tevk::make_cell_files(arguments[1]); });
}
