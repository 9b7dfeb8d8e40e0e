/*
 * Runs made-up scans through images_for_reading() and checks the two images it returns: ink in
 * black and white, scaled so that its letters can be read, and colour, which is empty for scans of
 * one bit. Small print is enlarged, very large or grainy print reduced, and light print on dark
 * turned round. The scans are printed pages with blur, grain, fading or rough paper added, and
 * soundness() tells whether the letters in the ink are still whole and apart.
 */
#include "host/image/ink/reading_images.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <random>

#include "host/image/ink/soundness.h"
#include "host/image/scale.h"
#include "host/image/shapes/ink_parts.h"
#include "host/image/shapes/runs.h"
#include "host/page/page.h"
#include "tests/host/image/printed_text.h"

namespace tevk {
namespace {

TEST(ReadingImagesTest, SmallPrintIsEnlarged) {
  const CImage small = to_colour(printed_page(24));
  const ReadingImages images = images_for_reading(small);
  EXPECT_GT(images.ink.x_size(), 3 * small.x_size() / 2);
  // Only the ink grows here. In a CPage, below, the colour image has the size of the ink too, so
  // that one coordinate fits both.
  EXPECT_EQ(images.colour.x_size(), small.x_size());
  EXPECT_EQ(images_for_reading(printed_page(24)).ink.x_size(), images.ink.x_size()) << "of black and white";

  CPage page;
  page.load(small);
  // The size of the scan is still known after the page has been enlarged.
  EXPECT_EQ(page.GetOriginalSize(), I2COORD(small.x_size(), small.y_size()));
  EXPECT_EQ(page.GetImage(kOcrImage)->x_size(), images.ink.x_size());
  EXPECT_EQ(page.GetImage(kColourImage)->x_size(), images.ink.x_size()) << "all images lie on the same pixels";
}

TEST(ReadingImagesTest, OtherScansKeepTheirSize) {
  const CImage large = to_grey(printed_page(50));
  EXPECT_EQ(images_for_reading(large).ink.x_size(), large.x_size());
  const CImage bilevel = printed_page(50);
  const ReadingImages images = images_for_reading(bilevel);
  EXPECT_EQ(images.ink.x_size(), bilevel.x_size());
  EXPECT_TRUE(images.colour.is_empty());
}

TEST(ReadingImagesTest, VeryLargeLettersAreReduced) {
  const CImage page = printed_page(110);
  for (const CImage& scan : {page, to_grey(page)}) {
    const CImage ink = images_for_reading(scan).ink;
    EXPECT_LT(ink.x_size(), 3 * page.x_size() / 4) << scan.bits_per_pixel();
    EXPECT_TRUE(soundness(ink).is_good());
  }
}

TEST(ReadingImagesTest, AFewSmallLettersAreEnlargedToo) {
  // As a program makes it that reduces a page of black and white: its letters have edges like those of ragged print.
  const CImage page = printed_page(45, 2);
  // Two fifths of 45 are 18, smaller still than the print of 24 above.
  const I2COORD size(page.x_size() * 2 / 5, page.y_size() * 2 / 5);
  // Taking the mean of each area turns black and white into grey edges.
  const CImage small = GetImageArea(page, {}, size, StretchMode::area_mean);
  const CImage ink = images_for_reading(small).ink;
  EXPECT_GT(ink.x_size(), 2 * small.x_size());
  EXPECT_FALSE(soundness(ink).runs_together);
}

TEST(ReadingImagesTest, ShortNotesAreEnlargedThoughMostOfTheirLettersTouch) {
  constexpr int kTimes = 4, kLetters = 13;
  // The note is set at 52 and brought down to 13 by averaging, which gives it the grey edges that
  // a drawing in one bit lacks.
  const CImage note = to_grey(printed_page(kTimes * kLetters, 2));
  const I2COORD size(note.x_size() / kTimes, note.y_size() / kTimes);
  const CImage scan = scanned(GetImageArea(note, {}, size, StretchMode::area_mean), 1, 0.7);
  EXPECT_GT(images_for_reading(scan).ink.x_size(), 2 * scan.x_size());
}

/// As copiers make it that are set too dark.
CImage grown(CImage scan) {
  // Pixels up to 160 turn black and 255 stays. One of 200 becomes 40 * 255 / 95 = 107, so soft
  // edges darken and strokes grow wider.
  for (uint8_t& pixel : scan.data()) pixel = static_cast<uint8_t>(std::max(pixel - 160, 0) * 255 / 95);
  return scan;
}

/// As copies of thick and thin strokes are: the thin ones are pale.
CImage thinned(CImage scan) {
  for (uint8_t& pixel : scan.data()) {
    const int depth = 240 - pixel;
    // The cube keeps dark pixels and fades pale ones: 40 has a depth of 200 and stays 40, while
    // 140 has a depth of 100 and becomes 240 - 25 = 215. It is meant for pixels from 28 up, since
    // a greater depth would give more than 240.
    pixel = static_cast<uint8_t>(240 - depth * depth * depth / 40000);
  }
  return scan;
}

TEST(ReadingImagesTest, LettersAreWholeInPoorScansToo) {
  constexpr int kLetters = 8 * 40;
  const CImage page = printed_page(40);
  const struct {
    const char* what;
    CImage scan;
  } cases[] = {
      {"faint", scanned(page, 1, 0.2)},
      {"soft", scanned(page, 2.6)},
      {"grainy", scanned(page, 1.2, 0.8, 30)},
      {"coarse and soft", scanned(printed_page(20), 0.9)},
      {"small and soft", scanned(printed_page(34), 2.6)},
      {"out of focus", scanned(printed_page(60), 4)},
      {"out of focus, with grain", scanned(printed_page(60), 4, 0.8, 5)},
      {"grown", grown(scanned(page, 1.5, 1))},
      {"thinned", thinned(scanned(page, 1.5))},
  };
  for (const auto& [what, scan] : cases) {
    const Soundness sound = soundness(images_for_reading(scan).ink);
    EXPECT_GT(sound.letters, kLetters * 3 / 4) << what;
    // The number of letters is not enough: grown strokes may join their neighbours, and thinned
    // ones may lose their pale parts.
    EXPECT_FALSE(sound.runs_together) << what;
    EXPECT_FALSE(sound.lacks_thin_strokes()) << what;
  }
}

TEST(ReadingImagesTest, FaintSmallPrintStaysBesideLarge) {
  const CImage large = printed_page(50), small = printed_page(28, 4);
  CImage page(large.x_size(), large.y_size() + small.y_size(), 1);
  page.CopyRect({0, 0}, large, {0, 0, large.x_size(), large.y_size()});
  // The small print lies below the large, so one page holds both sizes and both fade alike.
  page.CopyRect({0, large.y_size()}, small, {0, 0, small.x_size(), small.y_size()});
  const CImage ink = images_for_reading(scanned(page, 1, 0.1, 3.5)).ink;
  // The small print is cut out below by coordinates of the page, which fit only if the ink was not
  // scaled.
  ASSERT_EQ(ink.x_size(), page.x_size());
  const CImage read = GetImageArea(ink, tagRECT{0, large.y_size(), small.x_size(), page.y_size()});
  EXPECT_GT(soundness(read).letters, soundness(small).letters * 3 / 4);
}

TEST(ReadingImagesTest, NegativesBecomeBlackPrintButKeepTheirColours) {
  CImage ink = printed_page(40);
  ink.InvertRect();
  const CImage scan = to_grey(ink);
  const ReadingImages images = images_for_reading(scan);
  // The corner belongs to the margin, so 0 shows that the ink was turned round.
  EXPECT_EQ(images.ink.GetPixel(0, 0), 0u);
  // The grey image comes back as it was scanned, still light on dark.
  EXPECT_TRUE(std::ranges::equal(images.colour.data(), scan.data()));
  EXPECT_EQ(images_for_reading(ink).ink.GetPixel(0, 0), 0u);

  // A dark picture beside a little print is no negative.
  CImage picture = printed_page(40);
  // All from row 200 down is black. If that made the page a negative, the white corner would
  // become ink.
  picture.SetRect(tagRECT{0, 200, picture.x_size(), picture.y_size()});
  EXPECT_EQ(images_for_reading(picture).ink.GetPixel(0, 0), 0u);
}

/// Print of one light on paper of another one, with specks as large as the grain of card.
CImage on_rough_paper(const CImage& print, int ink, int paper) {
  // Strong grain on an empty page, blurred so that single pixels run into wider spots.
  const CImage specks = Gauss(scanned(CImage(print.x_size(), print.y_size(), 1), 0, 0, 60), 9, 1.5);
  CImage scan = to_grey(print);
  for (std::size_t i = 0; i < scan.data().size(); ++i) {
    // The distance of a speck from 235 counts three times: one of 240 lightens paper of 210 to
    // 225. Clamping keeps the darkest and lightest within a byte.
    const int light = (scan.data()[i] == 0 ? ink : paper) + 3 * (specks.data()[i] - 235);
    scan.data()[i] = static_cast<uint8_t>(std::clamp(light, 0, 255));
  }
  return scan;
}

TEST(ReadingImagesTest, OnlyScansWithColoursKeepThem) {
  CImage scan = to_colour(printed_page(24));
  EXPECT_EQ(images_for_reading(scan).colour.bits_per_pixel(), 8);
  // One differing byte at the end of the last row is enough to keep 24 bits, so the search for
  // colours has to go that far.
  scan.row(scan.y_size() - 1)[scan.bytes_per_line() - 1] = 200;
  EXPECT_EQ(images_for_reading(scan).colour.bits_per_pixel(), 24);
}

TEST(ReadingImagesTest, GrainOfDarkPaperIsNoLightPrint) {
  const CImage page = printed_page(50);
  // Print darker and print lighter than the paper of 125 must both end as ink.
  for (const int light : {20, 240}) {
    const CImage ink = images_for_reading(on_rough_paper(page, light, 125)).ink;
    // The bytes of both images are joined one by one below, which needs equal sizes.
    ASSERT_EQ(ink.data().size(), page.data().size()) << light;
    CImage found = page;
    // Leaves only the ink that lies on print. If the page were turned the wrong way, its letters
    // would be paper and the count would fall.
    std::ranges::transform(page.data(), ink.data(), found.data().begin(), std::bit_and());
    EXPECT_GT(count_ink(found), count_ink(page) * 3 / 4) << light;
  }
}

TEST(ReadingImagesTest, SpecksOfRoughPaperAreNoPrint) {
  constexpr int kLetters = 8 * 40;
  const CImage scan = on_rough_paper(printed_page(50), 20, 210);
  const Soundness sound = soundness(images_for_reading(scan).ink);
  EXPECT_GT(sound.letters, kLetters * 3 / 4);
  EXPECT_GT(sound.rating, kLetters / 2);
}

TEST(ReadingImagesTest, FineScansShrinkUntilTheirGrainIsGone) {
  constexpr int kLetters = 8 * 40, kSpeck = 2;
  CImage scan = scanned(printed_page(90), 1);
  std::mt19937 random(1);
  for (int i = 0; i < 20 * kLetters; ++i) {
    // Staying kSpeck short of the right and lower ends keeps each speck inside the image.
    const int x = static_cast<int>(random() % (scan.x_size() - kSpeck));
    const int y = static_cast<int>(random() % (scan.y_size() - kSpeck));
    for (int row = y; row < y + kSpeck; ++row) std::fill_n(scan.row(row) + x, kSpeck, uint8_t{130});
  }
  const CImage ink = images_for_reading(scan).ink;
  EXPECT_LT(ink.x_size(), 3 * scan.x_size() / 4);
  // 6400 specks were strewn, but fewer than 640 parts may be left, the letters included.
  EXPECT_LT(find_ink_parts(ink).size(), 2 * kLetters);
}

TEST(ReadingImagesTest, ImagesOfStrangeSizesKeepThem) {
  // Images this narrow, empty or of one pixel hold zeros alone and have no letters to measure, so
  // nothing may scale them.
  for (const I2COORD size : {I2COORD(52, 20000), I2COORD(20000, 52), I2COORD(0, 0), I2COORD(1, 1)}) {
    const CImage ink = images_for_reading(CImage(size.x, size.y, 8)).ink;
    EXPECT_EQ(I2COORD(ink.x_size(), ink.y_size()), size);
  }
}

}  // namespace
}  // namespace tevk
