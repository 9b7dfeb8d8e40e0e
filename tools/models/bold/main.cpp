// Makes "bold300.knb": make_bold FOLDER

#include "tools/models/bold/known_fonts.h"
#include "tools/run_tool.h"

// Replaces a bold300.knb that is already in the folder, as opening it for writing truncates it.
int main(int count, char** arguments) {
  return tevk::run_tool("make_bold FOLDER", count == 2,
                        [=] { tevk::make_known_fonts(std::string(arguments[1]) + "/bold300.knb"); });
}
