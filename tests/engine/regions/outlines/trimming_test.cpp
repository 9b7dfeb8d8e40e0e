/*
 * Runs the whole stage that trims regions and gives them polygons, and checks some steps on their
 * own: retyping frames, telling text from blots, and cutting lines at boxes or into bands. The
 * stage tests build a page, call trim_and_polygonize_regions once and read outlines, types and
 * lists, because texts and graphics shape each other there. draw_letters gives letters strokes
 * where a test depends on their looking like text.
 */
#include <gtest/gtest.h>

#include "engine/blocking/letter_share.h"
#include "engine/blocking/region_lines.h"
#include "engine/regions/graphics/boxed_regions.h"
#include "engine/regions/graphics/text_tests.h"
#include "engine/regions/outlines/line_cutting.h"
#include "engine/regions/outlines/region_boxes.h"
#include "engine/regions/polygon_stage.h"
#include "engine/regions/splits/region_row_bands.h"
#include "tests/engine/model/outlines/polygons.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

std::vector<I2BOX> line_boxes(const POLY_REGN& region) {
  std::vector<I2BOX> boxes;
  for (const TEXT_LINE* line : region.text_lines) boxes.push_back(line->box);
  return boxes;
}

/// A column that leaves room on the right of its first lines.
POLY_REGN& add_stepped_column(TextPage& text) {
  std::vector<I2BOX> lines;
  for (int i = 0; i < 10; ++i) lines.push_back({200, 200 + i * kPitch, i < 4 ? 595 : 995, 230 + i * kPitch});
  return text.add_text(lines);
}

TEST(TrimmingTest, ColumnsLeaveRoomForWhatStandsBesideTheirLines) {
  // The step lies at 359, a pixel above the fifth line's top at 360; the bottom at 591 is a pixel
  // below the last line.
  const std::vector<I2COORD> stepped = {{199, 199}, {199, 591}, {996, 591}, {996, 359}, {596, 359}, {596, 199}};
  {
    TextPage text;
    const POLY_REGN& column = add_stepped_column(text);
    const POLY_REGN& quotation = text.add_text({{700, 200, 1295, 230}, {700, 240, 1295, 270}});
    trim_and_polygonize_regions(text.page);
    EXPECT_EQ(corners_of(column), stepped);
    EXPECT_EQ(quotation.as_rectangle(), I2BOX(699, 199, 1296, 271));
  }
  {
    TextPage text;
    const POLY_REGN& column = add_stepped_column(text);
    POLY_REGN& picture = text.add_other(PICTURE_REGN, {700, 150, 1500, 340});
    add_outline(picture, {1100, 340, 1500, 900});
    // The picture's box covers the ends of the long lines, x 700 to 995, but its outline doesn't:
    // the upper part ends at 340 and the lower starts at x 1100. The column stays whole just
    // because the outline counts.
    picture.set_box({700, 150, 1500, 900});
    trim_and_polygonize_regions(text.page);
    EXPECT_EQ(corners_of(column), stepped);
    EXPECT_EQ(text.line_counts(), std::vector<int>{10});
  }
}

/// Gives each letter thin strokes, of one size.
void draw_letters(const POLY_REGN& region) {
  for (const TEXT_LINE* line : region.text_lines) {
    for (const CHAR_GROUP* letter : bk_line_of(*line)->members) {
      // The chain runs round an L with strokes 5 wide and must close: 30 down, 20 right, 5 up, 15
      // left, 25 up, 5 left. That fills a letter box 20 wide and 30 high.
      const std::string shape = std::string(30, 'S') + std::string(20, 'E') + "NNNNN" + std::string(15, 'W');
      letter->outlines.front()->set_chain(letter->box.top_left(), codes_from(shape + std::string(25, 'N') + "WWWWW"));
    }
  }
}

