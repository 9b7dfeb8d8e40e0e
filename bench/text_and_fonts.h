#pragma once
// What benches print pages of that are called with TEXT [FONT...].
#include <span>
#include <string>
#include <vector>

#include "tools/models/language/prose.h"

struct TextAndFonts {
  TextAndFonts(int count, char** arguments, std::span<const char* const> usual_fonts)
      : prose(tevk::read_prose(arguments[1])), fonts(arguments + 2, arguments + count) {
    if (!fonts.empty()) return;
    for (const char* font : usual_fonts) fonts.push_back(std::string("/usr/share/fonts/") + font);
  }

  tevk::Prose prose;
  std::vector<std::string> fonts;
};
