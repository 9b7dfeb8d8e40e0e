/*
 * Runs clean_maps on small maps with a few groups and checks the class each group ends up with,
 * and in places the cells as well. The tests set up what surrounds a group, such as text,
 * pictures, specks or other groups, and keep the group itself plain. Several run the same scene
 * twice with one detail changed, so that the pair shows where the verdict turns.
 */
#include "engine/decomp/maps/clean_maps.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "host/image/image.h"
#include "tests/engine/decomp/maps/map_picture.h"

namespace tevk {
namespace {

class CleanMapsTest : public testing::Test {
 protected:
  CleanMapsTest() { run_.image = &pixels_; }

  void clean(PictureMap& map) { clean_maps(run_, groups_.list, map.maps()); }

  // The order matters: pixels_ is built from image_, and the constructor points run_ at pixels_.
  CImage image_{200, 120, 1};
  PIXELS pixels_{&image_};
  DecompositionRun run_;
  TestGroups groups_;
};

TEST_F(CleanMapsTest, DoubtfulGroupsFollowTheirSurroundings) {
  // Covers columns 10 and 11 and rows 5 and 6 of the map. The case of its own ink marks exactly
  // these four cells and leaves the group doubtful, so only cells around it count.
  constexpr I2BOX kGroup = {80, 40, 90, 50};
  struct Mark {
    I2BOX cells;
    uint8_t code;
  };
  struct Case {
    const char* what;
    std::vector<Mark> marks;
    int expected;
    // Zero means that sure text changes nothing and `expected` holds for both runs.
    int expected_if_sure = 0;
  };
  // Two words in the top row, at columns 5 and 16, on either side of the group. They turn the tie
  // of text and speck into a speck, but leave the group text when the speck is missing.
  const Mark far_text[] = {{{5, 0, 6, 1}, cell::text}, {{16, 0, 17, 1}, cell::text}};
  const Mark text_right = {{13, 5, 14, 6}, cell::text}, speck_left = {{8, 5, 9, 6}, cell::speck};
  const Case cases[] = {
      {"nothing", {}, cell::doubtful},
      {"its own ink", {{{10, 5, 12, 7}, cell::picture}}, cell::doubtful},
      {"text beside", {text_right}, cell::text},
      {"text above", {{{10, 0, 12, 2}, cell::text}}, cell::text},
      {"pictures on all sides", {{{6, 2, 15, 10}, cell::picture}}, cell::speck, cell::text},
      {"more pictures than text", {text_right, {{7, 5, 9, 6}, cell::picture}}, cell::speck, cell::speck},
      {"text and specks alike", {text_right, speck_left}, cell::doubtful},
      {"a gap between columns", {text_right, speck_left, far_text[0], far_text[1]}, cell::speck},
      {"words far and near", {text_right, far_text[0], far_text[1]}, cell::text},
  };
  for (const Case& c : cases) {
    for (bool sure_text : {false, true}) {
      // Groups and map are made anew for each run, since clean_maps changes the classes it is
      // given.
      TestGroups groups;
      CHAR_GROUP& group = groups.add(kGroup, cell::doubtful);
      group.outlines.front()->set_tag(kMixedEdges);
      PictureMap map(Picture(13, std::string(20, '.')));
      for (const Mark& mark : c.marks) {
        for (int row = mark.cells.top; row < mark.cells.bottom; ++row) {
          for (int column = mark.cells.left; column < mark.cells.right; ++column) {
            map.maps().classes.set(column, row, mark.code);
          }
        }
      }
      run_.sure_text = sure_text;
      clean_maps(run_, groups.list, map.maps());
      EXPECT_EQ(group.decomp_class, sure_text && c.expected_if_sure ? c.expected_if_sure : c.expected)
          << c.what << ", sure: " << sure_text;
    }
  }
}

TEST_F(CleanMapsTest, SettledGroupsSettleTheirNeighbours) {
  PictureMap map(Picture(3, ".............T.."));
  // The text is at x = 104, 24 pixels right of the last group, and the groups are also 24 apart.
  // The first one is 88 pixels from the text, with the other two in between.
  for (int left : {8, 40, 72}) groups_.add({left, 8, left + 8, 16}, cell::doubtful);
  clean(map);
  for (const CHAR_GROUP* group : groups_.list) EXPECT_EQ(group->decomp_class, cell::text) << group->box.left;
}

TEST_F(CleanMapsTest, ALetterOfAWidelySpacedHeadingStaysTextBesideAPicture) {
  for (const bool stands_in_row : {true, false}) {
    TestGroups groups;
    CHAR_GROUP& letter = groups.add({40, 40, 56, 60}, cell::doubtful);
    groups.add({90, 40, 106, 60}, cell::doubtful);
    // The third one continues the even step of 50 pixels. With only two in the row, the picture
    // cells 8 pixels to the left of the letter win.
    if (stands_in_row) groups.add({140, 40, 156, 60}, cell::doubtful);
    PictureMap map(Picture(13, std::string(20, '.')));
    for (int row = 4; row < 9; ++row) map.maps().classes.set(3, row, cell::picture);
    clean_maps(run_, groups.list, map.maps());
    EXPECT_EQ(letter.decomp_class, stands_in_row ? cell::text : cell::speck);
  }
}

TEST_F(CleanMapsTest, LinesAlongTheMapsSidesAreNoText) {
  PictureMap map(Picture(3, "TTTTTTTTTTTTTTTT"));
  // Two pixels high within the map's top row of cells. It becomes a speck although every cell of
  // the map is text.
  const CHAR_GROUP& line = groups_.add({8, 1, 120, 3}, cell::doubtful);
  clean(map);
  EXPECT_EQ(line.decomp_class, cell::speck);
}

TEST_F(CleanMapsTest, SmallSpecksAmongTextAreText) {
  const Picture text = {"TTTTTTTTTTTT", "TTTTTTTTTTTT", "TTTT.TTTTTTT", "TTTTTTTTTTTT", "TTTTTTTTTTTT"};
  // 32 pixels are exactly four cells and still small. One pixel more and both the group and its
  // cell stay specks.
  for (int width : {32, 33}) {
    TestGroups groups;
    const CHAR_GROUP& speck = groups.add({32, 16, 32 + width, 20}, cell::speck);
    PictureMap map(text);
    map.maps().classes.set(4, 2, cell::speck);
    clean_maps(run_, groups.list, map.maps());
    EXPECT_EQ(speck.decomp_class, width == 32 ? cell::text : cell::speck);
    EXPECT_EQ(map.maps().classes.at(4, 2), width == 32 ? cell::text | cell::upright : cell::speck);
  }
}

TEST_F(CleanMapsTest, TextAmongPicturesBecomesASpeckAndKeepsItsMark) {
  const Picture pictures(5, "pppppppppp");
  PictureMap map(pictures);
  map.maps().classes.row(2)[4] = cell::text | cell::upright;
  const CHAR_GROUP& text = groups_.add({32, 16, 38, 22}, cell::text);
  clean(map);
  EXPECT_EQ(text.decomp_class, cell::speck);
  // The speck bit is added to the cell and the text bits stay, whereas the group's class is
  // replaced.
  EXPECT_EQ(map.maps().classes.at(4, 2), cell::text | cell::upright | cell::speck);
}

}  // namespace
}  // namespace tevk
