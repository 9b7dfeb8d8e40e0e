#pragma once
// Reference text with marks for its fonts and for what may be missing.
#include <cstdint>
#include <ostream>
#include <string>
#include <string_view>
#include <vector>

#include "host/base/flags.h"
#include "host/page/letter.h"

namespace tevk {

enum class GtxtLineEnd : uint8_t { plain, forced, paragraph };
enum class GtxtAlignment : uint8_t { none, left, right, centred, both };

struct GtxtChar {
  uint8_t code = 0;      // in the 8-bit code page; "~" for what that doesn't have
  char16_t unicode = 0;  // U+FFFD when it is unknown or stands for alternatives
  Flags<LetterStyle> attributes;
  uint8_t font_kind = 0;  // 1 to 4 serif, typewriter, sans serif and typewriter without serifs; 0 for not told
  uint16_t size = 30;
  int group = 0;             // number of the marked group that it stands in; 0 for none
  bool is_optional = false;  // may be missing, or another character
  GtxtAlignment alignment = GtxtAlignment::none;
  GtxtLineEnd line_end = GtxtLineEnd::plain;
};

struct GTXT_OPTIONS {
  std::string_view code_page{};        // the one in use unless told
  std::ostream* plain_text = nullptr;  // gets the text without marks
  bool check_nesting = false;
  bool fractions_as_tildes = false;
};

struct GTXT_TEXT {
  std::vector<GtxtChar> chars;
  std::string failure;   // empty when the text could be read
  std::string messages;  // what is wrong or doubtful in it
};
GTXT_TEXT gtxt2txt(std::string_view file, const GTXT_OPTIONS& options = {});

}  // namespace tevk
