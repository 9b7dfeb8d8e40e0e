/*
 * Checks three ways of clearing a page: lines of text that are too low, regions that reach beyond
 * the scanned area, and small pieces along the sides of a box. Low lines are judged by the rows of
 * their letters, which the helpers here fill in, since lines without rows are left alone. A region
 * that loses all its lines leaves the text, and what then becomes of it depends on where it lies.
 */
#include <gtest/gtest.h>

#include <array>

#include "engine/blocking/noise/edge_noise.h"
#include "engine/blocking/noise/noise_lines.h"
#include "host/page/page.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

/// Gives letters the rows of their line, with lower-case letters of the height.
void set_x_height(const TEXT_LINE& line, int x_height) {
  // Rows count downwards, so the top of the lower-case letters is the base less the height. The
  // boxes stay as they are, which lets a test give tall letters a low x-height.
  for (CHAR_GROUP* letter : bk_line_of(line)->members) {
    letter->rows.base = letter->box.bottom;
    letter->rows.mean = static_cast<int16_t>(letter->box.bottom - x_height);
  }
}
void set_x_height(const POLY_REGN& region, int x_height) {
  for (const TEXT_LINE* line : region.text_lines) set_x_height(*line, x_height);
}

TEST(NoiseLinesTest, LinesOfSpecksGo) {
  TextPage text;
  const POLY_REGN& paragraph = text.add_text({{100, 100, 900, 130}, {100, 140, 900, 143}, {100, 180, 900, 210}});
  int line = 0;
  // The heights are handed out in the order of the lines. Of the two low ones, 5 and 4, just one
  // line goes.
  for (const TEXT_LINE* text_line : paragraph.text_lines) set_x_height(*text_line, std::array{5, 4, 20}[line++]);

  remove_noise(text.page);
  ASSERT_EQ(text.line_counts(), std::vector{2});
  EXPECT_EQ(paragraph.text_lines.back()->box.top, 180);
  // The region keeps count of the members it has lost, in total and by area; here all 32 fall
  // under the same area.
  EXPECT_EQ(paragraph.removed_from_lines.total, 32);
  EXPECT_EQ(paragraph.removed_from_lines.by_area[4], 32);
}

TEST(NoiseLinesTest, DashesStayHoweverLowTheyAre) {
  struct {
    const char* name;
    int width;
    bool stays;
  } cases[] = {{"dot", 8, false}, {"dash", 20, true}, {"rule", 48, false}};
  // All three are 4 high, so the shape decides: 8 wide is twice the height and goes, 20 is five
  // times and stays, 48 is twelve times and goes again.
  for (const auto& test : cases) {
    TextPage text;
    POLY_REGN& region = add_region(text.root, TEXT_REGN, {100, 100, 100 + test.width, 104});
    // One member over the whole width.
    TEXT_LINE* line = new TEXT_LINE;
    auto bk_line = std::make_unique<BK_LINE>(line);
    bk_line->members.append_at_end(group_init_from_outline(&add_outline(region, region.box)));
    line->blocking_record = std::move(bk_line);
    region.text_lines.append_at_end(line);
    region.blocking_record = std::make_unique<BK_REGN>();
    // add_region only hangs the region into the tree; the noise removal finds it through this
    // list.
    text.page.text_regions.append_at_end(&region);
    set_x_height(region, 4);
    remove_noise(text.page);
    EXPECT_EQ(text.page.text_regions.size(), test.stays ? 1u : 0u) << test.name;
  }
}

TEST(NoiseLinesTest, RegionsWithoutLinesLeaveTheText) {
  TextPage text;
  POLY_REGN& picture = text.add_other(PICTURE_REGN, {1000, 1000, 2000, 2000});
  text.add_text({{100, 100, 900, 103}});
  POLY_REGN& sure = text.add_text({{100, 200, 900, 203}});
  // A hint of yes keeps this region, though its line is as low as the ones that go.
  sure.set_text_hint(Hint::yes);
  const POLY_REGN& in_picture = text.add_text({{1100, 1100, 1900, 1103}}, &picture);
  for (const POLY_REGN* region : text.page.text_regions) set_x_height(*region, 3);
  remove_noise(text.page);
  EXPECT_EQ(text.page.text_regions.size(), 1u);
  EXPECT_EQ(text.page.text_regions.front(), &sure);
  // Inside a picture the region isn't removed but becomes a graphic and stays below its parent.
  EXPECT_EQ(in_picture.region_type, GRAPHIC_REGN);
  // The picture and the sure text; the first region has left the tree as well as the list.
  EXPECT_EQ(text.root.children.size(), 2u);
}

