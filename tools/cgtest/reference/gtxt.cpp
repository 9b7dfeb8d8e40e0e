/*
 * Turns a reference text with marks into a list of characters, and can write a copy without marks
 * to a stream. gtxt2txt sets the code page, decodes the file and hands it to a GtxtReader, which
 * walks through it. At each position read_at asks a row of handlers in turn, and the first that
 * answers a length other than 0 decides how far to go on. Handlers feed both the characters and
 * the copy, which may differ. What they find odd goes to the log, whose text becomes the messages
 * of the result; a failure ends the walk.
 */
#include "tools/cgtest/reference/gtxt.h"

#include <algorithm>
#include <optional>

#include "host/text/characters.h"
#include "host/text/code_pages.h"
#include "tools/cgtest/reference/gtxt_decode.h"
#include "tools/cgtest/reference/gtxt_header.h"
#include "tools/cgtest/reference/gtxt_log.h"
#include "tools/cgtest/reference/gtxt_markup.h"

namespace tevk {
namespace {

constexpr char16_t kUnknownUnit = 0xFFFD;
constexpr char kUnknownCode = '~';

/// Marks for characters that typists don't have.
struct CharacterMark {
  std::string_view text;
  char16_t unit;
};
// The closing bracket belongs to each text, so no mark is the beginning of another and their order
// doesn't matter.
constexpr CharacterMark kQuoteMarks[] = {{"<,>", u'\u201A'}, {"<,,>", u'\u201E'}, {"<'>", u'\u2019'},
                                         {"<`>", u'\u2018'}, {"<''>", u'\u201D'}, {"<``>", u'\u201C'}};
constexpr CharacterMark kDashMarks[] = {{"<->", u'\u2013'}, {"<-->", u'\u2014'}};
constexpr CharacterMark kBulletMarks[] = {{"<@>", u'\u2022'}};

/// What needs no character of the text itself in its braces.
struct OptionalText {
  std::string_view text;
  char code;
  char16_t unit;
  bool has_any_length = false;  // a leader
};
// These are tried before the general rule for a character in braces, so "{ ?}" is taken here
// without a remark in the log.
constexpr OptionalText kOptionalTexts[] = {{"{.?}", kUnknownCode, kUnknownUnit},
                                           {"{ ?}", ' ', u' '},
                                           {"{-*}", '-', u'-', true},
                                           {"{_*}", '_', u'_', true},
                                           {"{\\.*}", '.', u'.', true}};
constexpr int kAnyLength = 200;  // tildes that stand for it in the copy without marks

template <std::size_t N>
const CharacterMark* find_mark(const CharacterMark (&marks)[N], std::string_view text) {
  const auto mark = std::ranges::find_if(marks, [text](const CharacterMark& m) { return text.starts_with(m.text); });
  return mark == std::end(marks) ? nullptr : &*mark;
}

/// Whether a character in braces needs a backslash.
constexpr bool is_special(char c) { return std::string_view("{}<>\\[].?").find(c) != std::string_view::npos; }

/// Goes through a text from handler to handler. Each answers how many characters it has dealt with; 0 leaves them to
/// the next one.
class GtxtReader {
 public:
  GtxtReader(const GTXT_WORK& work, const GTXT_OPTIONS& options, GTXT_LOG& log)
      : work_(work), options_(options), log_(log), markup_(work, options, log) {}

  GTXT_TEXT read();

 private:
  int read_at(int at);
  int read_braces(int at);
  int read_marks_in_braces(int at);
  int read_alternative_marks(int at);
  int read_character_mark(int at);
  int read_letter_in_brackets(int at);
  int read_leader(int at);
  int read_apostrophe_or_comma(int at);
  int read_line_end(int at);
  int read_comment(int at);
  int read_character(int at);

  bool has_marks() const { return kind_ >= GtxtKind::fonts; }
  // The position must not lie past the end: the length would be negative and turn into a huge one.
  std::string_view text_at(int at) const { return std::string_view(work_.text).substr(at, work_.end() - at); }
  char at(int i) const { return work_.text[i]; }

