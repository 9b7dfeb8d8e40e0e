/*
 * Runs the assignment of loose groups to text lines on a region of three rows and looks at the
 * lines it leaves behind. The rows are given out of order, so their sequence in the result comes
 * from the assignment itself.
 */
#include <gtest/gtest.h>

#include "engine/blocking/line_assign.h"
#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

double assign(POLY_REGN& region) {
  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  return assign_lines(regions, 300);
}

std::vector<std::size_t> line_sizes(const POLY_REGN& region) {
  std::vector<std::size_t> sizes;
  for (const TEXT_LINE* line : region.text_lines) sizes.push_back(bk_line_of(*line)->members.size());
  return sizes;
}

TEST(LineAssignmentTest, PutsRowsIntoLinesFromTopToBottom) {
  BlockRegion region({{.bottom = 220}, {.bottom = 100}, {.bottom = 160}});
  assign(region);
  EXPECT_EQ(line_sizes(region), std::vector<std::size_t>({20, 20, 20}));
  // The bottoms 220, 100 and 160 come back as the baselines 100, 160 and 220.
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(region.bk_line(i).baseline, 100 + 60 * i, 0.01);
  // The groups have moved into the lines; none may stay behind in the region's lists.
  EXPECT_TRUE(region.groups.empty() && region.groups_b.empty());
}

}  // namespace
}  // namespace tevk
