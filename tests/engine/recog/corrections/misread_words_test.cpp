/*
 * Checks that words read slightly wrong are replaced by dictionary words, and that doubtful
 * replacements are left out. The fixture writes a small word list to a temporary folder and points
 * the global dictionary and language at it. The tests then vary one thing at a time: the cost of a
 * character, the case and height of letters, the widths known for the page's font, or Cyrillic
 * letters that fell apart. Words run through correct_misread_words as the only word of a line.
 */
#include "engine/recog/corrections/misread_words.h"

#include <gtest/gtest.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <initializer_list>
#include <utility>

#include "engine/model/fonts/font_record.h"
#include "engine/recog/recog_context.h"
#include "host/text/characters.h"
#include "host/text/dictionary.h"
#include "tests/engine/model/groups/read_line.h"
#include "tests/engine/recog/corrections/corrected_word.h"

namespace tevk {
namespace {

class MisreadWords : public testing::Test {
 protected:
  MisreadWords() : language_(recog_context().current_language) {
    std::filesystem::create_directories(folder_);
    // The unnamed stream is closed at the end of this statement, so the list is complete on disk
    // before the dictionaries are set up.
    std::ofstream(folder_ / "en.words")
        << "concerned\nhow\nnever\nproperty\nwarranties\nmedical\nholder\nhelder\nmodem\nmodern\nduring\n";
    dict_mgr().set_folder(folder_);
    dict_mgr().set_langs(std::array{0});
    recog_context().current_language = 0;
  }
  ~MisreadWords() override {
    // The language, fonts and dictionaries are global and would reach into later tests; the
    // dictionaries are cleared before their folder is deleted.
    recog_context().current_language = language_;
    fonttab_clear(page_fonts());
    dict_mgr().clear();
    std::filesystem::remove_all(folder_);
  }

  /// How wide the page's letters are; those of its words are 10.
  static void set_widths(std::initializer_list<std::pair<char16_t, float>> widths) {
    CLASSIND classes;
    classind_alloc(classes, 0);
    // A first pass registers the letters, because the font's statistics are allocated by the
    // number of classes.
    for (const auto& [letter, width] : widths) classind_find_or_add_char(classes, letter);
    auto* font = new FONT_RECORD;
    font_alloc_class_stats(*font, 1, classes.count());
    int class_id = 0;
    // Relies on classes being numbered from 0 in the order they were added, so a letter listed
    // twice would shift the widths after it.
    for (const auto& [letter, width] : widths) stat_block_add(font_class_to_measure(*font, class_id++)->width, width);
    DLIST<FONT_RECORD> fonts;
    fonts.append_at_end(font);
    fonttab_build(page_fonts(), fonts, classes);
  }

  /// What becomes of a word that was read in place of another; the character at `place` was cut from the one before it.
  /// Letters are 20 high, but capitals may rise above them.
  static std::u16string corrected(std::u16string_view text, int place, int cost, int rise = 0) {
    ReadLine line{std::u16string(text)};
    line.language = 0;
    std::vector<WORD_ENTRY> entries;
    for (int i = 0; i < static_cast<int>(text.size()); ++i) {
      // Only the character at `place` carries the cost. With the least context cost at 0, that
      // cost is what makes it doubtful.
      CHOICE* choice = choice_new(choice_init_from_score(text[i], CHOICE_SOURCE::RCOMB, i == place ? cost : 0));
      choice_list_insert(choice, line.result(i).choices);
      line.result(i).least_context_cost = 0;
      // The vertical axis points down, so a smaller top makes the capital taller.
      if (ChrUIsUpper(text[i])) line.result(i).box.top -= rise;
      entries.push_back({&line.result(i), choice});
    }
    line.group(place).split_marks.set(SplitMark::left_cut);
    WORD_CHOICE reading;
    word_set_entries(reading, entries);
    reading.kind = WordKind::viterbi;
    reading.pri = -10000;
    line.word_positions = {{&line.word(0), &reading}};
    ISLIST<POLY_REGN> regions;
    regions.append_at_end(&line);
    correct_misread_words(regions);
    regions.pop_front();
    return reading.text;
  }

  const std::filesystem::path folder_ = testing::TempDir() + "misread";

