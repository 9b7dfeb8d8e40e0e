// Writes down which rules fit which features of a glyph: make_sisits HEADER
#include <cstdio>
#include <exception>

#include "tools/models/sisits/rule_levels_file.h"

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("usage: make_sisits HEADER\n", stderr);
    return 2;
  }
  try {
    tevk::make_rule_levels(arguments[1]);
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "make_sisits: %s\n", failure.what());
    return 1;
  }
}
