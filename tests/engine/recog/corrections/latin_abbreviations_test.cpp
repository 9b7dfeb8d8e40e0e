#include "engine/recog/corrections/latin_abbreviations.h"

#include <gtest/gtest.h>

#include "engine/model/codes/page_languages.h"
#include "host/page/page.h"
#include "host/text/languages.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

/// What becomes of a word on a page in a language; its first character may have a second choice.
std::u16string corrected(const std::u16string& text, const char* language = "ru", char16_t other_first = 0) {
  CPage page;
  page.GetEnabledLanguages().set(find_language(language)->number);
  set_current_page(&page);
  scan_enabled_languages();

  ReadLine line(text);
  std::vector<WORD_ENTRY> entries = entries_of(line, 0, static_cast<int>(text.size()));
  auto* reading = new WORD_CHOICE;
  word_set_entries(*reading, entries);
  line.word(0).words.append_at_end(reading);
  if (other_first) {
    CHOICE* choice = choice_new(choice_init_single(CHOICE_SOURCE::SYSTEM, 1, other_first));
    choice_list_insert(choice, line.result(0).choices);
    entries[0].choice = choice;
    auto* other = new WORD_CHOICE;
    word_set_entries(*other, entries);
    line.word(0).words.append_at_end(other);
  }
  line.word_positions = {{&line.word(0), reading}};
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&line);
  correct_latin_abbreviations(regions);
  release_engine_state();
  return reading->text;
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
  for (const char16_t* word : {u"США", u"ТВ-канал", u"ГР-адрес", u"1Р", u"1р", u"р-н"})
    EXPECT_EQ(corrected(word), word);
  EXPECT_EQ(corrected(u"ІТ-відділ", "uk"), u"ІТ-відділ");
}

}  // namespace
}  // namespace tevk
