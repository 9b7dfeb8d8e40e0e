/*
 * Fills a test page from references that give each letter a box. Box records pass through BoxFlow,
 * which works out the separators from where neighbouring records stand, while a letter file has
 * blanks of its own whose end marks choose the separator. Both loaders append to the page's
 * characters, so the page must be cleared first, and both finish by fitting its size to the boxes.
 */
#include "tools/cgtest/reference/letter_reference.h"

#include <array>
#include <filesystem>
#include <fstream>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/files/box_file.h"

namespace tevk {
namespace {

Flags<LetterStyle> style_of(const XY_RECORD& record) {
  using enum LetterStyle;
  constexpr int kHeavy = 16;  // a weight or a slant from here on
  constexpr Flags<XyFlag> kInverse(uint16_t{0x1800});
  // One number holds two facts: 17 is odd, so serif, and not below 16, so bold; 16 is bold without
  // serifs.
  const bool is_serif = record.attributes_a % 2 != 0;
  Flags<LetterStyle> style = record.attributes_b >= kHeavy ? Italic : Upright;
  style.set(record.attributes_a >= kHeavy ? Bold : Regular);
  style.set(is_serif ? Serif : SansSerif);
  style.set(record.flags.has(XyFlag::marked) ? FixedPitch : Proportional);
  style.set(Underlined, record.flags.has(XyFlag::underlined));
  style.set(Inverse, record.flags.has_any(kInverse));
  return style;
}

/// Tells lines from blocks by where the characters stand.
class BoxFlow {
 public:
  /// What stands between the character before and this one.
  char16_t separator_before(const XY_RECORD& record) {
    const bool is_first = !previous_;
    const XY_RECORD& previous = is_first ? record : *previous_;
    // Moved on before any return, so that the next call compares with this record whichever way
    // this one ends.
    previous_ = &record;
    if (is_first) {
      line_start_ = &record;
      return 0;
    }
    switch (record.break_before()) {
      case XyBreak::none:
        return 0;
      case XyBreak::space:
        return kWordGap;
      case XyBreak::wide_gap:
        line_start_ = &record;
        return kBlockEnd;
      case XyBreak::line_end:
        break;
    }
    // The break says line end, yet the character stands to the right of the one before: text goes
    // on in another column. With previous.right at 200, a left of 202 ends the block and 201
    // doesn't.
    if (record.left > previous.right + 1) {
      line_start_ = &record;
      return kBlockEnd;
    }
    const bool leaves_column = record.right < line_start_->left && previous.left > line_start_->right;
    return leaves_column ? kBlockEnd : kLineEnd;
  }

 private:
  // Both point into the caller's records, which must stay in place while the flow is in use.
  const XY_RECORD* previous_ = nullptr;
  const XY_RECORD* line_start_ = nullptr;
};

char16_t separator_for(const LETTER& blank) {
  using enum LetterEnd;
  // Tested before the line end, so a blank that ends both a line and a paragraph gives a block
  // end.
  if (blank.ends.has_any(Flags(Paragraph) | Zone | Page | Cell)) return kBlockEnd;
  return blank.is_line_end() ? kLineEnd : kWordGap;
}

}  // namespace

bool read_box_file(TEST_PAGE& page, const std::string& path) {
  const auto records = read_xy_file(path);
  if (!records) return log_reference_failure("Failed to read box file %s\n", path);
  BoxFlow flow;
  for (const XY_RECORD& record : *records) {
    // Skipped before the flow sees it, so its box has no say in the next separator.
    if (record.code == 0) continue;
    const TEST_CHAR character{.box = record.box(), .style = style_of(record)};
    // Every character made from a record gets that record's whole box and style, and so does the
    // separator put before it.
    const auto add = [&page, &character](char16_t code) { page.chars.emplace_back(character).code = code; };
    if (const char16_t separator = flow.separator_before(record)) add(separator);
    for (const char16_t code : engine_code_text(record.code)) add(code);
  }
  page.fit_size();
  return true;
}

bool load_lcs_file(TEST_PAGE& page, const std::string& path) {
  const auto letters = read_lcs_file(path);
  if (!letters) return log_reference_failure("Failed to read lcs file %s\n", path);
  for (const LETTER& letter : *letters) {
    const TEST_CHAR character{.code = letter.code, .box = letter.box(), .style = letter.style};
    // The first blank after a character becomes the separator, and blanks at the page's start are
    // dropped. Further blanks add nothing, except that a second line end turns a line end into a
    // block end.
    if (!letter.is_space() && letter.code != u'\t') {
      page.chars.push_back(character);
    } else if (!page.chars.empty() && page.last_separator() == 0) {
      page.chars.emplace_back(character).code = separator_for(letter);
    } else if (letter.is_line_end() && page.last_separator() == kLineEnd) {
      page.end_block();
    }
  }
  if (page.last_separator() == 0) page.chars.push_back({.code = kBlockEnd});
  page.fit_size();
  return true;
}

std::optional<std::vector<LETTER>> read_lcs_file(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  std::array<char, 4> magic{};
  int32_t count = 0;
  file.read(magic.data(), magic.size()).read(reinterpret_cast<char*>(&count), sizeof count);
  if (!file || std::string_view(magic.data(), magic.size()) != "LCS3" || count < 1) return std::nullopt;
  std::error_code error;
  const uintmax_t size = static_cast<uintmax_t>(count) * sizeof(LETTER);
  // Compared before the vector is made, so a damaged count can't ask for far more memory than the
  // file could fill. The header isn't counted here; a file short by those few bytes fails in the
  // read below.
  if (const uintmax_t file_size = std::filesystem::file_size(path, error); error || file_size < size)
    return std::nullopt;
  std::vector<LETTER> letters(count);
  if (!file.read(reinterpret_cast<char*>(letters.data()), static_cast<std::streamsize>(size))) return std::nullopt;
  return letters;
}

}  // namespace tevk
