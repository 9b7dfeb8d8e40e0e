/*
 * Draws outlines and polygons into small cell maps and compares the whole map with a picture
 * afterwards. Boxes are in page pixels, eight to a cell, counted from the map's origin. Each
 * change adds or clears cell codes on top of what earlier calls in the same test have left.
 */
#include "engine/decomp/maps/map_drawing.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/maps/map_picture.h"
#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

TEST(MapDrawingTest, OutlinesMarkTheCellsTheyPass) {
  PictureMap map(Picture(5, "......"), {100, 200});
  const auto frame = make_rectangle({100, 200, 135, 235});
  frame->add_child(make_rectangle({112, 212, 115, 215}).release());
  // Counted from the origin, the far sides at 135 and 235 are 35 pixels away and fall into cell 4,
  // so column 5 stays empty.
  draw_outline_cells(*frame, map.maps(), cell::picture, OutlineDepth::alone);
  EXPECT_EQ(map.picture(), (Picture{"ppppp.", "p...p.", "p...p.", "p...p.", "ppppp."}));
  draw_outline_cells(*frame, map.maps(), cell::speck, OutlineDepth::with_children);
  // Clearing takes away only the picture code, so the speck marks remain, with the child's at cell
  // (1, 1).
  draw_outline_cells(*frame, map.maps(), cell::picture, OutlineDepth::alone, CellChange::clear);
  EXPECT_EQ(map.picture(), (Picture{"sssss.", "ss..s.", "s...s.", "s...s.", "sssss."}));
}

TEST(MapDrawingTest, WhatLeavesTheMapIsCutOff) {
  PictureMap map(Picture(3, "..."), {100, 100});
  // Sides beyond the map are dropped, not moved to its edge: the left side at 50 leaves no mark in
  // column 0 of the last row.
  draw_outline_cells(*make_rectangle({50, 110, 110, 300}), map.maps(), cell::picture, OutlineDepth::alone);
  EXPECT_EQ(map.picture(), (Picture{"...", "pp.", ".p."}));
  const TestPolygon polygon{{0, 0}, {0, 110}, {110, 110}, {110, 0}};
  draw_polygon_cells(polygon, map.maps(), cell::line);
  fill_polygon_cells(polygon, map.maps(), cell::line);
  // Cell (0, 0) comes from the fill alone. The middle row held picture cells and gained the line
  // code, a mixture without a letter, hence the question marks.
  EXPECT_EQ(map.picture(), (Picture{"||.", "??.", ".p."}));
}

TEST(MapDrawingTest, SlantedEdgesAreDrawnWithoutGaps) {
  PictureMap map(Picture(4, "........"));
  draw_polygon_cells(TestPolygon{{0, 0}, {60, 28}, {60, 0}}, map.maps(), cell::line);
  // Successive rows of the slanted edge share a column, 3 and then 6, so it never steps across a
  // mere corner.
  EXPECT_EQ(map.picture(), (Picture{"||||||||", ".|||...|", "...|||||", "......||"}));
}

TEST(MapDrawingTest, PolygonsCoverTheirInside) {
  const TestPolygon polygon{{8, 8}, {8, 32}, {40, 32}, {40, 8}};
  PictureMap filled(Picture(5, "pppppp"));
  fill_polygon_cells(polygon, filled.maps(), cell::picture, CellChange::clear);
  // The fill takes in column 5, where the right side at 40 begins, but not row 4, where the lower
  // side at 32 does. Marking a region below leaves out both.
  EXPECT_EQ(filled.picture(), (Picture{"pppppp", "p.....", "p.....", "p.....", "pppppp"}));

  PictureMap marked(Picture(5, "dddddd"));
  mark_region_cells(polygon, marked.maps(), cell::text_area);
  EXPECT_EQ(marked.picture(), (Picture{"dddddd", "daaaad", "daaaad", "daaaad", "dddddd"}));
}

}  // namespace
}  // namespace tevk
