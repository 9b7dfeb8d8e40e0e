/*
 * Draws lines of text in two sizes of one face, runs the whole recogniser over the image and
 * writes the letters back with their case and marks. Lines are drawn first, each below the one
 * before, and then read once, as reading hands the image over to the page.
 */
#include "engine/recog/corrections/small_capitals.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/face/exports.h"
#include "engine/params/pipeline.h"
#include "host/text/languages.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

/// Capitals in the text are set at full size, lower-case letters as small capitals.
class CapitalsPage {
 public:
  void line(std::u32string_view text, std::u32string_view plain_text = {}) {
    int x = 120;
    for (const char32_t letter : text) {
      const bool is_small = letter >= U'a' && letter <= U'z';
      // Small capitals have the shapes of capitals, so an e is drawn as an E at size 48 instead of
      // 64.
      const char32_t capital = is_small ? letter - U'a' + U'A' : letter;
      x = (is_small ? small_ : full_).draw(image_, x, baseline_, {&capital, 1});
    }
    full_.draw(image_, x, baseline_, plain_text);
    // Baselines run from 150 in steps of 80, so the image of 700 rows has room for seven lines,
    // the last at 630.
    baseline_ += 80;
  }

  /// With lower-case letters for small capitals, and '^' before the full ones among them.
  std::string read(const char* language = "English") {
    CPage page;
    page.GetEnabledLanguages().reset();
    page.GetEnabledLanguages().set(find_language(language)->number);
    // The image is moved into the page, so nothing can be drawn or read with this object
    // afterwards.
    page.load(std::move(image_));
    CLetterCont letters;
    runSetSmallcaps = 1;
    EXPECT_EQ(VornaRecognize(&page, nullptr, nullptr, nullptr, &letters, nullptr), 0);
    // The switch is global and would otherwise stay on for the tests that follow.
    runSetSmallcaps = 0;
    std::string text;
    for (const LETTER& letter : letters.GetText()) {
      const char code = static_cast<char>(letter.code);
      // A full capital may carry the small capital style too, so its mark comes first: it is
      // written as ^H, while a small capital H becomes h.
      const bool is_full = !letter.is_space() && letter.marks.has(LetterMark::FullCapital);
      const bool is_small = letter.style.has(LetterStyle::SmallCapital) && !is_full;
      if (is_full) text += '^';
      text += is_small && code >= 'A' && code <= 'Z' ? static_cast<char>(code - 'A' + 'a') : code;
      if (letter.is_line_end()) text += '\n';
    }
    return text;
  }

 private:
  static inline const std::string kFont = kFontFolder + "liberation/LiberationSerif-Regular.ttf";
  Face full_{kFont, 64};
  Face small_{kFont, 48};
  CImage image_{1500, 700, 1};
  int baseline_ = 150;
};

TEST(SmallCapitals, AreToldFromFullOnes) {
  CapitalsPage page;
  page.line(U"Harbour Master Of Port Ellis");
  // A line of full capitals only has nothing to stand out from, so it is expected back without any
  // ^ and without lower-case letters.
  page.line(U"MOORINGS AND CRANES FOR HIRE");
  page.line(U"A Ferry Pilot", U" has the key. A boy rows.");
  EXPECT_EQ(page.read(),
            "^Harbour ^Master ^Of ^Port ^Ellis \nMOORINGS AND CRANES FOR HIRE \n"
            "^A ^Ferry ^Pilot has the key. A boy rows. \n");
}

TEST(SmallCapitals, ArentToldByAccentsThatTouchTheirLetters) {
  CapitalsPage page;
  page.line(U"ÅRSREDOVISNING");
  // Å comes back as the single byte C5. Had the accent made it count as a full capital among small
  // ones, there would be a ^ before it and lower-case letters behind.
  EXPECT_EQ(page.read("Swedish"), "\xC5RSREDOVISNING \n");
}

}  // namespace
}  // namespace tevk
