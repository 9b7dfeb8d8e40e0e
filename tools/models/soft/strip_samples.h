#pragma once
// Text lines of coarse, blurred scans to learn from.
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "engine/soft/line_strip.h"

namespace tevk {

/// What lies around a column, and whose middle it is.
struct StripColumn {
  std::array<uint8_t, LineStrip::kWindowSize> ink;
  char16_t code;
};
StripColumn strip_column(const LineStrip& strip, int column, char16_t code);
/// Those between letters are only a part of what there is.
std::vector<StripColumn> strip_columns(const std::vector<std::string>& fonts, int pages_of_font, uint64_t seed);

/// A few words of a line.
struct StripText {
  int size = 0;              // in columns
  std::vector<uint8_t> ink;  // with what lies around the first and the last one
  std::u16string text;
};
StripText strip_text(const LineStrip& strip, std::u16string_view text);
std::vector<StripText> strip_texts(const std::vector<std::string>& fonts, int pages_of_font, uint64_t seed);

}  // namespace tevk
