/*
 * Checks the cut between lines of different sizes, and the choice of the line that a small group
 * belongs to. Line heights in the cases become the x-heights and size records that the page
 * builder stores. After a cut, the tests make sure that no letter was lost and that the outlines
 * went along with their letters.
 */
#include "engine/regions/splits/size_split.h"

#include <gtest/gtest.h>

#include "engine/blocking/region_lines.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Counts = std::vector<int>;

TEST(SizeSplitTest, CutsBetweenLinesOfTwoSizes) {
  const struct {
    const char* what;
    std::vector<I2BOX> lines;
    Counts counts;
  } cases[] = {
      {"a heading over its text",
       {{100, 100, 995, 160}, {100, 180, 995, 210}, {100, 220, 995, 250}, {100, 260, 995, 290}},
       {1, 3}},
      {"a little larger", {{100, 100, 995, 157}, {100, 180, 995, 210}, {100, 220, 995, 250}}, {3}},
      {"larger text below", {{100, 100, 995, 130}, {100, 140, 995, 170}, {100, 190, 995, 250}}, {2, 1}},
  };
  for (const auto& [what, lines, counts] : cases) {
    TextPage text;
    const POLY_REGN& region = text.add_text(lines);
    // Counted before the split, because this region may keep just some of its lines.
    const std::size_t letters = TextPage::letter_count(region);
    size_split(text.page);
    EXPECT_EQ(text.line_counts(), counts) << what;
    std::size_t kept = 0;
    for (const POLY_REGN* part : text.page.text_regions) {
      EXPECT_EQ(part->children.size(), TextPage::letter_count(*part)) << what;
      kept += TextPage::letter_count(*part);
    }
    EXPECT_EQ(kept, letters) << what;
  }
}

TEST(SizeSplitTest, ManyChangesOfSizeAreCutAtOnce) {
  constexpr int kHeadings = 28;
  std::vector<I2BOX> lines;
  // Each pair takes 114 pixels: a line of 50, a gap of 20, a line of 24 and another gap of 20. The
  // 28th pair ends at 20 + 27 * 114 + 94 = 3192, still on the page of 3300.
  for (int i = 0, y = 20; i < kHeadings; ++i, y += 114) {
    lines.push_back({20, y, 2520, y + 50});
    lines.push_back({20, y + 70, 2520, y + 94});
  }
  TextPage text;
  text.add_text(lines);
  size_split(text.page);
  // Parentheses make 56 ones, a region for each line; braces would make a list of the two numbers.
  EXPECT_EQ(text.line_counts(), Counts(2 * kHeadings, 1));
}

TEST(SizeSplitTest, SmallGroupsGoToTheLineTheyStandOn) {
  TextPage text;
  // The lines cover 100..130 and 140..170 and end at 995. The box at 128..142 reaches 2 pixels
  // into both and so belongs to neither.
  const POLY_REGN& region = text.add_paragraph({100, 100}, 895, 3);
  const TEXT_LINE* first = region.text_lines.front();
  const TEXT_LINE* second = region.text_lines.next_of(first);
  const struct {
    const char* what;
    I2BOX box;
    const TEXT_LINE* line;
  } cases[] = {
      {"in the first line", {300, 105, 310, 125}, first},
      {"in the second line", {300, 145, 310, 165}, second},
      {"between the lines", {300, 128, 310, 142}, nullptr},
      {"behind the first line's end", {1000, 105, 1010, 125}, nullptr},
  };
  for (const auto& [what, box, line] : cases) {
    CHAR_GROUP group;
    group.box = box;
    EXPECT_EQ(box_fits_line_band(group, region.text_lines), line) << what;
  }
}

}  // namespace
}  // namespace tevk
