/*
 * Checks the text helpers by looking up fixed examples: code page conversion for single
 * characters, conversion between UTF-8 and UTF-16, the language table, and a trie of words with
 * lists attached. The tests share no state. Conversions of single characters report failure as
 * nullopt and language lookups as nullptr, while the UTF-8 functions replace what they can't read
 * and go on.
 */
#include <gtest/gtest.h>

#include <array>

#include "host/text/code_pages.h"
#include "host/text/languages.h"
#include "host/text/trie.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

TEST(CodePages, ConvertBothWays) {
  const struct {
    CodePage page;
    uint16_t code;
    char16_t unit;
  } cases[] = {
      {CodePage::kWindows1252, 0xE9, u'é'}, {CodePage::kWindows1250, 0xB3, u'ł'}, {CodePage::kWindows1251, 0xE6, u'ж'},
      {CodePage::kWindows1253, 0xE1, u'α'}, {CodePage::kWindows1254, 0xFD, u'ı'}, {CodePage::kWindows1257, 0xFF, u'˙'},
      {CodePage::kWindows1252, 'A', u'A'},  {CodePage::kEngine, 160, u'¡'},       {CodePage::kEngine, 478, u'¦'},
  };
  // Each pair has to work in both directions, so a code listed here must be the one that the
  // reverse lookup picks for its character.
  for (const auto& [page, code, unit] : cases) {
    EXPECT_EQ(ChrConvCP2Unicode(code, page), unit) << code;
    EXPECT_EQ(ChrConvUnicode2CP(unit, page), code) << code;
  }
  // This works one way only: 0xBA reads back as ş with a cedilla, while ș with a comma has no code
  // of its own in this page.
  EXPECT_EQ(ChrConvUnicode2CP(u'ș', CodePage::kWindows1250), 0xBA) << "stands for ş, too";
  EXPECT_EQ(ChrConvCP2Unicode(0x81, CodePage::kWindows1252), std::nullopt);
  EXPECT_EQ(ChrConvCP2Unicode(300, CodePage::kWindows1252), std::nullopt);
  EXPECT_EQ(ChrConvCP2Unicode(227, CodePage::kEngine), std::nullopt) << "a ligature is more than one unit";
  EXPECT_EQ(ChrConvCP2Unicode(479, CodePage::kEngine), std::nullopt);
  EXPECT_EQ(ChrConvUnicode2CP(u'ж', CodePage::kWindows1252), std::nullopt);
  EXPECT_EQ(ChrConvUnicode2CP(u'中', CodePage::kEngine), std::nullopt);
  EXPECT_EQ(ChrFindCodePage("windows-1251"), CodePage::kWindows1251);
  EXPECT_EQ(ChrFindCodePage("klingon"), std::nullopt);
}

TEST(Utf8, SurvivesTheRoundTrip) {
  // U+1F600 lies beyond 16 bits, so it takes two units here and four bytes in UTF-8.
  const std::u16string text = u"aé€ж\U0001F600!";
  EXPECT_EQ(utf8_from_utf16(text), "aé€ж😀!");
  EXPECT_EQ(utf16_from_utf8("aé€ж😀!"), text);
}

TEST(Utf8, BrokenInputBecomesReplacements) {
  // Each half of a surrogate pair stands alone here: z parts the high one from the low one, so
  // neither can be combined.
  EXPECT_EQ(utf8_from_utf16(u"a\xD83Dz\xDE00"), "a\uFFFDz\uFFFD");
  // 0xFF never occurs in UTF-8, and 0xC3 starts a sequence that the end of the text breaks off.
  EXPECT_EQ(utf16_from_utf8("a\xFFz\xC3"), u"a\uFFFDz\uFFFD");
  // C0 80 is an overlong zero and ED A0 80 a surrogate. Both are refused, and each of the five
  // bytes gives a replacement of its own.
  EXPECT_EQ(utf16_from_utf8("\xC0\x80\xED\xA0\x80"), u"\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD");
}

TEST(Languages, AreFoundByNumberNameAndCode) {
  ASSERT_TRUE(ChrGetLanguageInfo(0));
  EXPECT_EQ(ChrGetLanguageInfo(0)->name, "English");
  EXPECT_EQ(ChrGetLanguageInfo(36)->code_page, CodePage::kWindows1251);
  EXPECT_EQ(ChrGetLanguageInfo(-1), nullptr);
  EXPECT_EQ(find_language("german"), ChrGetLanguageInfo(1));
  EXPECT_EQ(find_language("pt-br"), ChrGetLanguageInfo(45));
  EXPECT_EQ(find_language(""), nullptr);
  // One language of the list is enough: 36 uses the Cyrillic page, though 0 doesn't have the
  // letter.
  EXPECT_TRUE(ChrPageIsEnabled(u'ж', std::array<uint32_t, 2>{0, 36}));
  EXPECT_FALSE(ChrPageIsEnabled(u'ж', std::array<uint32_t, 2>{0, 1}));
  EXPECT_TRUE(ChrLanguagesHave(u'Ď', std::array<uint32_t, 2>{0, 17}));
  EXPECT_FALSE(ChrLanguagesHave(u'ď', std::array<uint32_t, 2>{0, 16}));
}

TEST(Trie, KeepsWordsAndWhatHangsOnThem) {
  TRIE trie;
  trie.add_word(u"cl").add_sublist(u"d");
  trie.add_word(u"c").add_sublist(u"e");
  // Adding a word again leads to the same node, so its sublists gather in the order of the calls.
  // The node for "c" was first made as a mere prefix of "cl" and became the end of a word later.
  trie.add_word(u"cl").add_sublist(u"q");

  const TRIE_NODE* c = trie.get_head()->try_find_it(u'c');
  ASSERT_TRUE(c && c->ends_word());
  const TRIE_NODE* cl = c->try_find_it(u'l');
  ASSERT_TRUE(cl && cl->ends_word());
  EXPECT_EQ(cl->sublists(), (std::vector<std::u16string>{u"d", u"q"}));
  EXPECT_EQ(cl->try_find_it(u'x'), nullptr);
  EXPECT_FALSE(trie.get_head()->ends_word());

  // The head must still be there after clearing, without its children.
  trie.clear();
  EXPECT_EQ(trie.get_head()->try_find_it(u'c'), nullptr);
}

}  // namespace
}  // namespace tevk
