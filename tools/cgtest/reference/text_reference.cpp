/*
 * Reads references that have text but no places, and makes up boxes for them. Plain text is
 * decoded to UTF-16, split at line feeds and added line by line; marked text is parsed first, and
 * each run of white space in it then becomes one separator. Both ways end in layout_text_page,
 * which needs the finished separators to count lines and marks the page as laid out.
 */
#include "tools/cgtest/reference/text_reference.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <optional>
#include <string_view>
#include <system_error>

#include "host/base/log.h"
#include "host/text/code_pages.h"
#include "host/text/utf8.h"
#include "tools/cgtest/reference/gtxt.h"

namespace tevk {
namespace {

/// What the log says of a file that isn't there, and of one that can't be read.
struct FileFailures {
  const char* no_file;
  const char* no_access;
};

std::optional<std::string> file_contents(const std::string& path, const FileFailures& failures) {
  std::error_code error;
  // Serves the choice of the message alone; whether the file can be used is decided by opening it.
  const bool is_there = std::filesystem::exists(path, error);
  std::ifstream file(path, std::ios::binary);
  std::string contents(std::istreambuf_iterator<char>(file), {});
  if (file.is_open() && !file.bad()) return contents;
  log_reference_failure(is_there ? failures.no_access : failures.no_file, path);
  return std::nullopt;
}

std::u16string utf16_from_pairs(std::string_view bytes) {
  std::u16string text;
  // Low byte first: 0x41 0x04 gives 0x0441. An odd last byte is dropped. Without the casts to
  // uint8_t, a low byte from 0x80 on could extend its sign into the high byte.
  for (std::size_t i = 0; i + 1 < bytes.size(); i += 2)
    text += static_cast<char16_t>(static_cast<uint8_t>(bytes[i]) | static_cast<uint8_t>(bytes[i + 1]) << 8);
  return text;
}

std::u16string utf16_from_code_page(std::string_view bytes) {
  constexpr char16_t kUnknown = 0xFFFD;
  std::u16string text;
  // One character per byte, also for bytes that the code page doesn't know.
  for (const char byte : bytes) text += ChrConvCP2Unicode(static_cast<uint8_t>(byte), ChrGetActCP()).value_or(kUnknown);
  return text;
}

/// 8-bit text with letters beyond ASCII is hardly ever valid UTF-8 by chance.
std::u16string decode(std::string_view bytes) {
  constexpr std::string_view kUtf16Mark = "\xFF\xFE";
  constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
  if (bytes.starts_with(kUtf16Mark)) return utf16_from_pairs(bytes.substr(kUtf16Mark.size()));
  if (bytes.starts_with(kUtf8Mark)) return utf16_from_utf8(bytes.substr(kUtf8Mark.size()));
  const std::u16string text = utf16_from_utf8(bytes);
  // A replacement character is the sign that the bytes weren't UTF-8, and then the whole text is
  // decoded anew. Text with a mark at its start never comes to this test.
  return text.find(u'\uFFFD') == text.npos ? text : utf16_from_code_page(bytes);
}

/// Blanks and control characters part words; those at the ends of a line count for nothing. A line without words ends
/// a block.
void add_line(TEST_PAGE& page, std::u16string_view line) {
  for (const char16_t code : line) {
    if (code > u' ') {
      // Makes one gap of a run of blanks. After a separator, or on an empty page, nothing is
      // added, which drops the blanks at the start of a line.
      page.chars.push_back({.code = code});
    } else if (!page.chars.empty() && page.last_separator() == 0) {
      page.chars.push_back({.code = kWordGap});
    }
  }
  if (page.chars.empty()) return;
  // For "ab \r" the blank adds a gap, the carriage return adds nothing, and the gap becomes the
  // line end. A line without words finds the line end of the line before and makes it a block end.
  if (page.last_separator() == 0) {
    page.chars.push_back({.code = kLineEnd});
  } else if (page.last_separator() == kWordGap) {
    page.chars.back().code = kLineEnd;
  } else {
    page.end_block();
  }
}

void layout_text_page(TEST_PAGE& page) {
  constexpr int kCellWidth = 12;
  constexpr int kLineHeight = 40;
  // Boxes must fit signed 16-bit coordinates: 2700 cells reach 32412 and 800 lines reach 32040.
  // Characters beyond that share the last cell or line.
  constexpr int kMostCells = 2700;  // in 16 bits
  constexpr int kMostLines = 800;
  int lines = 0, cells = 0, longest = 0;
  for (TEST_CHAR& character : page.chars) {
    if (character.code == kLineEnd || character.code == kBlockEnd) {
      ++lines;
      cells = 0;
      continue;
    }
    const int left = std::min(cells, kMostCells) * kCellWidth;
    const int top = std::min(lines + 1, kMostLines) * kLineHeight;
    character.box = I2BOX(left, top, left + kCellWidth, top + kLineHeight);
    longest = std::max(longest, ++cells);
  }
  page.width = longest * kCellWidth;
  page.height = (lines + 1) * kLineHeight;
  page.laid_out = true;
}

bool is_white(char16_t code) { return code == u' ' || (code >= u'\t' && code <= u'\r'); }

/// What stands for a run of white space; none when that holds something unexpected.
std::optional<char16_t> separator_for(std::span<const GtxtChar> run) {
  int line_feeds = 0;
  for (const GtxtChar& character : run) {
    // is_white also gathers carriage returns, vertical tabs and form feeds. They end up here and
    // fail the file instead of passing for a separator.
    if (character.unicode != u' ' && character.unicode != u'\t' && character.unicode != u'\n') return std::nullopt;
    line_feeds += character.unicode == u'\n';
  }
  // Blanks around the line feeds don't matter: " \n" is a line end, "\n \n" a block end, and two
  // blanks are one gap.
  return line_feeds > 1 ? kBlockEnd : line_feeds == 1 ? kLineEnd : kWordGap;
}

Flags<LetterStyle> style_of(const GtxtChar& character) {
  using enum LetterStyle;
  constexpr Flags<LetterStyle> kFamilies[] = {{},
                                              Flags(Proportional) | Serif,
                                              Flags(FixedPitch) | Serif,
                                              Flags(Proportional) | SansSerif,
                                              Flags(FixedPitch) | SansSerif};
  // A kind outside the table adds no family, just as kind 0 does; the character's own attributes
  // stay.
  const bool is_known = character.font_kind < std::size(kFamilies);
  return character.attributes | (is_known ? kFamilies[character.font_kind] : Flags<LetterStyle>());
}

}  // namespace

bool read_txt_file(TEST_PAGE& page, const std::string& path) {
  const auto contents = file_contents(path, {"Failed to stat txt file %s\n", "Failed to open txt file %s\n"});
  if (!contents) return false;
  const std::u16string text = decode(*contents);
  for (std::size_t start = 0; start < text.size();) {
    // The last line may lack its line feed; find then gives npos, cut to the text's size. A line
    // feed at the very end makes no extra empty line, because start then equals the size.
    const std::size_t end = std::min(text.find(u'\n', start), text.size());
    add_line(page, std::u16string_view(text).substr(start, end - start));
    start = end + 1;
  }
  // The last line left a line end behind it, which becomes the end of the block. An empty page
  // stays empty.
  page.end_block();
  layout_text_page(page);
  return true;
}

bool read_gtxt_file(TEST_PAGE& page, const std::string& path) {
  const auto contents = file_contents(path, {"Failed to stat file %s\n", "Failed to open file %s\n"});
  if (!contents) return false;
  const GTXT_TEXT text = gtxt2txt(*contents);
  // Messages are logged even when the text can be used; the failure alone stops the reading.
  if (!text.messages.empty()) log_text(LogModule::trace, 6, "gentxt", __LINE__, "%s", text.messages.c_str());
  if (!text.failure.empty()) return log_reference_failure("Failed to digest gt file %s\n", path);
  for (auto at = text.chars.begin(); at != text.chars.end();) {
    const auto run_end = std::find_if_not(at, text.chars.end(), [](const GtxtChar& c) { return is_white(c.unicode); });
    if (run_end == at) {
      page.chars.push_back({.code = at->unicode, .style = style_of(*at)});
      ++at;
      continue;
    }
    const auto separator = separator_for({at, run_end});
    if (!separator) return log_reference_failure("Unexpected whitespace in %s\n", path);
    // The run holds at least one character here, so the one before its end exists and lends its
    // style.
    page.chars.push_back({.code = *separator, .style = style_of(*std::prev(run_end))});
    at = run_end;
  }
  layout_text_page(page);
  return true;
}

}  // namespace tevk
