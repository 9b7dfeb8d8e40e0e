/*
 * Parses the text table of letters into one list shared by the whole program. The reader takes one
 * character at a time and throws EndOfText at the end, which is the normal way out of the loading
 * loop. Loading works once; after that the table has to be unloaded before another can be read.
 */
#include "engine/fwx/files/charset_table.h"

#include <cstdlib>

#include "engine/fwx/fwx_engine.h"

namespace tevk {
namespace {

constexpr int kLanguages = 90;

struct Table {
  bool loaded = false;
  std::vector<FWX_CHARSET> charsets;
};
Table& table() {
  static Table loaded;
  return loaded;
}

struct EndOfText {};

/// Plain text; any other byte ends it.
class TextReader {
 public:
  explicit TextReader(std::istream& file) : file_(file) {}

  char next() {
    // Reads from the buffer directly, so the end of the file arrives as a negative value.
    const int letter = file_.rdbuf()->sbumpc();
    if (letter <= 0 || letter > 0x7F) throw EndOfText();
    return static_cast<char>(letter);
  }
  std::string until(char end) {
    std::string text;
    for (char letter = next(); letter != end; letter = next()) text += letter;
    return text;
  }
  // Takes the comma too. Text without digits gives 0.
  int number() { return std::atoi(until(',').c_str()); }

  /// Hexadecimal numbers up to a quote.
  std::vector<uint8_t> codes() {
    std::vector<uint8_t> codes;
    std::string digits;
    for (char letter = next(); letter != '"'; letter = next()) {
      if (letter == ',') {
        // Only a comma completes a number: "41, A" adds 0x41, and the rest of the line is skipped,
        // quotes included.
        codes.push_back(static_cast<uint8_t>(std::strtoul(digits.c_str(), nullptr, 16)));
        digits.clear();
        skip_line();
      } else if (letter > ' ') {
        digits += letter;
      }
    }
    return codes;
  }

 private:
  void skip_line() {
    // A carriage return ends the line as well; codes() passes over the line feed behind it.
    for (char letter = next(); letter >= ' ' || letter == '\t'; letter = next()) {
    }
  }

  std::istream& file_;
};

FWX_CHARSET read_charset(TextReader& text) {
  FWX_CHARSET charset;
  charset.name = text.until('"');
  charset.kind = text.number();
  charset.number = text.number();
  text.number();
  charset.letters = text.codes();
  // Skips the comma between the two lists, up to the quote that opens the second.
  text.until('"');
  charset.rare_letters = text.codes();
  return charset;
}

}  // namespace

int fwx_load_charset_table(std::istream& file) {
  if (table().loaded) return kFwxCharsetTableLoaded;
  TextReader text(file);
  bool is_table = false;
  try {
    text.until('=');
    is_table = text.next() == 'S';
    if (!is_table) return kFwxNotACharsetTable;
    text.until('=');
    text.next();
    text.until('"');
    for (;;) {
      // A charset is added only once the quote behind its rare letters has been read.
      FWX_CHARSET charset = read_charset(text);
      if (charset.number >= 0 && charset.number < kLanguages) table().charsets.push_back(std::move(charset));
    }
  } catch (const EndOfText&) {
    // After a file of another kind this stays false, and a later call can try again.
    table().loaded = is_table;
    return is_table ? 0 : kFwxNotACharsetTable;
  }
}

void fwx_unload_charset_table() { table() = {}; }
const std::vector<FWX_CHARSET>& fwx_charsets() { return table().charsets; }

}  // namespace tevk
