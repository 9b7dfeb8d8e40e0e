/*
 * Checks how gtxt2txt turns a reference text with marks into plain characters. The header at the
 * start of the text decides which marks count, and byte order marks or the bytes themselves tell
 * the encoding. What comes back is looked at from three sides: the characters with their
 * attributes, the messages gathered on the way, and a failure text that is empty when all went
 * well. Most tests put the header for all marks in front by way of read_rich().
 */
#include "tools/cgtest/reference/gtxt.h"

#include <gtest/gtest.h>

#include <sstream>

#include "host/text/utf8.h"

namespace tevk {
namespace {

// Only the code units are joined, so attributes, groups and optional characters don't show in the
// text and need tests of their own.
std::string text_of(const GTXT_TEXT& text) {
  std::u16string units;
  for (const GtxtChar& character : text.chars) units += character.unicode;
  return utf8_from_utf16(units);
}

GTXT_TEXT read_rich(const std::string& text) { return gtxt2txt("#KWTRichGroundTruth\n" + text); }

TEST(MarkedText, IsReadByItsHeader) {
  // The files are std::string and not const char* because UTF-16 text holds zero bytes: the two
  // cases with it give their length of 6, without which they would end at the first zero. A line
  // end is expected at the end of each text, even where the file has none.
  struct {
    const char* what;
    std::string file, expected, message;
  } const cases[] = {
      {"plain text keeps leading blanks", "\n\n<b>a", "  <b>a\n", "Plain text"},
      {"marks for characters that may be missing only", "#KWTGroundTruth\n<b>a{b?}", "<b>ab\n", "\tGT"},
      {"all marks", "\n#KWTRichGroundTruth \n\n<b>a</b>{b?}", "ab\n", "RichGT"},
      {"a header that goes on", "#KWTRichGroundTruth1\na", "#KWTRichGroundTruth1\na\n", "Garbled header"},
      {"another header", "#KWTOther\n", "#KWTOther\n", "*** unknown ***"},
      {"nothing behind the header", "#KWTRichResult", "\n", "\tRR"},
      {"UTF-8", "\xEF\xBB\xBF#KWTRichResult a\u00E9\u0416", "a\u00E9\u0416\n", "Unrecognized Unicode character: 0x416"},
      {"UTF-8 beyond UTF-16 units", "\xEF\xBB\xBF\U0001F600a", "\uFFFDa\n", "long unicode"},
      {"UTF-16, low bytes first", {"\xFF\xFE\xE9\0a\0", 6}, "\u00E9a\n", "Unicode file"},
      {"UTF-16, high bytes first", {"\xFE\xFF\0\xE9\0a", 6}, "\u00E9a\n", "Unicode file"},
      {"the code page", "caf\xE9", "caf\u00E9\n", "??? file"},
  };
  for (const auto& c : cases) {
    const GTXT_TEXT text = gtxt2txt(c.file);
    EXPECT_EQ(text_of(text), c.expected) << c.what;
    EXPECT_NE(text.messages.find(c.message), std::string::npos) << c.what << "\n" << text.messages;
  }
  // Behind the UTF-8 mark stand, in turn, a continuation byte without a lead, a lead with nothing
  // behind it, a sequence of three that breaks off after two, and a byte that UTF-8 never uses.
  for (const char* broken : {"\xEF\xBB\xBF\x80", "\xEF\xBB\xBF\xC3", "\xEF\xBB\xBF\xE2\x82z", "\xEF\xBB\xBF\xFF"})
    EXPECT_EQ(gtxt2txt(broken).failure, "error: invalid utf-8 code");
  EXPECT_NE(gtxt2txt("a", {.code_page = "klingon"}).failure, "");
}

// Within braces a bare "." stands for an unknown character and comes out as U+FFFD, just like a
// choice such as "[ab]", while "\." is a real full stop. Faulty marks don't end the reading: the
// text goes on, failure stays empty and only a message tells of them.
TEST(MarkedText, LosesItsMarks) {
  struct {
    std::string marked, expected, message;
  } const cases[] = {
      {"a  \r\nb", "a\nb\n", ""},
      {"x\r\r\ny", "xy\n", ""},
      {"a<p> \nb<fnl>\nc", "a\nb\nc\n", ""},
      {"a<p>b", "a\nb\n", "not followed by a newline"},
      {"<''>a<``><-->", "\u201Da\u201C\u2014\n", ""},
      {"</>1/2</>x", "x\n", ""},
      {"</>11/16<//>x", "x\n", "Wrong fraction"},
      {"</>12</>", "12\n", "Wrong fraction"},
      {"{.?}{ ?}{-*}{\\.*}{\\<?}{[ab]?}{<->?}", "\uFFFD -.<\uFFFD\u2013\n", "Optional alternative chars"},
      {"{<b>a", "{a\n", "Unhandled brace"},
      {"a<comment>b\\</comment>c</comment>d", "ad\n", "+++ Comment in "},
      {"a<comment>b<comment>d", "ad\n", "+++ Comment in "},
      {"a<comment>b", "a\n", "Unexpected EOF"},
      {"a\\{b\\", "a{b\\\n", "Escaped character OK"},
      {". . ..", ". . ..\n", "Several(4) consecutive '.'"},
      {"...", "...\n", ""},
      {"a ,b ,, ,,,", "a ,b ,, ,,,\n", "Comma preceding a word"},
      {"a\x85", "a...\n", "Ellipsis"},
      {"a<q>", "a<q>\n", "Unhandled \"less than\" in  at 31(0x1f): \"undTruth\3a<q>        \"\n"},
      {"<S>a", "<S>a\n", "Unhandled"},
  };
  for (const auto& c : cases) {
    const GTXT_TEXT text = read_rich(c.marked);
    EXPECT_EQ(text.failure, "") << c.marked;
    EXPECT_EQ(text_of(text), c.expected) << c.marked;
    EXPECT_NE(text.messages.find(c.message), std::string::npos) << c.marked << "\n" << text.messages;
  }
}

TEST(MarkedText, TellsWhatItsMarksMean) {
  using enum LetterStyle;
  const GTXT_TEXT text = read_rich("<b>a</b>b{<b>?}c{</b>?}d<i><u>e</u></i><C><S 0x18>f<S ->g<z>h</z><ctr>i{j?}<p>\nk");
  // The first character with the unit is taken, so each letter stands only once in the text. For
  // the line end this finds the one behind "<p>" and not the one added after k. A unit that isn't
  // there must not be asked for, as the result of the search is used unchecked.
  const auto character = [&text](char16_t unit) { return *std::ranges::find(text.chars, unit, &GtxtChar::unicode); };
  EXPECT_EQ(character(u'a').attributes, Flags(Bold) | Upright);
  EXPECT_EQ(character(u'b').attributes, Flags(Regular) | Upright);
  EXPECT_EQ(character(u'c').attributes, Flags(Bold) | Regular | Upright) << "either will do";
  EXPECT_EQ(character(u'd').attributes, Flags(Regular) | Upright);
  EXPECT_EQ(character(u'e').attributes, Flags(Regular) | Italic | Underlined);
  EXPECT_EQ(character(u'e').font_kind, 0);
  EXPECT_EQ(character(u'f').font_kind, 2);
  EXPECT_EQ(character(u'e').size, 30);
  EXPECT_EQ(character(u'f').size, 24);
  // The size set before is 0x18 = 24, and "<S ->" takes it down to 24 * 0.8 = 19.2.
  EXPECT_EQ(character(u'g').size, 20) << "19.2 rounded up";
  EXPECT_EQ(character(u'h').group, 1);
  EXPECT_EQ(character(u'i').group, 0);
  EXPECT_EQ(character(u'i').alignment, GtxtAlignment::centred);
  EXPECT_FALSE(character(u'i').is_optional);
  EXPECT_TRUE(character(u'j').is_optional);
  EXPECT_EQ(character(u'\n').line_end, GtxtLineEnd::paragraph);
}

TEST(MarkedText, EndsWhereMarksAreAlternatives) {
  // The alternatives may hold characters but no marks. With nothing read before them the failure
  // says that there is no output; otherwise the text so far is kept, here "a", and the "b" behind
  // them is never reached.
  EXPECT_EQ(read_rich("{[<b><i>]}").failure, "No output and errlog did not throw an exception!");
  const GTXT_TEXT text = read_rich("a{[<b><i>]?}b");
  EXPECT_EQ(text.failure, "errlog did not throw an exception!");
  EXPECT_EQ(text_of(text), "a");
}

TEST(MarkedText, HasItsNestingCheckedOnDemand) {
  const auto messages = [](const std::string& text, bool check_nesting) {
    return gtxt2txt("#KWTRichGroundTruth\n" + text, {.check_nesting = check_nesting}).messages;
  };
  // The bold part ends while the italic one that began inside it is still open. Without the check
  // this passes silently; the last case has the same marks properly nested and must stay silent
  // with the check on.
  constexpr const char* kCrossed = "<b>a<i>b</b>c</i>";
  EXPECT_EQ(messages(kCrossed, false).find("+++"), std::string::npos);
  EXPECT_NE(messages(kCrossed, true).find("Unmatched end markup"), std::string::npos);
  EXPECT_EQ(messages("<b>a<i>b</i>c</b>", true).find("+++"), std::string::npos);
}

TEST(MarkedText, IsCopiedWithoutMarks) {
  std::ostringstream copy;
  // The copy goes to the stream while the text is read, so the returned value isn't needed. The
  // optional b becomes one tilde, and the fraction 1/2 one for each of its three characters.
  gtxt2txt("#KWTRichGroundTruth\n<b>a</b>{b?} </>1/2</>\nc", {.plain_text = &copy, .fractions_as_tildes = true});
  EXPECT_EQ(copy.str(), "a~ ~~~\nc\n");
}

}  // namespace
}  // namespace tevk
