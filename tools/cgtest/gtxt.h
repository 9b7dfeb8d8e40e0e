#pragma once
// Reference text with marks for its fonts and for what may be missing.
#include <string>
#include <string_view>
#include <vector>

#include "host/base/flags.h"
#include "host/page/letter.h"

namespace tevk {

struct GtxtChar {
  char16_t code = 0;  // U+FFFD when it is unknown or stands for alternatives
  Flags<LetterStyle> style;
};

struct GTXT_TEXT {
  std::vector<GtxtChar> chars;
  std::string failure;  // empty when the text could be read
};
GTXT_TEXT gtxt2txt(std::string_view file);

}  // namespace tevk
