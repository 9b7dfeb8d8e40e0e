/*
 * Covers the last corrections to text regions: dropping those with too few letters, cutting those
 * with too many lines, and cutting off lines that lie inside a graphic. The results are read as
 * the number of lines in each region, in list order.
 */
#include "engine/regions/splits/final_splits.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;

TEST(FinalSplitTest, TooLittleTextIsNoise) {
  TextPage text;
  text.add_text({{100, 100, 145, 130}});  // two letters
  // Three letters, as one starts at 300, 325 and 350. That meets the limit of 3, while the two
  // letters above fall short of it and the last region is saved by its hint.
  text.add_text({{300, 100, 370, 130}});
  text.add_text({{500, 100, 545, 130}}).set_text_hint(Hint::yes);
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
  // An eleventh line of 350 pixels has 14 letters and is tolerated; at 375 it has 15 and is cut
  // off.
  for (const auto& [what, lines, last_width, counts] : cases) {
    TextPage text;
    std::vector<I2BOX> boxes;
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
    // Lines start at 1000, 1040, 1080 and 1120. A picture from 1035 down covers three of the four,
    // too many to cut off, and one that starts at 150 leaves the lines sticking out on the left.
    text.add_paragraph({100, 1000}, 500, 4);
    text.add_other(PICTURE_REGN, picture);
    split_regions_at_graphic_edges(text.page);
    EXPECT_EQ(text.line_counts(), counts) << what;
  }
}

}  // namespace
}  // namespace tevk