TEST(TrimmingTest, GraphicsTakeBlotsBesideTheirLinesAndNoText) {
  for (const bool is_text : {false, true}) {
    TextPage text;
    POLY_REGN& drawing = text.add_other(GRAPHIC_REGN, {200, 200, 1200, 220});
    // With the bar above, these frame an empty space, so the label lies inside the drawing without
    // touching its strokes.
    for (const I2BOX& side : {I2BOX(200, 220, 220, 1200), I2BOX(1180, 220, 1200, 1200), I2BOX(200, 1200, 1200, 1220)}) {
      add_outline(drawing, side);
    }
    drawing.set_box({200, 200, 1200, 1220});
    const POLY_REGN& label = text.add_paragraph({300, 400}, 95, 1);
    if (is_text) draw_letters(label);
    text.add_paragraph({300, 1400}, 895, 6);
    trim_and_polygonize_regions(text.page);
    EXPECT_EQ(label.region_type, is_text ? TEXT_REGN : CONT_GR_REGN);
    // A blot becomes a child of the drawing and leaves the list of texts.
    EXPECT_EQ(label.parent == &drawing, !is_text);
    EXPECT_EQ(text.line_counts(), is_text ? std::vector({1, 6}) : std::vector({6}));
  }
}

TEST(TrimmingTest, NearGraphicsBecomeOne) {
  TextPage text;
  POLY_REGN& large = text.add_other(PICTURE_REGN, {200, 200, 1000, 1000});
  // Overlaps the large one by 20 and is joined to it. The next starts 300 beyond their common
  // right edge at 1300 and stays alone.
  text.add_other(GRAPHIC_REGN, {980, 400, 1300, 800});
  text.add_other(GRAPHIC_REGN, {1600, 400, 2000, 800});
  trim_and_polygonize_regions(text.page);
  EXPECT_EQ(text.page.other_regions.size(), 2u);
  EXPECT_EQ(large.box, I2BOX(200, 200, 1300, 1000));
}

TEST(TrimmingTest, AGraphicThatTextPartsIsNotCutUpAgainAndAgain) {
  TextPage text;
  POLY_REGN& parted = text.add_other(PICTURE_REGN, {200, 200, 1000, 400});
  add_outline(parted, {200, 900, 1000, 1200});
  parted.set_box({200, 200, 1000, 1200});
  // The text fills y 450 to 840, between the picture's parts, which end at 400 and start again at
  // 900. The small graphic must join the upper part alone: joined to the box of both parts, it
  // would bring the text back inside and call for another cut.
  text.add_paragraph({300, 450}, 595, 10).set_text_hint(Hint::yes);
  text.add_other(GRAPHIC_REGN, {980, 250, 1200, 380});
  trim_and_polygonize_regions(text.page);
  std::vector<I2BOX> parts;
  // A region that is no rectangle shows up as a default box and fails the comparison.
  for (const POLY_REGN* region : text.page.other_regions) parts.push_back(region->as_rectangle().value_or(I2BOX()));
  EXPECT_EQ(parts, (std::vector<I2BOX>{{200, 900, 1000, 1200}, {200, 200, 1200, 400}}));
  EXPECT_EQ(text.line_counts(), std::vector<int>{10});
}

TEST(TrimmingTest, FramesAreBoxesOfTextOrPictures) {
  TextPage text;
  // The return type is needed: without it the lambda would return by value, not the region in the
  // tree.
  const auto add_frame = [&text](const I2BOX& box) -> POLY_REGN& {
    POLY_REGN& frame = add_region(text.root, NONBOX_REGN, box);
    frame.set_flags(RegionFlag::boxed, true);
    return frame;
  };
  POLY_REGN& with_text = add_frame({100, 100, 900, 500});
  text.add_text({{200, 200, 595, 230}}, &with_text);
  POLY_REGN& with_picture = add_frame({100, 600, 900, 1000});
  text.add_other(PICTURE_REGN, {200, 700, 800, 900}, &with_picture);
  EXPECT_TRUE(retype_boxed_regions(text.page));
  EXPECT_EQ(with_text.region_type, BOX_REGN);
  EXPECT_EQ(with_picture.region_type, PICTURE_REGN);
  EXPECT_EQ(text.page.other_regions.size(), 2u);
  EXPECT_FALSE(retype_boxed_regions(text.page));
}

