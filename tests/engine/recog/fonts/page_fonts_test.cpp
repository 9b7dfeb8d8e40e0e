/*
 * Checks the statistical comparison of measures first and then what it is for: telling bold and
 * leaning words in a printed page. For the page, words are drawn one after another at a moving pen
 * position, the image is recognised as a whole, and the style of each word is written as marks
 * behind it.
 */
#include "engine/recog/fonts/page_fonts.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/face/exports.h"
#include "engine/recog/fonts/student_test.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

TEST(PageFonts, TestsWhetherMeasuresAreOfOneKind) {
  const SampleSummary ten{.mean = 20, .spread = 1, .count = 10};
  EXPECT_EQ(t_test_two_means(ten, {.mean = 20.5F, .spread = 1, .count = 10}, 0), Sameness::same);
  EXPECT_EQ(t_test_two_means(ten, {.mean = 21, .spread = 1, .count = 10}, 0), Sameness::undecided);
  EXPECT_EQ(t_test_two_means(ten, {.mean = 23, .spread = 1, .count = 10}, 0), Sameness::different);
  // An empty sample can't tell anything, so the same distance of 3 that counts as different above
  // is undecided here.
  EXPECT_EQ(t_test_two_means(ten, {.mean = 23, .spread = 1, .count = 0}, 0), Sameness::undecided);
  struct {
    float value;
    int answer;
  } const cases[] = {{20.5F, 2}, {21.5F, 1}, {22.2F, 0}, {23, -1}, {24, -2}};
  // The answer falls from 2 to -2 as the value moves away from the mean of 20: 21.5 still gives 1,
  // but 23 gives -1.
  for (const auto& [value, answer] : cases) EXPECT_EQ(t_test_value_in_sample(ten, value, 0.5F), answer) << value;
}

/// A page of running text with words in other fonts among it.
class PrintedPage {
 public:
  void print(const Face& face, std::u32string_view word) {
    // A word that would pass column 1380 starts a new line at the left margin, 60 rows lower. The
    // space of 12 columns behind it isn't counted.
    if (x_ + face.width(word) > image_.x_size() - kMargin) {
      x_ = kMargin;
      baseline_ += 60;
    }
    x_ = face.draw(image_, x_, baseline_, word) + 12;
  }

  /// The words with '*' behind bold ones and '/' behind leaning ones.
  std::string read() {
    CPage page;
    // The image moves into the page, so a page can be read only once.
    page.load(std::move(image_));
    CLetterCont letters;
    EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
    std::string text;
    const LETTER* last = nullptr;
    for (const LETTER& letter : letters.GetText()) {
      if (letter.is_space()) {
        // A word's marks come from its last letter alone and are written when a space follows. The
        // expected text ends in a space, so the last word gets its turn too.
        if (last) text += marks_of(*last);
        text += ' ';
      } else {
        text += static_cast<char>(letter.code);
      }
      // Forgetting the letter at a space keeps a second space from repeating the marks.
      last = letter.is_space() ? nullptr : &letter;
    }
    return text;
  }

 private:
  static constexpr int kMargin = 120;

  static std::string marks_of(const LETTER& letter) {
    std::string marks;
    if (letter.style.has(LetterStyle::Bold)) marks += '*';
    if (letter.style.has(LetterStyle::Italic)) marks += '/';
    return marks;
  }

  CImage image_{1500, 900, 1};
  int x_ = kMargin;
  int baseline_ = 150;
};

TEST(PageFonts, TellsBoldAndLeaningWordsInRunningText) {
  const std::string folder = kFontFolder + "liberation/LiberationSerif-";
  const Face plain(folder + "Regular.ttf", 46);
  const Face bold(folder + "Bold.ttf", 46);
  const Face leaning(folder + "Italic.ttf", 46);
  PrintedPage page;
  // The page keeps the pen position, so the order of these calls is the order of the text. Words
  // are drawn singly, so that each can wrap.
  const auto print = [&page](const Face& face, std::initializer_list<std::u32string_view> words) {
    for (const std::u32string_view word : words) page.print(face, word);
  };
  print(plain, {U"The", U"harbour", U"master", U"asks", U"all", U"skippers", U"to"});
  print(bold, {U"slow", U"down"});
  print(plain, {U"behind", U"the", U"mole.", U"Last", U"week", U"the", U"tender"});
  print(leaning, {U"Kittiwake", U"rammed"});
  print(plain, {U"a", U"buoy", U"and", U"lost", U"her", U"paint", U"in", U"broad", U"daylight."});
  print(leaning, {U"Nobody", U"saw"});
  print(plain, {U"it."});
  EXPECT_EQ(page.read(),
            "The harbour master asks all skippers to slow* down* behind the mole. Last week the tender Kittiwake/ "
            "rammed/ a buoy and lost her paint in broad daylight. Nobody/ saw/ it. ");
}

}  // namespace
}  // namespace tevk
