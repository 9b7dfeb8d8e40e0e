/*
 * Turns page values into text or numbers for dumps and the viewer. Both printf-like functions go
 * through append(), and the functions for line names look codes up in tables through name_at().
 */
#include "engine/debug/dump_text.h"

#include <array>
#include <cstdarg>
#include <cstdio>

namespace tevk {
namespace {

template <std::size_t kCount>
const char* name_at(const std::array<const char*, kCount>& names, uint32_t code) {
  // Codes are unsigned here, so a negative value would become a huge one and get the question
  // marks, too.
  return code < kCount ? names[code] : "????";
}

[[gnu::format(printf, 2, 0)]] void append(std::string& to, const char* format, va_list arguments) {
  // One call adds at most 255 characters; vsnprintf cuts off the rest and still ends the text with
  // a zero.
  char text[256];
  std::vsnprintf(text, sizeof text, format, arguments);
  to += text;
}

}  // namespace

std::string formatted(const char* format, ...) {
  std::string text;
  va_list arguments;
  va_start(arguments, format);
  append(text, format, arguments);
  va_end(arguments);
  return text;
}

void append_text(std::string& to, const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  append(to, format, arguments);
  va_end(arguments);
}

const char* line_style_name(PageLineStyle style) {
  // Indexed by the enum's value: 0 gives No, 4 gives Dotted, 5 the question marks.
  constexpr std::array<const char*, 5> names = {"No", "Simple", "Double", "Dash", "Dotted"};
  return name_at(names, static_cast<uint32_t>(style));
}

const char* line_kind_name(PageLineKind kind) {
  constexpr std::array<const char*, 7> names = {"undefined", "rule",  "underline", "leader",
                                                "splitter",  "frame", "junk"};
  return name_at(names, static_cast<uint32_t>(kind));
}

std::string color_to_text(Colour colour) {
  if (colour == kUndefinedColour) return "UNDEF";
  if (colour == kDefaultColour) return "DEFAULT";
  std::string text;
  // Red is the lowest byte: 0x332211 gives 17,34,51.
  append_text(text, "%d,%d,%d", colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF);
  return text;
}

int zone_pen(ZONETYPE type) {
  switch (type) {
    case WT_FLOW:
      return 7;
    case WT_TABLE:
      return 6;
    case WT_GRAPHIC:
      return 5;
    case WT_VERTTEXT:
      return 19;
    case WT_LEFTTEXT:
      return 3;
    case WT_RIGHTTEXT:
      return 8;
    default:
      return 4;
  }
}

}  // namespace tevk
