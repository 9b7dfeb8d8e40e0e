/*
 * Sets print with a real font, turns or tilts the page by a known amount and checks that
 * print_direction answers with the turn that undoes it. Quarter turns are put to it as they are,
 * while finer angles go through tilt_against, which brings the tilted page back to two levels. The
 * remaining tests hold the answer down where the page gives too little evidence: capitals,
 * figures, a halftone pattern, a few words and a blank page.
 */
#include "host/image/shapes/print_direction.h"

#include <gtest/gtest.h>

#include <numbers>

#include "host/image/depth.h"
#include "host/image/rotate.h"
#include "tools/typeset/face.h"

namespace tevk {
namespace {

CImage printed_page(std::u32string_view line, int lines) {
  const Face face(kFontFolder + "liberation/LiberationSerif-Regular.ttf", 40);
  CImage page(1200, 1000, 1);
  for (int i = 0; i < lines; ++i) face.draw(page, 60, 80 + 60 * i, line);
  return page;
}

TEST(PrintDirectionTest, TheShapeOfSmallLettersTellsWhichWayUpTheyStand) {
  const CImage page = printed_page(U"The small letters of a page have more above them than below.", 20);
  for (int turns = 0; turns < 4; ++turns) {
    const PrintDirection direction = print_direction(rotated(page, turns));
    // Turn and answer must add up to a full circle: a page turned by 3 needs 1 more, an upright
    // one 0.
    EXPECT_EQ((turns + direction.quarter_turns) % 4, 0) << turns;
  }
  EXPECT_EQ(print_direction(page).doubt, PrintDoubt::none);
}

TEST(PrintDirectionTest, CapitalsAndFiguresTellOnlyHowTheirLinesLie) {
  for (const std::u32string_view line : {U"ALL THESE LETTERS HAVE ONE HEIGHT", U"1482 3740 9156 2047 7731 4968"}) {
    const CImage page = printed_page(line, 8);
    for (int turns = 0; turns < 4; ++turns) {
      const PrintDirection direction = print_direction(rotated(page, turns));
      // Modulo 2 accepts an answer that leaves the page on its head, and the doubt has to say so.
      EXPECT_EQ((turns + direction.quarter_turns) % 2, 0) << turns;
      EXPECT_EQ(direction.doubt, PrintDoubt::upside_down) << turns;
    }
  }
}

/// How far, in degrees, print is to be turned that was turned by an angle.
double tilt_against(const CImage& page, double degrees) {
  // Tilting is done in grey; the cut at 128 makes the image bilevel again before it is measured.
  constexpr double kDegree = std::numbers::pi / 180;
  return print_direction(ImageCutThreshold(tilted(to_grey(page), degrees * kDegree), 128)).tilt / kDegree;
}

TEST(PrintDirectionTest, LinesThatLieAskewTellByHowMuch) {
  const struct {
    CImage page;
    // A single line gives less to measure than fifteen, so it is allowed twice the error.
    double precision;  // degrees
  } cases[] = {{printed_page(U"A longer line of small letters that fills the page", 15), 0.5},
               {printed_page(U"PLEASE CLOSE THE DOOR", 1), 1}};
  for (const auto& [page, precision] : cases) {
    for (const double degrees : {-42.0, -30.5, -14.0, -4.0, -1.5, 1.0, 2.5, 6.0, 15.0, 38.5}) {
      EXPECT_NEAR(tilt_against(page, degrees), -degrees, precision) << degrees;
    }
    EXPECT_NEAR(tilt_against(page, 70), 20, precision) << "from columns to rows is a quarter more";
    // Slopes as small as 0.3 degrees must be reported as exactly 0, from rows and from columns
    // alike.
    for (const double degrees : {0.0, 0.3, 90.0, 89.7}) EXPECT_EQ(tilt_against(page, degrees), 0) << degrees;
  }
}

TEST(PrintDirectionTest, DotsOfAScreenAreNoLines) {
  CImage screen(600, 600, 1);
  for (int y = 0; y < 590; y += 10) {
    // Rows are staggered by 10 pixels, so the dots also line up along diagonals, which must not be
    // taken for tilted lines.
    for (int x = y % 20; x < 590; x += 20) screen.SetRect(tagRECT{x, y, x + 7, y + 7});
  }
  EXPECT_EQ(print_direction(screen).tilt, 0);
}

TEST(PrintDirectionTest, AFewWordsTellNothing) {
  for (const CImage& page : {CImage(1200, 1000, 1), rotated(printed_page(U"A short note", 1), 1)}) {
    EXPECT_EQ(print_direction(page).quarter_turns, 0);
    EXPECT_EQ(print_direction(page).doubt, PrintDoubt::any);
  }
}

}  // namespace
}  // namespace tevk
