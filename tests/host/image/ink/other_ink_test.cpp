/*
 * Compares the ink from images_for_reading() with the further versions that other_ink() and
 * third_ink() make of the same page. Another ink must keep the size and resolution of the first
 * and cover its letters; given no colour image, it is made from the first ink alone. Broken
 * strokes, giving up halfway and new specks are checked as well.
 */
#include "host/image/ink/other_ink.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "host/image/ink/reading_images.h"
#include "host/image/ink/soundness.h"
#include "host/image/shapes/print_resolution.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

TEST(OtherInkTest, LettersLieWhereTheyLayInTheFirst) {
  const struct {
    const char* what;
    CImage scan;
  } cases[] = {
      {"usual", scanned(printed_page(40), 1)},
      {"coarse and soft, enlarged", scanned(printed_page(18), 1.2)},
      {"enlarged, with rounded sides", scanned(printed_page(17, 9), 1)},
      {"the same", scanned(printed_page(19, 11), 1)},
      {"large, reduced", scanned(printed_page(110), 1)},
  };
  for (const auto& [what, scan] : cases) {
    const ReadingImages images = images_for_reading(scan);
    const CImage ink = other_ink(&images.colour, images.ink);
    ASSERT_EQ(I2COORD(ink.x_size(), ink.y_size()), I2COORD(images.ink.x_size(), images.ink.y_size())) << what;
    EXPECT_EQ(ink.x_resolution(), images.ink.x_resolution()) << what;
    // A height that can't be found counts as 0, so it fails beside a real one.
    EXPECT_NEAR(letter_height(ink).value_or(0), letter_height(images.ink).value_or(0), 2) << what;
    int both = 0, first = 0;
    for (int y = 0; y < ink.y_size(); ++y) {
      for (int x = 0; x < ink.x_size(); ++x) {
        first += images.ink.GetPixel(x, y);
        both += images.ink.GetPixel(x, y) & ink.GetPixel(x, y);
      }
    }
    // Size and height would still agree if the letters had shifted, but this overlap would shrink.
    EXPECT_GT(both, 0.8 * first) << what;
  }
}

TEST(OtherInkTest, BrokenStrokesOfCopiesGrowTogether) {
  const CImage print = printed_page(40);
  const CImage gap(print.x_size(), 1, 1);
  CImage broken = print;
  // Every seventh row becomes paper, so no piece of a stroke is taller than 6 rows.
  for (int y = 0; y < broken.y_size(); y += 7) broken.CopyRect({0, y}, gap, {0, 0, gap.x_size(), 1});
  // The height is measured on the whole print and handed on, as the pieces of broken letters could
  // give a wrong one.
  const int letter = letter_height(print).value(), whole = soundness(print).letters;
  EXPECT_LT(soundness(broken, letter).letters, whole / 2);
  EXPECT_GT(soundness(other_ink(nullptr, broken), letter).letters, whole * 3 / 4);
  EXPECT_FALSE(third_ink(nullptr, broken));
}

TEST(OtherInkTest, CanBeGivenUpBetweenItsSteps) {
  const ReadingImages images = images_for_reading(scanned(printed_page(18), 1));
  // The exception must come through to the caller, and both functions must call this at least
  // once.
  const BetweenSteps give_up = [] { throw 0; };
  EXPECT_THROW(other_ink(&images.colour, images.ink, give_up), int);
  EXPECT_THROW(third_ink(&images.colour, images.ink, give_up), int);
}

TEST(OtherInkTest, ManyNewSpecksGoAndAFewDotsStay) {
  const CImage ink = printed_page(40, 2);
  for (const int specks : {2, 100}) {
    CImage other = ink;
    for (int i = 0; i < specks; ++i) other.SetRect(tagRECT{10 * i, 10, 10 * i + 3, 13});
    const CImage left = without_new_dirt(other, ink);
    // Two specks stay as they are. Of a hundred none is left, and the letters must not lose a
    // pixel with them.
    EXPECT_TRUE(std::ranges::equal(left.data(), specks == 2 ? other.data() : ink.data())) << specks;
  }
}

}  // namespace
}  // namespace tevk