TEST(TrimmingTest, ADarkBoxWhoseTextIsGoneIsAPicture) {
  for (const bool has_text : {false, true}) {
    TextPage text;
    POLY_REGN& box = add_region(text.root, BOX_REGN, {100, 100, 900, 700});
    text.page.other_regions.append_at_end(&box);
    box.set_flags(RegionFlag::inverse, true);
    // The text hangs under the root, so it counts as the box's text by its place, not as its
    // child.
    if (has_text) text.add_text({{200, 200, 600, 230}});
    EXPECT_EQ(retype_boxed_regions(text.page), !has_text);
    EXPECT_EQ(box.region_type, has_text ? BOX_REGN : PICTURE_REGN);
  }
}

TEST(TextTestsTest, ABentLineIsTextWhenItsLettersStandOnIt) {
  TextPage text;
  POLY_REGN& region = text.add_paragraph({200, 200}, 595, 1);
  region.text_score = 100;
  TEXT_LINE& line = *region.text_lines.front();
  draw_letters(region);
  std::vector<F4COORD> corners;
  for (const CHAR_GROUP* letter : bk_line_of(line)->members) {
    corners.push_back(I2COORD(letter->box.left, letter->box.bottom));
  }
  // The points are lower left corners of letters. Up to the last letter they are spaced about
  // evenly; with corners[20] the last stretch is 4 letters against 8 before, and the curve no
  // longer fits the line. The line must have more than 20 letters.
  const auto bend_to = [&](F4COORD end) {
    line.baseline.pieces[0] = {3, {corners.front(), corners[8], corners[16], end}};
  };
  bend_to(corners.back());
  EXPECT_FALSE(region_not_text_like(region));
  bend_to(corners[20]);
  EXPECT_TRUE(region_not_text_like(region));
}

TEST(TextTestsTest, OnlyLettersThatFitTheirLineCount) {
  TextPage text;
  const POLY_REGN& region = text.add_paragraph({200, 200}, 495, 1);
  TextPage::read_as(region, std::u16string(20, u'H'));
  const auto set_base = [&region](int base) {
    for (CHAR_GROUP* letter : bk_line_of(*region.text_lines.front())->members) {
      // Rows are measured down the page, so mean and top are smaller than the base. At 230 the
      // base meets the letters' lower edge; at 245 the letters end 15 above it and don't count.
      letter->rows = {.base = clamp_coordinate(base),
                      .second = clamp_coordinate(base + 8),
                      .mean = clamp_coordinate(base - 20),
                      .top = clamp_coordinate(base - 30)};
    }
  };
  set_base(230);
  EXPECT_TRUE(region_mostly_alnum(region, 20, false));
  EXPECT_FALSE(region_mostly_alnum(region, 21, false));
  set_base(245);
  EXPECT_FALSE(region_mostly_alnum(region, 20, false));
}

TEST(LineCuttingTest, PartsFollowTheContentOfTheirRows) {
  TextPage text;
  POLY_REGN& region = text.add_other(GRAPHIC_REGN, {100, 10, 300, 20});
  add_outline(region, {150, 20, 200, 30});
  region.set_box({100, 10, 300, 40});
  region_single_line(region);
  region.text_lines.front()->box.bottom = 40;
  // The box lies wholly left of the content, yet its rows cut the line at y 20 and 30. Each part
  // shrinks to the content in its rows, and the part from 30 to 40, which has none, goes.
  cut_lines_at_box(region, {0, 20, 50, 30});
  EXPECT_EQ(line_boxes(region), (std::vector<I2BOX>{{100, 10, 300, 20}, {150, 20, 200, 30}}));
}

TEST(LineCuttingTest, OverlappingLinesBecomeBands) {
  TextPage text;
  POLY_REGN& region = text.add_other(GRAPHIC_REGN, {0, 0, 100, 30});
  add_plain_line(region, {0, 0, 50, 20});
  add_plain_line(region, {20, 10, 100, 30});
  // The lines' edges at y 0, 10, 20 and 30 bound the bands. Both lines cover the middle one, so it
  // spans x 0 to 100.
  lines_to_row_bands(region);
  EXPECT_EQ(line_boxes(region), (std::vector<I2BOX>{{0, 0, 50, 10}, {0, 10, 100, 20}, {20, 20, 100, 30}}));
}

}  // namespace
}  // namespace tevk
