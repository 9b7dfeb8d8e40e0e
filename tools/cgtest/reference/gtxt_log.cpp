/*
 * Collects a report in one string, in which complaints end with a quoted piece of the text around
 * their spot. Lines about the file clip that piece to what there is. Messages about the text in
 * work rely on its padding instead: set_text() must come before them, and the spot must be at
 * least kGtxtPadding from the start.
 */
#include "tools/cgtest/reference/gtxt_log.h"

#include <algorithm>
#include <array>
#include <charconv>

namespace tevk {
namespace {

/// The characters around a spot of a text without padding.
template <class Text>
Text clipped(Text text, std::size_t spot) {
  // Spot 3 gives 0 and spot 25 gives 15; without the min the unsigned difference would wrap for
  // small spots.
  const std::size_t start = spot - std::min<std::size_t>(spot, kGtxtPadding);
  return text.substr(std::min(start, text.size()), 2 * kGtxtPadding);
}

}  // namespace

std::string gtxt_hex(unsigned number) {
  std::array<char, 8> digits;
  // No terminator is written, so the end pointer bounds the string; eight digits are enough for 32
  // bits.
  return {digits.data(), std::to_chars(digits.data(), digits.data() + digits.size(), number, 16).ptr};
}

void GTXT_LOG::message(GtxtSeverity severity, std::string_view message, int spot) {
  begin(severity, message);
  add_context_of(spot);
}

void GTXT_LOG::message_at(GtxtSeverity severity, std::string_view message, int start, int offset) {
  begin(severity, message);
  if (offset != 0) log_ += " at " + std::to_string(offset) + "(0x" + gtxt_hex(offset) + ")";
  add_context_of(start + offset);
}

void GTXT_LOG::line(std::string_view text) { log_.append(text) += '\n'; }

void GTXT_LOG::line_about(std::string_view text, std::string_view file, std::size_t spot) {
  log_ += text;
  add_context(clipped(file, spot));
}

void GTXT_LOG::line_about(std::string_view text, std::u16string_view file, std::size_t spot) {
  std::string characters;
  for (const char16_t unit : clipped(file, spot)) characters += unit < 256 ? static_cast<char>(unit) : '~';
  log_ += text;
  add_context(characters);
}

void GTXT_LOG::strange_character(std::string_view what, int spot) {
  // Where char is signed, 0xE4 would come out as ffffffe4 without the cast.
  log_.append(what) += ": 0x" + gtxt_hex(static_cast<uint8_t>(text_[spot])) + " at 0x" + gtxt_hex(spot);
  add_context_of(spot);
}

/// The name of the file would stand behind "in"; texts come without one.
void GTXT_LOG::begin(GtxtSeverity severity, std::string_view message) {
  constexpr std::string_view kMarks[] = {"", "??? ", "*** "};
  log_.append(kMarks[static_cast<int>(severity)]).append("+++ ").append(message).append(" in ");
}

void GTXT_LOG::add_context(std::string_view characters) {
  constexpr char kLineEndShown = '\3';
  log_ += ": \"";
  // A line end within the quotes would split the entry over several lines.
  std::ranges::replace_copy_if(
      characters, std::back_inserter(log_), [](char c) { return c == '\r' || c == '\n'; }, kLineEndShown);
  log_ += "\"\n";
}

}  // namespace tevk
