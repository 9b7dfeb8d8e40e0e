/*
 * Passes words of mixed scripts or mixed case through correct_script_and_case and compares the
 * text that comes out. Letter height is the second input beside the codes: the helper lowers the
 * letters that should count as small before the correction runs.
 */
#include "engine/recog/corrections/script_and_case.h"

#include <gtest/gtest.h>

#include "tests/engine/recog/corrections/corrected_word.h"

namespace tevk {
namespace {

/// What becomes of a word that was read on a page in a language; as many of its first letters as told are large.
std::u16string corrected(const std::u16string& text, int large = 0, int language = 36) {
  return corrected_word(text, language, correct_script_and_case, [&](ReadLine& line) {
    // Letters from index `large` on get a top at the height of small letters, the others keep
    // theirs. With 0 every letter is low, with the word's length none is.
    for (int i = large; i < static_cast<int>(text.size()); ++i) line.result(i).box.top = line.group(i).rows.mean;
  });
}

TEST(ScriptAndCase, WritesEachPartOfAWordInOneScript) {
  EXPECT_EQ(corrected(u"aдpec"), u"адрес");
  EXPECT_EQ(corrected(u"IР-адpeс", 3), u"IP-адрес");
  EXPECT_EQ(corrected(u"е-mаil"), u"e-mail");
  EXPECT_EQ(corrected(u"nаnка"), u"папка") << "italics";
  EXPECT_EQ(corrected(u"λóγoς", 0, 15), u"λόγος");
  EXPECT_EQ(corrected(u"Ваse", 1, 0), u"Ваse") << "Latin pages are left alone";
}

TEST(ScriptAndCase, TellsCyrillicCapitalsByTheSizeOfTheLine) {
  EXPECT_EQ(corrected(u"ИЗМеНИТе", 1), u"Измените");
  EXPECT_EQ(corrected(u"измене", 6), u"измене") << "all letters are as high as the small ones";
  // Height settles what the codes leave open: with all five letters high the word becomes
  // capitals, while below only the first is high and the rest become small.
  EXPECT_EQ(corrected(u"РыБАК", 5), u"РЫБАК");
  EXPECT_EQ(corrected(u"РыБак", 1), u"Рыбак");
  EXPECT_EQ(corrected(u"ваГоН", 5), u"вагон") << "small letters tell it";
  EXPECT_EQ(corrected(u"зАкон", 5), u"ЗАКОН") << "and so does a capital";
  // A zero between letters is read as a letter, but digits that end a word stay digits.
  EXPECT_EQ(corrected(u"к0д"), u"код");
  EXPECT_EQ(corrected(u"код10"), u"код10");
}

}  // namespace
}  // namespace tevk
