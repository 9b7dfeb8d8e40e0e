/*
 * Checks how frames, graphics and pictures are merged, and what becomes of the text and fragments
 * near them. Each test places rectangles on a page, runs one step and looks at the survivor's
 * outline, the number of regions left or the parents. What survives matters as much as the count,
 * since text has to hang on a region that still exists.
 */
#include "engine/regions/graphics/graphic_merges.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/polygons.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(GraphicMergesTest, FramesThatPartlyOverlapBecomeOne) {
  TextPage text;
  text.add_other(BOX_REGN, {0, 0, 500, 500});
  // Lies wholly inside the first frame, so these two stay separate.
  text.add_other(BOX_REGN, {100, 100, 200, 200});
  POLY_REGN& small = text.add_other(BOX_REGN, {1000, 0, 1200, 200});
  // Belongs to the frame that is merged away, and must be handed to the survivor.
  POLY_REGN& paragraph = text.add_text({{1020, 20, 1180, 50}}, &small);
  POLY_REGN& large = text.add_other(BOX_REGN, {1100, 100, 1600, 600});
  merge_overlapping_boxes(text.page);
  EXPECT_EQ(text.page.other_regions.size(), 3u);
  EXPECT_EQ(paragraph.parent, &large);
}

TEST(GraphicMergesTest, OverlappingGraphicsBecomeOne) {
  TextPage text;
  POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {0, 0, 100, 100});
  text.add_other(GRAPHIC_REGN, {100, 0, 200, 40});  // touches
  text.add_other(PICTURE_REGN, {50, 50, 200, 300});
  text.add_other(BOX_REGN, {60, 60, 150, 150});
  merge_overlapping_graphics(text.page);
  // The outline is the true union with its steps, not the bounding box. The graphic that only
  // touches at x = 100 and the box are left alone, so four regions become three.
  EXPECT_EQ(corners_of(graphic),
            (std::vector<I2COORD>{{50, 300}, {200, 300}, {200, 50}, {100, 50}, {100, 0}, {0, 0}, {0, 100}, {50, 100}}));
  EXPECT_EQ(text.page.other_regions.size(), 3u);

  // A graphic that lies in another one and is ahead of it stays its part.
  TextPage nested;
  // Created without being listed, so that it can be appended after the inner graphic.
  POLY_REGN& outer = add_region(nested.root, GRAPHIC_REGN, {0, 0, 500, 500});
  nested.add_other(GRAPHIC_REGN, {100, 100, 200, 200}, &outer);
  nested.page.other_regions.append_at_end(&outer);
  merge_overlapping_graphics(nested.page);
  EXPECT_EQ(nested.page.other_regions.size(), 2u);
}

TEST(GraphicMergesTest, ThreeFragmentsAcrossItsEdgesArePartsOfAGraphic) {
  for (int count : {2, 3}) {
    TextPage text;
    POLY_REGN& graphic = text.add_other(GRAPHIC_REGN, {500, 500, 1000, 1000});
    // Each box runs from 900 to 1050 and so crosses the right edge at 1000. Three of them pull
    // that edge out to 1050 and become children; two change nothing.
    for (int i = 0; i < count; ++i) text.add_other(BOX_REGN, {900, 550 + 150 * i, 1050, 650 + 150 * i});
    group_graphic_fragments(text.page);
    const bool is_grouped = count == 3;
    EXPECT_EQ(graphic.box, I2BOX(500, 500, is_grouped ? 1050 : 1000, 1000));
    EXPECT_EQ(text.page.other_regions.back()->parent, is_grouped ? &graphic : &text.root);
  }
}

TEST(GraphicMergesTest, GraphicsCloseBelowEachOtherBecomeOne) {
  const struct {
    const char* what;
    I2BOX lower;
    bool has_text_between;
    std::size_t left;
  } cases[] = {
      {"within a fifth of an inch", {100, 559, 900, 800}, false, 1},
      {"further away", {100, 560, 900, 800}, false, 2},
      {"half as wide", {100, 510, 500, 800}, false, 2},
      {"text between them", {100, 559, 900, 800}, true, 2},
  };
  for (const auto& [what, lower, has_text_between, left] : cases) {
    TextPage text;
    const POLY_REGN& upper = text.add_other(PICTURE_REGN, {100, 100, 900, 500});
    text.add_other(PICTURE_REGN, lower);
    if (has_text_between) text.add_text({{200, 510, 700, 540}});
    join_stacked_graphics(text.page);
    EXPECT_EQ(text.page.other_regions.size(), left) << what;
    EXPECT_EQ(upper.as_rectangle(), I2BOX(100, 100, 900, left == 1 ? 800 : 500)) << what;
  }
}

TEST(GraphicMergesTest, TextLargelyOverAGraphicIsMarked) {
  constexpr int kLightOnDark = 257;
  TextPage text;
  text.add_other(PICTURE_REGN, {0, 0, 500, 500});
  // Covers 50 of its 500 pixels, exactly a tenth, which isn't enough. The next text starts one
  // pixel further left and is marked.
  const POLY_REGN& beside = text.add_text({{450, 100, 950, 130}});
  const POLY_REGN& over = text.add_text({{449, 200, 949, 230}});
  mark_text_over_graphics(text.page);
  EXPECT_NE(beside.get_color(), kLightOnDark);
  EXPECT_EQ(over.get_color(), kLightOnDark);
}

}  // namespace
}  // namespace tevk
