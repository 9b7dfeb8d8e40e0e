// Writes down which rules fit which features of a glyph: make_sisits HEADER

#include "tools/models/sisits/rule_levels_file.h"
#include "tools/run_tool.h"

int main(int count, char** arguments) {
  return tevk::run_tool("make_sisits HEADER", count == 2, [=] { tevk::make_rule_levels(arguments[1]); });
}
