/*
 * Checks which columns a tidied page ends up with and which text is set aside before columns are
 * sought. The page tests run the whole of tidy_regions and then read the line counts and the
 * margins list, which holds the column regions.
 */
#include "engine/regions/columns.h"

#include <gtest/gtest.h>

#include "engine/regions/column_sources.h"
#include "engine/regions/region_stages.h"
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
  // The gap between the two paragraphs is 65 pixels, from 995 to 1060.
  text.add_paragraph({100, 100}, 895, 12);
  text.add_paragraph({1060, 100}, 895, 12);
  tidy_regions(text.page);
  EXPECT_EQ(text.line_counts(), (std::vector<int>{12, 12}));
  ASSERT_EQ(text.page.margins.size(), 2u);
  for (const POLY_BASE* column : text.page.margins) EXPECT_EQ(as_region(column)->region_type, CONT_COL_REGN);
  EXPECT_EQ(boxes_of(text.page.margins), (Boxes{{100, 100, 995, 570}, {1060, 100, 1955, 570}}));
}

TEST(ColumnsTest, OneColumnIsNone) {
  TextPage text;
  // Runs from 100 to 1955, the same extent as two columns and their gap, so the missing gap makes
  // the difference.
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
  // The list starts out filled, so the test also shows that an old column is removed, not just
  // that no new one is added.
  text.page.margins.append_at_end(new POLY_REGN);
  tidy_regions(text.page);
  EXPECT_TRUE(text.page.margins.empty());
}

TEST(ColumnSourcesTest, TextInTheMiddleOfALargerRegionIsMinor) {
  for (int left : {800, 300}) {
    TextPage text;
    text.add_paragraph({100, 100}, 1900, 5, 200);
    // At 800 the text is centred on 1050, as is the large region from 100 to 2000. At 300 it
    // stands off centre and nothing is minor.
    text.add_paragraph({left, 400}, 500, 3);
    const ColumnSources sources = classify_regions_for_columns(text.page);
    EXPECT_EQ(sources.minor.size(), left == 800 ? 3u : 0u) << left;
  }
}

}  // namespace
}  // namespace tevk
