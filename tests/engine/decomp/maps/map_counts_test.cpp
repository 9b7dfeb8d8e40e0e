/*
 * Checks the measures taken from a cell map or a label image: the classes of cells around a box,
 * whether a box is a line at the map's border, the labels under an outline, and the main direction
 * of text in a polygon. Nothing is painted; each test sets up a map and compares what the
 * functions return.
 */
#include "engine/decomp/maps/map_counts.h"

#include <gtest/gtest.h>

#include "host/image/image.h"
#include "tests/engine/decomp/maps/map_picture.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

void expect_counts(const FrameCells& cells, int text, int nontext, int doubtful) {
  EXPECT_EQ(cells.text, text);
  EXPECT_EQ(cells.nontext, nontext);
  EXPECT_EQ(cells.doubtful, doubtful);
}

TEST(MapCountsTest, FrameCountsWhatSurroundsABox) {
  PictureMap map({"tttttt", "tdpsdt", "tdTTdt", "tttttt"}, {80, 80});
  const I2BOX inner = {96, 96, 110, 102};  // four cells
  expect_counts(count_frame_cells(map.maps(), {88, 88, 120, 104}, inner), 0, 2, 4);
  // A frame larger than the map is cut to it. Leaving out the inner box takes away just the two T
  // cells, 16 against 18 in the next line.
  expect_counts(count_frame_cells(map.maps(), {0, 0, 500, 500}, inner), 16, 2, 4);
  expect_counts(count_frame_cells(map.maps(), {0, 0, 500, 500}), 18, 2, 4);
  expect_counts(count_frame_cells(map.maps(), inner, inner), 0, 0, 0);
  expect_counts(count_frame_cells(map.maps(), {500, 0, 600, 100}), 0, 0, 0);
}

TEST(MapCountsTest, BorderLinesAreLongAndLieAtASideOfTheMap) {
  PictureMap map(Picture(60, std::string(60, '.')), {100, 100});  // up to 580
  // 300 pixels are long enough and 100 aren't. An upright line must be near the left or right
  // side: the one at x = 300 starts close to the top and still fails. A height of zero is allowed.
  const std::pair<I2BOX, bool> cases[] = {
      {{200, 105, 500, 115}, true},  {{200, 105, 300, 115}, false}, {{200, 560, 500, 570}, true},
      {{200, 300, 500, 310}, false}, {{110, 200, 115, 500}, true},  {{565, 200, 566, 500}, true},
      {{300, 110, 305, 500}, false}, {{200, 105, 500, 105}, true},
  };
  for (const auto& [box, expected] : cases) {
    EXPECT_EQ(is_border_line_box(box, map.maps()), expected) << box.left << ' ' << box.top;
  }
}

TEST(MapCountsTest, LabelsUnderAnOutlineTellHowTextLikeItIs) {
  CImage labels(20, 20, 8);
  for (int y = 0; y < 20; ++y) {
    for (int x = 0; x < 20; ++x) labels.row(y)[x] = x < 2 ? 0 : x < 10 ? 3 : 4;
  }
  const PIXELS hints(&labels);
  // Labels are 8 pixels wide, so x below 16 has label 0, up to 79 label 3, and from 80 label 4.
  // This outline lies on 0 and 3, the next on 4 alone.
  EXPECT_EQ(outline_map_score(*make_rectangle({8, 8, 20, 20}), hints, 8), 0.5);
  EXPECT_EQ(outline_map_score(*make_rectangle({82, 8, 90, 20}), hints, 8), 2);
  // Reaches past the labels, which end at 160, without losing any score for the part outside.
  EXPECT_EQ(outline_map_score(*make_rectangle({150, 150, 170, 170}), hints, 8), 2);
  EXPECT_EQ(outline_map_score(*make_rectangle({170, 8, 190, 20}), hints, 8), 0) << "beside the labels";
  // The outline of a large one: two sides on text, two across the three kinds.
  EXPECT_NEAR(outline_map_score(*make_rectangle({0, 0, 160, 100}), hints, 8), 1.1, 0.1);
}

TEST(MapCountsTest, TextRunsAsMostOfItsCells) {
  PictureMap map({"vvuu", "vvu.", "...."});
  const RegionMaps maps = map.maps();
  // Covers four v cells and two u cells. One column further to the right it's two against three.
  EXPECT_TRUE(runs_vertically(TestPolygon{{0, 0}, {0, 16}, {23, 16}, {23, 0}}, maps.classes));
  EXPECT_FALSE(runs_vertically(TestPolygon{{8, 0}, {8, 16}, {31, 16}, {31, 0}}, maps.classes));
}

}  // namespace
}  // namespace tevk