TEST(NoiseLinesTest, AColumnOfSingleCharactersIsText) {
  TextPage text;
  text.add_text({{100, 100, 120, 130}, {100, 140, 120, 170}, {100, 180, 120, 210}, {100, 220, 120, 250}});
  remove_noise(text.page);  // the letters have no rows yet
  EXPECT_EQ(text.line_counts(), std::vector{4});
}

/// A page that was moved on its images: the scan begins 200 pixels from the left.
class EdgeNoiseTest : public testing::Test {
 protected:
  EdgeNoiseTest() {
    // Shifts the scan by 200, so that pixels with x below 200 have no scanned page behind them.
    host_page.SetTransformMatrix({.dx = 200}, {2000, 3300});
    text.page.image.get_cimage()->SetParentPage(&host_page);
  }

  // Declared before the text, so that it is destroyed after the image that refers to it.
  CPage host_page;
  TextPage text;
};

TEST_F(EdgeNoiseTest, GraphicsBeyondTheScanAreNoise) {
  const POLY_REGN& edge = text.add_other(GRAPHIC_REGN, {150, 100, 300, 3000});
  // Begins exactly at the edge of the scan, which still counts as inside.
  const POLY_REGN& inside = text.add_other(GRAPHIC_REGN, {200, 100, 300, 3000});
  remove_edge_noise(text.page);
  EXPECT_EQ(edge.region_type, NOISE_REGN);
  EXPECT_EQ(inside.region_type, GRAPHIC_REGN);
}

TEST_F(EdgeNoiseTest, TextLosesTheLinesBeyondTheScan) {
  struct {
    const char* name;
    int outside;
    std::size_t lines_left;
  } cases[] = {{"few lines", 1, 9}, {"a fifth of them", 2, 0}};
  for (const auto& test : cases) {
    TextPage other;
    // Each case has a page of its own, which must be tied to the shifted scan again, as the
    // fixture does this just for its own text.
    other.page.image.get_cimage()->SetParentPage(&host_page);
    std::vector<I2BOX> lines;
    // Lines at 190 begin 10 pixels before the scan, the others 10 pixels inside.
    for (int i = 0; i < 10; ++i) lines.push_back({i < test.outside ? 190 : 210, 100 + 40 * i, 900, 130 + 40 * i});
    other.add_text(lines);
    remove_edge_noise(other.page);
    // Null once the list is empty. With two of ten lines outside, the whole region leaves the text
    // and is found among the others instead.
    const POLY_REGN* region = other.page.text_regions.front();
    EXPECT_EQ(region ? region->text_lines.size() : 0, test.lines_left) << test.name;
    EXPECT_EQ(other.page.other_regions.size(), region ? 0u : 1u) << test.name;
  }
}

TEST(BoxNoiseTest, SpecksAlongTheSidesOfABoxGo) {
  TextPage text;
  POLY_REGN& box = text.add_other(BOX_REGN, {500, 500, 1500, 1500});
  box.set_flag(NodeFlag::framed, true);
  text.add_text({{505, 505, 530, 530}}, &box);
  const POLY_REGN& middle = text.add_text({{505, 900, 530, 930}}, &box);
  const POLY_REGN& speck = text.add_other(GRAPHIC_REGN, {1480, 1480, 1495, 1495}, &box);
  // Lies as near to the sides as the speck, 5 pixels, but measures 95 by 95 instead of 15 by 15
  // and so remains.
  const POLY_REGN& large = text.add_other(GRAPHIC_REGN, {505, 1400, 600, 1495}, &box);
  clean_box_table_regions(text.page);
  EXPECT_EQ(text.page.text_regions.front(), &middle);
  EXPECT_EQ(text.page.text_regions.size(), 1u);
  EXPECT_EQ(speck.region_type, NOISE_REGN);
  EXPECT_EQ(large.region_type, GRAPHIC_REGN);
}

}  // namespace
}  // namespace tevk