  void remark(std::string_view message, int spot) { log_.message(GtxtSeverity::remark, message, spot); }
  void doubt(std::string_view message, int spot) { log_.message_at(GtxtSeverity::doubtful, message, spot); }
  void complain(std::string_view message, int spot) { log_.message_at(GtxtSeverity::error, message, spot); }
  void copy(std::string_view text) {
    if (options_.plain_text) *options_.plain_text << text;
  }

  // The new character begins as the one the markup holds ready, so code and unit are all that is
  // set here.
  GtxtChar& add(char code, char16_t unit) {
    GtxtChar& character = text_.chars.emplace_back(markup_.next_character());
    character.code = static_cast<uint8_t>(code);
    character.unicode = unit;
    return character;
  }
  /// A character of the text as it stands.
  void take(int i) {
    // Bytes and units run in step: an index means the same character in both.
    add(at(i), work_.units[i]);
    copy({&work_.text[i], 1});
  }
  void take_all(int start, int end) {
    for (int i = start; i < end; ++i) take(i);
  }
  void add_optional(char code, char16_t unit, std::string_view copied = "~") {
    add(code, unit).is_optional = true;
    copy(copied);
  }
  void add_blanks(int count) {
    for (; count > 0; --count) {
      add(' ', u' ');
      copy(" ");
    }
  }
  char add_marked(char16_t unit, bool is_optional);
  void add_line_end(GtxtLineEnd kind) {
    add('\n', u'\n').line_end = kind;
    copy("\n");
  }

