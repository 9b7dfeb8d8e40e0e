/*
 * Tests the columns that are estimated for a whole page, both through tidy_regions and by calling
 * estimate_columns directly. Columns of text land in the page's margins as regions, while
 * estimate_columns also returns a separate list that the caller has to delete. The text, rules and
 * hints on a TextPage decide how many there are.
 */
#include <gtest/gtest.h>

#include "engine/regions/columns/column_estimate.h"
#include "engine/regions/columns/column_sources.h"
#include "engine/regions/region_tidy.h"
#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

using Boxes = std::vector<I2BOX>;

Boxes boxes_of(const DLIST<POLY_BASE>& nodes) {
  Boxes boxes;
  for (const POLY_BASE* node : nodes) boxes.push_back(node->box);
  return boxes;
}

TEST(ColumnsTest, APageKeepsItsColumnsApart) {
  TextPage text;
  text.add_paragraph({100, 100}, 895, 12);
  text.add_paragraph({1060, 100}, 895, 12);
  tidy_regions(text.page);
  EXPECT_EQ(text.line_counts(), (std::vector<int>{12, 12}));
  ASSERT_EQ(text.page.margins.size(), 2u);
  for (const POLY_BASE* column : text.page.margins) EXPECT_EQ(as_region(column)->region_type, CONT_COL_REGN);
  EXPECT_EQ(boxes_of(text.page.margins), (Boxes{{100, 100, 995, 570}, {1060, 100, 1955, 570}}));
}

TEST(ColumnsTest, ColumnsThatLeanToEitherSideHaveAGutter) {
  for (double skew : {0.035, -0.035}) {
    TextPage text;
    text.page.skew = static_cast<float>(skew);
    for (int left : {200, 1155}) {
      std::vector<I2BOX> lines;
      for (int top = 100; top < 2500; top += kPitch) {
        // Over the sixty lines the shift goes from 3 to 86, a lean of 83, and the gutter is 60, so
        // upright boxes around the two texts overlap. The columns found must not.
        const int x = left - static_cast<int>(top * skew);
        lines.push_back({x, top, x + 895, top + kLetterHeight});
      }
      text.add_text(lines);
    }
    EXPECT_TRUE(estimate_columns(text.page).empty());
    ASSERT_EQ(text.page.margins.size(), 2u);
    EXPECT_LT(text.page.margins.front()->box.h_overlap(text.page.margins.back()->box), 0) << skew;
  }
}

TEST(ColumnsTest, OneColumnIsNone) {
  TextPage text;
  text.add_paragraph({100, 100}, 1855, 12);
  tidy_regions(text.page);
  EXPECT_EQ(text.line_counts(), std::vector<int>{12});
  EXPECT_TRUE(text.page.margins.empty());
}

TEST(ColumnsTest, APageThatIsHintedAsTextHasNone) {
  TextPage text;
  text.root.set_text_hint(Hint::yes);
  text.add_paragraph({100, 100}, 895, 12);
  text.add_paragraph({1060, 100}, 895, 12);
  // This region must be gone afterwards, so it is not enough to find no new columns.
  text.page.margins.append_at_end(new POLY_REGN);
  tidy_regions(text.page);
  EXPECT_TRUE(text.page.margins.empty());
}

TEST(ColumnsTest, RulesAcrossColumnsMakeThemOneTable) {
  for (int rule_count : {2, 3}) {
    TextPage text;
    text.add_paragraph({100, 100}, 895, 12);
    text.add_paragraph({1060, 100}, 895, 12);
    for (int i = 0; i < rule_count; ++i) {
      // Each rule lies in the gap of 10 between two lines. Two of them leave both columns; the
      // third turns the pair into one.
      const int y = 135 + i * kPitch;
      TextPage::add_rule(text.root, ClumpKind::row, {100, y, 1955, y + 2});
    }
    EXPECT_TRUE(estimate_columns(text.page).empty());
    EXPECT_EQ(text.page.margins.size(), rule_count == 2 ? 2u : 1u);
  }
}

TEST(ColumnsTest, AListIsNoColumnWhereARuleRunsThrough) {
  // The list starts at 1000, so the rule sticks out by 300 or 301 on the left, and that one step
  // decides.
  for (int rule_left : {700, 699}) {
    TextPage text;
    text.add_paragraph({1000, 100}, 195, 12);
    TextPage::add_rule(text.root, ClumpKind::row, {rule_left, 335, 1600, 337});
    DLIST<POLY_BASE> lists = estimate_columns(text.page);
    EXPECT_EQ(lists.size(), rule_left == 700 ? 1u : 0u);
    delete_poly_list(lists);
  }
}

TEST(ColumnSourcesTest, TextInTheMiddleOfALargerRegionIsMinor) {
  // At 800 the middle of the text is 1050, the same as that of the region from 100 to 2000; at 300
  // it stands off to the left. The expected 3 matches its lines, not the number of regions.
  for (int left : {800, 300}) {
    TextPage text;
    text.add_paragraph({100, 100}, 1900, 5, 200);
    text.add_paragraph({left, 400}, 500, 3);
    const ColumnSources sources = classify_regions_for_columns(text.page);
    EXPECT_EQ(sources.minor.size(), left == 800 ? 3u : 0u) << left;
  }
}

}  // namespace
}  // namespace tevk
