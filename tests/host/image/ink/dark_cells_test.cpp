#include "host/image/ink/dark_cells.h"

#include <gtest/gtest.h>

#include "tools/typeset/face.h"

namespace tevk {
namespace {

constexpr tagRECT kHead{100, 100, 700, 160}, kNames{100, 100, 300, 340};

/// Three rows of 60 pixels below a head, in columns that end at 100, 300, 500 and 700.
CImage grid(const tagRECT& dark) {
  CImage ink(800, 500, 1, 200, 200);
  for (int y = 100; y <= 340; y += 60) ink.SetRect(tagRECT{100, y, 703, y + 3});
  for (int x = 100; x <= 700; x += 200) ink.SetRect(tagRECT{x, 100, x + 3, 343});
  ink.SetRect(dark);
  return ink;
}

void write_light_names(CImage& ink) {
  CImage text(ink.x_size(), ink.y_size(), 1);
  const Face face(kFontFolder + "liberation/LiberationSans-Bold.ttf", 28);
  for (int y = 140; y < 340; y += 60) face.draw(text, 120, y, U"Harbour");
  for (std::size_t i = 0; i < ink.data().size(); ++i) ink.data()[i] &= ~text.data()[i];
}

TEST(DarkCellsTest, BecomeLightAndKeepTheirSides) {
  CImage ink = grid(kHead);
  write_light_names(ink);
  turn_dark_cells(ink);
  EXPECT_EQ(ink.GetPixel(600, 130), 0u) << "the ground";
  EXPECT_EQ(ink.GetPixel(122, 130), 1u) << "the first stroke of a letter";
  EXPECT_EQ(ink.GetPixel(600, 101), 1u) << "the upper side";
  EXPECT_EQ(ink.GetPixel(600, 161), 1u) << "the lower side";
}

TEST(DarkCellsTest, RulesGoOnBetweenThem) {
  CImage ink = grid(kNames);
  write_light_names(ink);
  turn_dark_cells(ink);
  for (const int y : {161, 221, 281}) EXPECT_EQ(ink.GetPixel(280, y), 1u) << y;
  EXPECT_EQ(ink.GetPixel(280, 250), 0u);
}

TEST(DarkCellsTest, OtherDarkAreasStay) {
  CImage box(800, 500, 1, 200, 200);
  box.SetRect(kHead);
  write_light_names(box);
  CImage without_text = grid(kHead);
  for (CImage* ink : {&box, &without_text}) {
    turn_dark_cells(*ink);
    EXPECT_EQ(ink->GetPixel(600, 130), 1u);
  }
}

}  // namespace
}  // namespace tevk