  const GTXT_WORK& work_;
  const GTXT_OPTIONS& options_;
  GTXT_LOG& log_;
  GTXT_MARKUP markup_;
  GtxtKind kind_ = GtxtKind::plain;
  GTXT_TEXT text_;
};

GTXT_TEXT GtxtReader::read() {
  const GtxtHeader header = read_gtxt_header(work_, log_);
  kind_ = header.kind;
  if (has_marks()) markup_.start_with_plain_font();
  // In a plain file one blank stands for each character before text_start, so that stretch keeps
  // its length.
  if (kind_ == GtxtKind::plain) add_blanks(header.text_start - work_.start());
  int at = header.text_start;
  while (at < work_.end() && text_.failure.empty()) at += read_at(at);
  // Even an empty text gets a line end, and a complete last line doesn't get a second.
  if (text_.failure.empty() && (text_.chars.empty() || text_.chars.back().code != '\n'))
    add_line_end(GtxtLineEnd::plain);
  return std::move(text_);
}

int GtxtReader::read_at(int at) {
  // Without the cast, codes from 0x80 up would be negative where char is signed, and the second
  // test would miss them.
  const auto character = static_cast<uint8_t>(work_.text[at]);
  if (character > 0 && character < ' ' && !is_gtxt_blank(work_.text[at]))
    log_.strange_character("Low indexed char", at);
  if (character >= 0x80 && !ChrUIsAlNum(work_.units[at])) log_.strange_character("Critical char", at);

  // The order matters. Braces come first because read_leader takes an opening brace too; in files
  // with marks it never sees one, as read_braces answers at least 1 there. read_character comes
  // last and always moves on, so the walk can't stall.
  int length = 0;
  if (kind_ >= GtxtKind::missing_characters) length = read_braces(at);
  if (length == 0 && has_marks()) length = read_character_mark(at);
  if (length == 0 && has_marks()) length = markup_.parse_tag(at, false);
  if (length == 0) length = read_letter_in_brackets(at);
  if (length == 0) length = read_leader(at);
  if (length == 0) length = read_apostrophe_or_comma(at);
  if (length == 0) length = read_line_end(at);
  return length == 0 ? read_character(at) : length;
}

/// What may be missing on the page, or be one of several characters.
int GtxtReader::read_braces(int at) {
  const std::string_view text = text_at(at);
  if (!text.starts_with('{')) return 0;
  for (const OptionalText& optional : kOptionalTexts) {
    if (!text.starts_with(optional.text)) continue;
    // The text gets a single character even for a leader; only the copy gets the long run of
    // tildes.
    add_optional(optional.code, optional.unit, optional.has_any_length ? std::string(kAnyLength, '~') : "~");
    return static_cast<int>(optional.text.size());
  }
  // "{e?}" gives an optional e and is 4 characters long; with a backslash before the e it is 5.
  if (text.size() > 3 && !is_special(text[1]) && text.substr(2).starts_with("?}")) {
    add_optional(text[1], work_.units[at + 1]);
    remark("Optional char(s)", at);
    return 4;
  }
  if (text.size() > 4 && text[1] == '\\' && text.substr(3).starts_with("?}")) {
    add_optional(text[2], work_.units[at + 2]);
    remark("Optional escaped char(s)", at);
    return 5;
  }
  if (text.starts_with("{[")) {
    // In "{[ab]?}" the search stops at index 4, the closing bracket, and the answer is 4 + 3 = 7,
    // the whole length.
    const std::size_t end = std::ranges::find_if(text.substr(2), is_special) - text.begin();
    if (text.substr(end).starts_with("]?}")) {
      add_optional(kUnknownCode, kUnknownUnit);
      remark("Optional alternative chars", at);
      return static_cast<int>(end) + 3;
    }
  }
  return has_marks() ? read_marks_in_braces(at) : 0;
}

int GtxtReader::read_marks_in_braces(int at) {
  constexpr std::string_view kMayBeMissing = "?}";
  const std::string_view inside = text_at(at + 1);
  if (inside.starts_with("<@>?}")) {
    add_optional(kUnknownCode, u'~');
    remark("Optional bullet in", at);
    return 6;
  }
  const auto read_mark = [&](const CharacterMark* mark, std::string_view message) {
    if (!mark || !inside.substr(mark->text.size()).starts_with(kMayBeMissing)) return 0;
    add_marked(mark->unit, true);
    copy("~");
    remark(message, at);
    // Three more for the opening brace and "?}": the longer dash mark gives 4 + 3 = 7.
    return static_cast<int>(mark->text.size()) + 3;
  };
  if (const int length = read_mark(find_mark(kQuoteMarks, inside), "Optional quote markup")) return length;
  if (const int length = read_mark(find_mark(kDashMarks, inside), "Optional dash markup")) return length;
  if (const int length = markup_.parse_tag(at + 1, true)) {
    if (text_at(at + 1 + length).starts_with(kMayBeMissing)) {
      remark("Optional markup", at);
      return length + 3;
    }
  }
  if (const int length = read_alternative_marks(at)) return length;
  // Only the brace itself is used up, so its contents go through the handlers as if they stood
  // alone.
  take(at);
  log_.message(GtxtSeverity::error, "Unhandled brace", at);
  return 1;
}

/// Nothing can be compared with text in one font or another: the reading ends.
int GtxtReader::read_alternative_marks(int at) {
  if (!text_at(at).starts_with("{[")) return 0;
  const int start = at + 2;
  int end = start;
  while (const int length = markup_.parse_tag(end, false)) end += length;
  const std::string_view rest = text_at(std::min(end, work_.end()));
  if (end == start || !(rest.starts_with("]}") || rest.starts_with("]?}"))) return 0;
  log_.message(GtxtSeverity::error, rest.starts_with("]}") ? "Alternative markup" : "Optional alternative markup", at);
  complain("Unknown gtxt2txt error. TERMINATING!", at);
  copy("\n");
  // A failure text is what makes read stop, and it also keeps it from adding a last line end.
  text_.failure = "errlog did not throw an exception!";
  if (text_.chars.empty()) text_.failure.insert(0, "No output and ");
  // This is not 0, so read_marks_in_braces doesn't go on to take the brace as a character.
  return end - at;
}

/// Answers what stands for the character in the code page.
char GtxtReader::add_marked(char16_t unit, bool is_optional) {
  // The active code page decides: a character it lacks becomes a tilde with the unit for unknown
  // ones.
  const auto code = ChrConvUnicode2CP(unit, ChrGetActCP());
  const char shown = code ? static_cast<char>(*code) : kUnknownCode;
  add(shown, code ? unit : kUnknownUnit).is_optional = is_optional;
  return shown;
}

int GtxtReader::read_character_mark(int at) {
  const std::string_view text = text_at(at);
  const CharacterMark* mark = find_mark(kBulletMarks, text);
  if (!mark) mark = find_mark(kQuoteMarks, text);
  if (!mark) mark = find_mark(kDashMarks, text);
  if (!mark) return 0;
  const char shown = add_marked(mark->unit, false);
  copy({&shown, 1});
  return static_cast<int>(mark->text.size());
}

/// They may stand for signs.
int GtxtReader::read_letter_in_brackets(int at) {
  for (const std::string_view letter : {"(c)", "(C)", "(r)", "(R)"}) {
    if (!text_at(at).starts_with(letter)) continue;
    remark(std::string(letter) + " found", at);
    take_all(at, at + 3);
    return 3;
  }
  return 0;
}

int GtxtReader::read_leader(int at) {
  const char leader = work_.text[at];
  if (std::string_view(".-_{").find(leader) == std::string_view::npos) return 0;
  int end = at, count = 0;
  // Gaps may stand between the signs but aren't counted: four dots with one gap behind each are 8
  // characters and count as 4.
  for (; end < work_.end() && (work_.text[end] == leader || is_gtxt_gap(work_.text[end])); ++end) {
    count += work_.text[end] == leader;
  }
  // Blanks at the end of a line are none of the run.
  if (end == work_.end() || is_gtxt_blank(work_.text[end]))
    while (is_gtxt_gap(work_.text[end - 1])) --end;
  take_all(at, end);
  // Single signs are taken here as well; a remark needs four dots, or three of another sign.
  if (count >= (leader == '.' ? 4 : 3))
    remark("Leader: Several(" + std::to_string(count) + ") consecutive '" + leader + "'", at);
  return end - at;
}

int GtxtReader::read_apostrophe_or_comma(int at) {
  const char mark = work_.text[at];
  if (mark != '\'' && mark != ',' && mark != '`') return 0;
  const std::string_view text = text_at(at);
  // Commas are taken as a whole run, apostrophes at most two at a time: three of them are read as
  // two and then one.
  int length = static_cast<int>(std::min(text.find_first_not_of(mark), text.size()));
  if (mark == '`') {
    length = 1;
    remark("Backquote", at);
  } else if (mark == '\'') {
    length = std::min(length, 2);
    if (length == 2) remark("Double apostrophe", at);
  } else if (length == 2) {
    remark("Isolated double comma", at);
  } else if (length == 1 && is_gtxt_blank(work_.text[at - 1]) && ChrUIsAlNum(work_.units[at + 1])) {
    remark("Comma preceding a word", at);
  }
  take_all(at, at + length);
  return length;
}

/// Blanks before it don't count. Marks tell whether it ends a paragraph; two carriage returns are no line end at all.
int GtxtReader::read_line_end(int at) {
  int blanks = 0;
  while (at + blanks < work_.end() && is_gtxt_gap(work_.text[at + blanks])) ++blanks;
  const std::string_view text = text_at(at + blanks);
  int length = 0;
  bool is_soft = false;
  if (text.starts_with("\r\r")) {
    is_soft = true;
    length = text.starts_with("\r\r\n") ? 3 : 2;
  } else if (text.starts_with("\r\n")) {
    length = 2;
  } else if (text.starts_with('\r') || text.starts_with('\n')) {
    length = 1;
  }

  // Line marks make their own line ends, the paragraph's first if both are set, and use up the
  // real one so that it isn't counted again. Without blanks or a line end behind them the answer
  // is 0, and read_character handles the character in the same turn.
  const auto [ends_paragraph, ends_line] = markup_.take_line_marks();
  if (ends_paragraph) add_line_end(GtxtLineEnd::paragraph);
  if (ends_line) add_line_end(GtxtLineEnd::forced);
  if (ends_paragraph || ends_line) {
    if (length == 0) log_.message(GtxtSeverity::doubtful, "<p> or <fnl> not followed by a newline char", at);
    return blanks + length;
  }
  // Blanks before anything else are left for read_character, so they stay in the text.
  if (length == 0) return 0;
  // Here the outputs part: the copy gets a new line, while the characters run on without one.
  if (is_soft) {
    copy("\n");
  } else {
    add_line_end(GtxtLineEnd::plain);
  }
  return blanks + length;
}

/// It also ends where another one begins.
int GtxtReader::read_comment(int at) {
  constexpr std::string_view kStart = "<comment>", kEnd = "</comment>";
  // A comment with one character inside is 9 + 1 + 10 = 20 long; the tag that ends it is used up
  // also when it opens another one.
  for (int i = at + static_cast<int>(kStart.size()); i < work_.end(); ++i) {
    const std::string_view text = text_at(i);
    for (const std::string_view end : {kStart, kEnd}) {
      if (!text.starts_with(end)) continue;
      const int length = i + static_cast<int>(end.size()) - at;
      log_.message_at(GtxtSeverity::remark, "Comment", at + length);
      return length;
    }
    // A backslash hides the character behind it, so an escaped tag doesn't end the comment.
    if (text.starts_with('\\')) ++i;
  }
  complain("Unexpected EOF in a comment", at);
  return work_.end() - at;
}

int GtxtReader::read_character(int at) {
  const char character = work_.text[at];
  const bool is_plain = kind_ < GtxtKind::missing_characters;
  // The backslash is dropped and the next character taken at once, so an escaped brace or bracket
  // never reaches the handlers for marks. A needless backslash is dropped too and only logged
  // differently.
  if (character == '\\' && !is_plain && at + 1 < work_.end()) {
    const bool is_needed = std::string_view("<>\\{}").find(work_.text[at + 1]) != std::string_view::npos;
    if (is_needed) {
      log_.message_at(GtxtSeverity::remark, "Escaped character OK", at);
    } else {
      doubt("Escaped character wrong?", at);
    }
    take(at + 1);
    return 2;
  }
  if (work_.units[at] == u'\u2026') {
    doubt("Ellipsis changed to ...", at);
    for (int i = 0; i < 3; ++i) add('.', u'.');
    copy("...");
    return 1;
  }
  if (text_at(at).starts_with("<comment>")) {
    if (!is_plain) return read_comment(at);
    doubt("Possible comment", at);
  } else if (character == '\0') {
    complain("Null character", at);
  } else if (character == '<') {
    has_marks() ? complain("Unhandled \"less than\"", at) : doubt("'<'", at);
  } else if (character == '>') {
    has_marks() ? complain("Dangling '>'", at) : doubt("'>'", at);
  } else if (character == '}') {
    has_marks() ? complain("Dangling closing brace", at) : doubt("Closing brace", at);
  }
  // What was logged above is kept in the text all the same.
  take(at);
  return 1;
}

GTXT_TEXT failed(std::string failure) { return {.chars = {}, .failure = std::move(failure), .messages = {}}; }

}  // namespace

GTXT_TEXT gtxt2txt(std::string_view file, const GTXT_OPTIONS& options) {
  // add_marked depends on this page, which stays active after the call.
  if (!options.code_page.empty()) {
    const auto page = ChrFindCodePage(options.code_page);
    if (!page) {
      return failed("Code page setting has failed. The requested codepage is '" + std::string(options.code_page) +
                    "'.");
    }
    ChrSetActCP(*page);
  }
  GTXT_LOG log;
  GTXT_WORK work;
  // Failures up to here carry no messages, whatever the log holds; one during the reading does.
  if (!gtxt_decode(file, options.code_page, log, work)) return failed("error: invalid utf-8 code");
  log.set_text(work.text);
  GTXT_TEXT text = GtxtReader(work, options, log).read();
  log.line("");
  text.messages = log.text();
  return text;
}

}  // namespace tevk
