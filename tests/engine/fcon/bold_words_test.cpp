/*
 * Sets pages in regular and bold faces and counts the letters whose weight the engine gets wrong.
 * count_wrong keeps a list of the true weights in step with the letters while it sets them, lets
 * the page find the attributes and compares the two. The fixture changes global parameters for
 * this and puts them back, so that tests running later in the process aren't affected.
 */
#include <gtest/gtest.h>

#include "engine/params/fcon.h"
#include "host/base/log.h"
#include "host/base/settings.h"
#include "tests/engine/fcon/set_page.h"

namespace tevk {
namespace {

class BoldWords : public testing::Test {
 protected:
  BoldWords() { fcon_attrib_flag = 32; }
  ~BoldWords() override {
    fcon_attrib_flag = 21;
    fcon_bold_new = 0;
  }

  /// Lines of which every third has three bold words; with `all_bold` a page of bold words only.
  struct Setting {
    Family family = kSerifFamily;
    int resolution = 300;
    bool white_on_black = false;
    bool all_bold = false;
  };
  /// How many letters have another weight than they were set in.
  static int count_wrong(const Setting& setting) {
    constexpr int kLines = 24;
    // kEm belongs to 300 dots per inch; at 600 the size doubles, so the print stays equally large
    // on paper.
    const int em = kEm * setting.resolution / 300;
    const Face regular(kFontFolder + setting.family.name + "Regular.ttf", em);
    const Face bold(kFontFolder + setting.family.name + "Bold.ttf", em);
    SetPage page(kLines, setting.resolution);
    std::vector<bool> is_bold;
    for (int line = 0; line < kLines; ++line) {
      for (int i = 0; i < 9; ++i) {
        const bool is_bold_word = setting.all_bold || (line % 3 == 1 && i / 3 == line % 2);
        page.set(is_bold_word ? bold : regular, kPlainWords[(line * 7 + i) % kPlainWords.size()]);
        // resize fills just the places of the letters that this word added, so is_bold[i] goes on
        // belonging to letters[i].
        is_bold.resize(page.letters().size(), is_bold_word);
      }
      page.end_line();
      is_bold.resize(page.letters().size());
    }
    const std::span<const LETTER> letters = page.find_attributes(setting.white_on_black);
    int wrong = 0;
    for (std::size_t i = 0; i < letters.size(); ++i)
      wrong += !letters[i].is_space() && letters[i].style.has(LetterStyle::Bold) != is_bold[i];
    return wrong;
  }
};

TEST_F(BoldWords, AreToldFromRegularOnes) {
  constexpr int kShortWords = 6;  // letters of the few that go wrong in small print
  for (const Family& family : {kSerifFamily, kSansFamily}) {
    EXPECT_LE(count_wrong({family, 200}), kShortWords);
    for (const int resolution : {300, 400, 600}) EXPECT_EQ(count_wrong({family, resolution}), 0) << resolution;
    EXPECT_EQ(count_wrong({.family = family, .white_on_black = true}), 0);
  }
  EXPECT_EQ(count_wrong({.family = kSansFamily, .all_bold = true}), 0);
}

TEST_F(BoldWords, MayFillParagraphsOfSmallPrint) {
  const Face small_bold(kFontFolder + kSansFamily.name + "Bold.ttf", kEm * 7 / 10);
  const Face small_regular(kFontFolder + kSansFamily.name + "Regular.ttf", kEm * 7 / 10);
  const auto has_bold_small_print = [](const Family& family, const Face& small) {
    const Face text(kFontFolder + family.name + "Regular.ttf", kEm);
    SetPage page(24);
    for (int line = 0; line < 24; ++line) {
      for (int i = 0; i < 9; ++i) page.set(line < 14 ? text : small, kPlainWords[(line * 7 + i) % kPlainWords.size()]);
      page.end_line();
    }
    const std::span<const LETTER> letters = page.find_attributes();
    EXPECT_FALSE(letters.front().style.has(LetterStyle::Bold));
    // Two from the end is still within the last line, which is set in the small face.
    return letters[letters.size() - 2].style.has(LetterStyle::Bold);
  };
  EXPECT_TRUE(has_bold_small_print(kSansFamily, small_bold));
  EXPECT_FALSE(has_bold_small_print(kSerifFamily, small_regular));
}

TEST_F(BoldWords, AreFoundByTheirStrokesToo) {
  fcon_bold_new = 1;
  for (const Family& family : {kSerifFamily, kSansFamily}) EXPECT_EQ(count_wrong({family}), 0);
}

TEST_F(BoldWords, NeedNoKnownFonts) {
  const std::string folder = testing::TempDir();
  const SettingsOverride elsewhere({{"data_folder", folder}});
  int complaints = 0;
  // The sink refers to `complaints`, so the old sink must be back before that variable goes. The
  // expected 1 means a single message below level 6 for the whole page.
  const LogSink before = set_log_sink([&](const LogEntry& entry) { complaints += entry.level < 6; });
  EXPECT_EQ(count_wrong({}), 0);
  set_log_sink(before);
  EXPECT_EQ(complaints, 1);
}

}  // namespace
}  // namespace tevk