 private:
  const int language_;
};

TEST_F(MisreadWords, AreCorrectedWhereTouchingLettersAreDoubtful) {
  struct Case {
    std::u16string_view read;
    int place;
    int cost;
    std::u16string_view expected;
  };
  // A replacement needs enough doubt: m becomes rn at -10000 but not at -1000, and a wrong vowel
  // needs more, -50000 in madical and -80000 in the shorter naver. Two words in the list fit
  // halder, holder and helder, so it stays. The word conccmed would need two changes at once and
  // stays too.
  for (const Case& c :
       {Case{u"concemed", 5, -10000, u"concerned"}, Case{u"concemed", 5, -1000, u"concemed"},
        Case{u"waTanties", 2, -10000, u"warranties"}, Case{u"prcperty", 2, -10000, u"property"},
        Case{u"madical", 1, -50000, u"medical"}, Case{u"madical", 1, -10000, u"madical"},
        Case{u"hovv", 3, -10000, u"how"}, Case{u"naver", 1, -50000, u"naver"}, Case{u"naver", 1, -80000, u"never"},
        Case{u"halder", 1, -90000, u"halder"}, Case{u"conccmed", 5, -90000, u"conccmed"}}) {
    EXPECT_EQ(corrected(c.read, c.place, c.cost), c.expected) << testing::PrintToString(c.read);
  }
}

TEST_F(MisreadWords, GetSmallLettersForFiguresAndLowCapitalsWithinThem) {
  // Nothing is doubtful by cost here, so the shape of the word decides. A capital inside a small
  // word is lowered if that gives a listed word: neVer becomes never, while neVel leads to none.
  // Never and DurIng begin with a capital and are left alone.
  for (const auto& [read, expected] :
       std::initializer_list<std::pair<std::u16string_view, std::u16string_view>>{{u"med1caI.", u"med1caI."},
                                                                                  {u"med1cal,", u"medical,"},
                                                                                  {u"h0lder", u"holder"},
                                                                                  {u"durIng", u"during"},
                                                                                  {u"hoW", u"how"},
                                                                                  {u"Never", u"Never"},
                                                                                  {u"neVer", u"never"},
                                                                                  {u"DurIng", u"DurIng"},
                                                                                  {u"h0w", u"h0w"},
                                                                                  {u"neVel", u"neVel"}}) {
    EXPECT_EQ(corrected(read, 0, 0), expected) << testing::PrintToString(read);
  }
  EXPECT_EQ(corrected(u"neVer", 0, 0, 6), u"neVer") << "a name";
}

TEST_F(MisreadWords, AreCorrectedWhereALetterIsAsWideAsTwo) {
  // The letters of the word are 10 wide. That is nearer to r and n together, 4 + 6 = 10, than to
  // an m of 8, so modem turns into modern although both are listed.
  set_widths({{u'm', 8}, {u'r', 4}, {u'n', 6}, {u'i', 4}});
  EXPECT_EQ(corrected(u"modem", 4, 0), u"modern");
  EXPECT_EQ(corrected(u"dunng", 2, 0), u"during");
  // Now an m is itself 10 wide, and an n of 9.5 is closer to 10 than r and i with 4 + 4 = 8, so
  // both words stay.
  set_widths({{u'm', 10}, {u'r', 4}, {u'n', 9.5}, {u'i', 4}});
  EXPECT_EQ(corrected(u"modem", 4, 0), u"modem");
  EXPECT_EQ(corrected(u"dunng", 2, 0), u"dunng");
}

TEST_F(MisreadWords, AreCorrectedWhereACyrillicLetterFellApart) {
  constexpr int kRussian = 36;
  std::ofstream(folder_ / "ru.words") << "рыба\nшаг\n";
  // Set again after the Russian list was written, since the fixture chose language 0.
  dict_mgr().set_langs(std::array{kRussian});
  const auto corrected = [](const std::u16string& text) {
    return corrected_word(text, kRussian, correct_misread_words, [](ReadLine& line) {
      line.language = kRussian;
      // corrected_word leaves the kind of the reading at its default, so it is marked here as a
      // Viterbi reading, like those in the other tests.
      line.word_positions.front().choice->kind = WordKind::viterbi;
    });
  };
  EXPECT_EQ(corrected(u"РЬIБА"), u"РЫБА");
  EXPECT_EQ(corrected(u"IIIАГ"), u"ШАГ");
  EXPECT_EQ(corrected(u"РЬIБ"), u"РЬIБ") << "no word";
}

}  // namespace
}  // namespace tevk
