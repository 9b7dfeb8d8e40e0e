
/*
 * Covers late steps on a page's regions: joining the parts of a row or a small box, mapping what
 * covers each cell, and dropping or splitting text. Each test builds its own page, runs one step
 * directly and reads the regions or line counts that are left. Most table cases sit just on either
 * side of a limit.
 */
#include <gtest/gtest.h>

#include "engine/blocking/region_lines.h"
#include "engine/regions/columns/region_map.h"
#include "engine/regions/joins/sibling_joins.h"
#include "engine/regions/splits/final_splits.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;

TEST(SiblingJoinTest, TheOnlyPartsOfARowAreJoined) {
  const struct {
    const char* what;
    std::vector<int> lefts;  // of regions 100 wide
    std::size_t regions;
  } cases[] = {{"three more beside it", {100, 250, 400, 550}, 1},
               {"too many", {100, 250, 400, 550, 700}, 5},
               {"a gap of more than two line heights", {100, 250, 411}, 3}};
  for (const auto& [what, lefts, regions] : cases) {
    TextPage text;
    for (int left : lefts) text.add_text({{left, 100, left + 100, 130}});
    EXPECT_EQ(join_single_line_regions(text.page), static_cast<int>(lefts.size() - regions)) << what;
    EXPECT_EQ(text.page.text_regions.size(), regions) << what;
  }
}

TEST(SiblingJoinTest, StackedTextInASmallBoxIsJoined) {
  for (const auto& [gap, counts] : {std::pair{40, Counts{2}}, {41, Counts{1, 1}}}) {
    TextPage text;
    POLY_REGN& box = text.add_other(BOX_REGN, {0, 0, 500, 500});
    // The lower text is added first, so the result can't rest on list order. With an x-height of
    // 20, a gap of 40 is exactly twice that height and still joins, while 41 doesn't.
    text.add_text({{100, 130 + gap, 300, 160 + gap}}, &box).x_height = 20;
    text.add_text({{100, 100, 300, 130}}, &box).x_height = 20;
    join_box_contents(text.page);
    EXPECT_EQ(text.line_counts(), counts) << gap;
  }
}

TEST(RegionMapTest, TellsWhatCoversEachCell) {
  TextPage text;
  text.add_text({{8, 8, 24, 16}});
  add_plain_line(text.add_other(GRAPHIC_REGN, {16, 8, 33, 16}), {16, 8, 33, 16});
  add_plain_line(text.add_other(CONT_REGN, {0, 0, 100, 100}), {0, 0, 100, 100});
  MapBuffer buffer = build_region_map(text.page);
  const CellMap map = buffer.map();
  EXPECT_EQ(map.width(), 319);
  EXPECT_EQ(map.height(), 413);
  const std::vector<uint8_t> row(map.row(1), map.row(1) + 6);
  // The text and graphic bits are combined where both cover cell 2, giving 0x09 from 0x01 and
  // 0x08.
  EXPECT_EQ(row, (std::vector<uint8_t>{0, 0x01, 0x09, 0x08, 0x08, 0}));
}

TEST(RegionMapTest, BlotsInAGraphicAreNoise) {
  TextPage text;
  const I2BOX picture{0, 0, 1000, 1000};
  add_plain_line(text.add_other(GRAPHIC_REGN, picture), picture);
  POLY_REGN& inside = text.add_text({{500, 500, 600, 530}});  // solid rectangles, which aren't like letters
  const POLY_REGN& outside = text.add_text({{1500, 500, 1600, 530}});
  // Demoted text leaves the text list but keeps its place under the root.
  demote_text_in_graphics(text.page, build_region_map(text.page).map());
  EXPECT_EQ(inside.region_type, NOISE_REGN);
  EXPECT_EQ(inside.parent, &text.root);
  EXPECT_EQ(text.page.text_regions.size(), 1u);
  EXPECT_EQ(text.page.text_regions.front(), &outside);
}

TEST(FinalSplitTest, TooLittleTextIsNoise) {
  TextPage text;
  text.add_text({{100, 100, 145, 130}});  // two letters
  text.add_text({{300, 100, 370, 130}});
  text.add_text({{500, 100, 545, 130}}).set_text_hint(Hint::yes);
  // A minimum of 0 drops nothing. With 3, the region of exactly three letters stays, and so does
  // the two-letter one that is hinted as text.
  drop_small_text_regions(text.page, 0);
  EXPECT_EQ(text.page.text_regions.size(), 3u);
  drop_small_text_regions(text.page, 3);
  EXPECT_EQ(text.page.text_regions.size(), 2u);
}

TEST(FinalSplitTest, TextObeysTheLargestNumberOfLines) {
  const struct {
    const char* what;
    int lines;
    int last_width;  // a letter takes 25 pixels
    Counts counts;
  } cases[] = {{"enough", 10, 600, {10}}, {"a short line more", 11, 350, {11}}, {"a long one more", 11, 375, {10, 1}}};
  for (const auto& [what, lines, last_width, counts] : cases) {
    TextPage text;
    std::vector<I2BOX> boxes;
    // Index 10 is the eleventh line, the first one over the limit. At 25 pixels a letter, 350
    // holds 14 letters and is tolerated, while 375 holds 15 and is split off.
    for (int i = 0; i < lines; ++i) boxes.push_back({0, i * kPitch, i == 10 ? last_width : 600, i * kPitch + 30});
    text.add_text(boxes);
    text.page.max_line_count = 10;
    split_regions_by_line_count(text.page);
    EXPECT_EQ(text.line_counts(), counts) << what;
  }
}

TEST(FinalSplitTest, LinesInsideAGraphicAreCutOff) {
  const struct {
    const char* what;
    I2BOX picture;
    Counts counts;
  } cases[] = {{"the last line", {0, 1115, 1000, 1900}, {3, 1}},
               {"the first two", {0, 0, 1000, 1075}, {2, 2}},
               {"too many", {0, 1035, 1000, 1900}, {4}},
               {"beside the picture", {150, 1115, 1000, 1900}, {4}}};
  for (const auto& [what, picture, counts] : cases) {
    TextPage text;
    text.add_paragraph({100, 1000}, 500, 4);
    text.add_other(PICTURE_REGN, picture);
    split_regions_at_graphic_edges(text.page);
    EXPECT_EQ(text.line_counts(), counts) << what;
  }
}

}  // namespace
}  // namespace tevk
