#include "host/image/shapes/print_direction.h"

#include <gtest/gtest.h>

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
    EXPECT_EQ((turns + direction.quarter_turns) % 4, 0) << turns;
  }
  EXPECT_EQ(print_direction(page).doubt, PrintDoubt::none);
}

TEST(PrintDirectionTest, CapitalsAndFiguresTellOnlyHowTheirLinesLie) {
  for (const std::u32string_view line : {U"ALL THESE LETTERS HAVE ONE HEIGHT", U"1482 3740 9156 2047 7731 4968"}) {
    const CImage page = printed_page(line, 8);
    for (int turns = 0; turns < 4; ++turns) {
      const PrintDirection direction = print_direction(rotated(page, turns));
      EXPECT_EQ((turns + direction.quarter_turns) % 2, 0) << turns;
      EXPECT_EQ(direction.doubt, PrintDoubt::upside_down) << turns;
    }
  }
}

TEST(PrintDirectionTest, AFewWordsTellNothing) {
  for (const CImage& page : {CImage(1200, 1000, 1), rotated(printed_page(U"A short note", 1), 1)}) {
    EXPECT_EQ(print_direction(page).quarter_turns, 0);
    EXPECT_EQ(print_direction(page).doubt, PrintDoubt::any);
  }
}

}  // namespace
}  // namespace tevk
