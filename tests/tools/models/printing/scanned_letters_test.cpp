/*
 * Cuts letters out of made-up scans of one font and checks statistically that they stand on their
 * baselines. Letters that touch come with character 0, and some of these must occur.
 */
#include "tools/models/printing/scanned_letters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include "tools/models/printing/text_fonts.h"

namespace tevk {
namespace {

TEST(ScannedLetters, AreCutOutWithTheirLinesAndThoseThatTouchHaveNoCharacter) {
  // Letters that may reach below the line, such as 'g' and 'Q', are left out.
  constexpr std::u16string_view kOnBaseline = u"abcdehiklmnorstuvwxzABCDEFGHIKLMNOPRSTUVWXYZ";
  int letters = 0, on_baseline = 0, touching = 0;
  for (ScannedLetter& letter : scanned_letters(text_fonts()[0], 3, PoorScans::all, 1)) {
    touching += letter.character == 0;
    if (letter.character == 0 || kOnBaseline.find(letter.character) == kOnBaseline.npos) continue;
    const auto& [image, lines] = letter.print;
    ++letters;
    on_baseline += std::abs(image.y_size() - lines.baseline) <= 2;
    EXPECT_LT(lines.mean, lines.baseline);
  }
  EXPECT_GT(letters, 300);
  // With 301 letters, at least 286 must end within two pixels of their baseline.
  EXPECT_GT(on_baseline, letters * 95 / 100);
  EXPECT_GT(touching, 0);
}

}  // namespace
}  // namespace tevk
