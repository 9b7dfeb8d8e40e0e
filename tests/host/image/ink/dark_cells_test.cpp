/*
 * Draws tables in one bit, darkens some cells, rubs letters out of them and checks what
 * turn_dark_cells() leaves. Dark cells of a table with light text become paper with black text and
 * keep their rules. Dark areas without a table or without text, and the sides of thick frames,
 * must stay. The coordinates checked follow the grid, whose rules are 3 pixels thick and begin at
 * 100, 160 and so on downwards.
 */
#include "host/image/ink/dark_cells.h"

#include <gtest/gtest.h>

#include <algorithm>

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
  // Clears the bits of the letters, byte by byte, which needs two images of the same size and
  // depth. On white cells it changes nothing.
  for (std::size_t i = 0; i < ink.data().size(); ++i) ink.data()[i] &= ~text.data()[i];
}

TEST(DarkCellsTest, BecomeLightAndKeepTheirSides) {
  CImage ink = grid(kHead);
  write_light_names(ink);
  turn_dark_cells(ink);
  EXPECT_EQ(ink.GetPixel(600, 130), 0u) << "the ground";
  EXPECT_EQ(ink.GetPixel(122, 130), 1u) << "the first stroke of a letter";
  EXPECT_EQ(ink.GetPixel(600, 101), 1u) << "the upper side";
  // The head ends at 160, so this is the rule of the grid below it.
  EXPECT_EQ(ink.GetPixel(600, 161), 1u) << "the lower side";
}

TEST(DarkCellsTest, RulesGoOnBetweenThem) {
  CImage ink = grid(kNames);
  write_light_names(ink);
  turn_dark_cells(ink);
  // These rules cross the dark column in the same ink as its ground, so they can be told only from
  // where they go on in the next columns.
  for (const int y : {161, 221, 281}) EXPECT_EQ(ink.GetPixel(280, y), 1u) << y;
  EXPECT_EQ(ink.GetPixel(280, 250), 0u);
}

TEST(DarkCellsTest, OtherDarkAreasStay) {
  CImage box(800, 500, 1, 200, 200);
  box.SetRect(kHead);
  write_light_names(box);
  CImage without_text = grid(kHead);
  // The first has light text but no rules around it, the second has rules but no text.
  for (CImage* ink : {&box, &without_text}) {
    turn_dark_cells(*ink);
    EXPECT_EQ(ink->GetPixel(600, 130), 1u);
  }
}

TEST(DarkCellsTest, MayReachToTheLastCoordinate) {
  CImage ink(kMaxImageSide, 400, 1, 200, 200);
  // The right side is the largest coordinate that an image allows, with no cell or rule beyond it.
  ink.SetRect(tagRECT{0, 100, kMaxImageSide, 160});
  write_light_names(ink);
  turn_dark_cells(ink);
  EXPECT_EQ(ink.GetPixel(kMaxImageSide - 1, 130), 1u) << "no rule can go on beside them";
}

/// Paper between its upper side and the ruling passes for letters.
TEST(DarkCellsTest, ThickFramesOnSquaredPaperStay) {
  CImage ink(800, 900, 1, 300, 300);
  for (int x = 25; x < 800; x += 75) ink.SetRect(tagRECT{x, 0, x + 3, 900});
  for (int y = 128; y < 900; y += 75) ink.SetRect(tagRECT{0, y, 800, y + 3});
  const tagRECT frame{100, 104, 710, 714};
  // This side ends at 114 and the next rule begins at 128. The 14 rows of paper between them are
  // cut by an upright rule every 75 pixels, into pieces about as small as letters.
  ink.SetRect(tagRECT{frame.left, frame.top, frame.right, frame.top + 10});
  ink.SetRect(tagRECT{frame.left, frame.bottom - 10, frame.right, frame.bottom});
  ink.SetRect(tagRECT{frame.left, frame.top, frame.left + 10, frame.bottom});
  ink.SetRect(tagRECT{frame.right - 10, frame.top, frame.right, frame.bottom});
  const CImage before = ink;
  turn_dark_cells(ink);
  EXPECT_TRUE(std::ranges::equal(ink.data(), before.data()));
}

}  // namespace
}  // namespace tevk
