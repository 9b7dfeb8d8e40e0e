/*
 * Asks is_single_line_region about small regions in a content box that differ in place, number of
 * lines or height.
 */
#include "engine/blocking/region_shapes.h"

#include <gtest/gtest.h>

#include "tests/engine/regions/text_page.h"

namespace tevk {
namespace {

TEST(RegionShapesTest, ASingleLineStandsAtTheEdgeOrInTheMiddle) {
  // The middle of the content is at x = 1200. The centred line at the bottom has its own middle
  // near 1197, the other near 647. The specks lie where the first line does, but are 9 high and
  // not 30.
  constexpr I2BOX kContent(200, 200, 2200, 3000);
  const struct {
    const char* what;
    std::vector<I2BOX> lines;
    bool is_single;
  } cases[] = {
      {"at the top", {{300, 210, 595, 240}}, true},
      {"in two pieces", {{300, 210, 595, 240}, {700, 212, 995, 242}}, true},
      {"two lines", {{300, 210, 595, 240}, {300, 250, 595, 280}}, false},
      {"in the middle of the page", {{300, 1500, 595, 1530}}, false},
      {"at the bottom, centred", {{1050, 2960, 1345, 2990}}, true},
      {"at the bottom, off the centre", {{500, 2960, 795, 2990}}, false},
      {"a row of specks", {{300, 210, 595, 219}}, false},
  };
  for (const auto& [what, lines, is_single] : cases) {
    TextPage text;
    EXPECT_EQ(is_single_line_region(text.add_text(lines), kContent, 300), is_single) << what;
  }
}

}  // namespace
}  // namespace tevk
