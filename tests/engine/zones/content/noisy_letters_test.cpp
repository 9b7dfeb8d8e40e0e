/*
 * Checks how far a letter's box is from what its character should have, and that letters far off
 * are removed from the text unless a setting forbids it.
 */
#include "engine/zones/content/noisy_letters.h"

#include <gtest/gtest.h>

#include "host/base/settings.h"

namespace tevk {
namespace {

/// With a font of 40 pixels on a baseline at 100.
LETTER letter_of(char16_t code, int top, int bottom) {
  LETTER letter;
  letter.code = code;
  letter.set_box({0, top, 20, bottom});
  letter.font_size = 40;
  letter.baseline = 100;
  return letter;
}

// Position counts as well as height: an "H" of the right height that sits 10 pixels too low
// deviates by 10. An "f" fits with or without a part below the baseline.
TEST(NoisyLetters, HaveAnotherSizeThanTheirCharacter) {
  const struct {
    char16_t code;
    int top, bottom;
    double deviation;
  } cases[] = {{u'H', 60, 100, 0},   {u'H', 70, 110, 10},  {u'x', 71, 100, 0.4}, {u'p', 71, 112, 1.4},
               {u',', 93, 106, 0.3}, {u'j', 60, 112, 0.4}, {u'f', 60, 100, 0},   {u'f', 60, 112, 0.4}};
  for (const auto& [code, top, bottom, deviation] : cases)
    EXPECT_NEAR(letter_size_deviation(letter_of(code, top, bottom)), deviation, 0.1) << static_cast<char>(code);
}

TEST(NoisyLetters, GoWithTheSpacesBetweenThem) {
  const auto text_without_noise = [] {
    CLetterCont letters;
    letters.AddLetter(letter_of(u'H', 60, 100));
    for (const char16_t code : {u'a', u'b'}) {
      letters.AddSpace(40, 1, false);
      // These boxes are 80 pixels high, twice the font size, which makes "a" and "b" noise.
      letters.AddLetter(letter_of(code, 20, 100));
    }
    letters.AddSpace(60, 1, false);
    letters.AddLetter(letter_of(u'-', 20, 100));  // signs have any size
    remove_noisy_letters(letters);
    return letters.ToUtf8();
  };
  // Of the three spaces only the one between the two removed letters goes with them.
  EXPECT_EQ(text_without_noise(), "H  -");
  // Needs its name: an unnamed object would be gone before the next call.
  const SettingsOverride kept({{"Kernel.Ocr.PostProcess.Noisy", "0"}});
  EXPECT_EQ(text_without_noise(), "H a b -");
}

}  // namespace
}  // namespace tevk
