/*
 * Checks that abbreviations misread in Cyrillic or Greek letters are rewritten in Latin ones. Each
 * word goes through corrected_word, which builds a page in the given language and returns the text
 * after correct_latin_abbreviations has run.
 */
#include "engine/recog/corrections/latin_abbreviations.h"

#include <gtest/gtest.h>

#include "host/text/languages.h"
#include "tests/engine/recog/corrections/corrected_word.h"

namespace tevk {
namespace {

/// What becomes of a word on a page in a language; its first character may have a second choice.
std::u16string corrected(const std::u16string& text, const char* language = "ru", char16_t other_first = 0) {
  return corrected_word(text, find_language(language)->number, correct_latin_abbreviations, [&](ReadLine& line) {
    if (!other_first) return;
    std::vector<WORD_ENTRY> entries = entries_of(line, 0, static_cast<int>(text.size()));
    CHOICE* choice = choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 1, other_first));
    // The extra choice goes both into the result and into a second reading of the word, which
    // differs from the first in this one character. With 1 as that choice, ГР-адрес can be found
    // as IP-адрес.
    choice_list_insert(choice, line.result(0).choices);
    entries[0].choice = choice;
    auto* other = new WORD_CHOICE;
    word_set_entries(*other, entries);
    line.word(0).words.append_at_end(other);
  });
}

TEST(LatinAbbreviations, AreWrittenInLatinLetters) {
  EXPECT_EQ(corrected(u"1Р-адрес"), u"IP-адрес");
  EXPECT_EQ(corrected(u"(МРЗ-файл)"), u"(MP3-файл)");
  EXPECT_EQ(corrected(u"ІР-адреса", "uk"), u"IP-адреса");
  EXPECT_EQ(corrected(u"Τν", "el"), u"TV");
}

TEST(LatinAbbreviations, AreFoundAmongTheOtherReadingsOfAPartBeforeAHyphen) {
  EXPECT_EQ(corrected(u"ГР-адрес", "ru", u'1'), u"IP-адрес");
  EXPECT_EQ(corrected(u"ГР", "ru", u'I'), u"ГР");
}

TEST(LatinAbbreviations, LeaveOtherWordsAlone) {
  // 1Р stays as it is without a hyphen and a second part, and ГР-адрес without another choice for
  // its first letter.
  for (const char16_t* word : {u"США", u"ТВ-канал", u"ГР-адрес", u"1Р", u"1р", u"р-н"})
    EXPECT_EQ(corrected(word), word);
  EXPECT_EQ(corrected(u"ІТ-відділ", "uk"), u"ІТ-відділ");
}

}  // namespace
}  // namespace tevk
