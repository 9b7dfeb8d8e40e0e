#pragma once
#include <string>
#include <string_view>

#include "tools/cgtest/reference/gtxt_log.h"

namespace tevk {

constexpr bool is_gtxt_gap(char c) { return c == ' ' || c == '\t'; }
constexpr bool is_gtxt_blank(char c) { return is_gtxt_gap(c) || c == '\r' || c == '\n'; }

/// Marked text in work: in the 8-bit code page, and beside that its UTF-16 units. Both have blanks around them.
struct GTXT_WORK {
  int start() const { return kGtxtPadding; }
  int end() const { return static_cast<int>(text.size()) - kGtxtPadding; }

  std::string text;  // "~" for what the code page doesn't have
  std::u16string units;
};

/// UTF-16 and UTF-8 are known by their marks; any other file is in the code page. False for damaged UTF-8.
bool gtxt_decode(std::string_view file, std::string_view code_page, GTXT_LOG& log, GTXT_WORK& work);

}  // namespace tevk
