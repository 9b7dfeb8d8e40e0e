/*
 * Tests the table that also sorts templates by size, with 300 random entries at the edge of being
 * found. A plain loop decides which are near, and both find_near and find_near_plainly must return
 * just those, in the order they were added.
 */
#include "engine/fwx/templates/template_table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace tevk {
namespace {

TEST(TemplateTable, FindsWhatIsNearOneByOne) {
  constexpr int kTemplates = 300;  // more than are compared at once, and no multiple of it
  constexpr int kSlack = 12;
  constexpr int kAspect = 100;
  constexpr int kSize = 1 << 6;  // of that aspect
  std::mt19937 random(1);
  const auto any_template = [&random] {
    FWX_TEMPLATE bits;
    for (int block = 0; block < kTemplateBlocks; ++block) bits.set_block(block, random() & random());
    return bits;
  };
  const FWX_CELL_TEMPLATE cell{any_template(), kAspect};
  FWX_TEMPLATE inverse;  // as far as can be
  for (int block = 0; block < kTemplateBlocks; ++block) inverse.set_block(block, ~cell.bits.block(block));

  FWX_TEMPLATE_TABLE table;
  std::vector<std::pair<int, int>> near;
  for (int i = 0; i < kTemplates; ++i) {
    const FWX_TEMPLATE bits = i == 7 ? inverse : i == 8 ? cell.bits : any_template();
    const int distance = fwx_template_distance(cell.bits, bits);
    // At a distance of 50 an odd index gets 39 and is near, an even one gets 38 and is not. Limits
    // must fit in 0 to 255, so the exact match at index 8 gets 0 and is near all the same.
    const int limit = std::clamp(distance - kSlack + i % 2, 0, 255);  // just near, just not
    const bool fits = i % 5 != 0;
    // Every fifth template is marked for all sizes except the cell's, so it must be left out
    // however close it is.
    table.add(bits, limit, fits ? kSize : static_cast<uint16_t>(~kSize));
    // Sums stop at 255. The inverse differs in every pixel, 40 for each of 9 blocks or 360, so no
    // limit can bring it near.
    if (fits && distance < std::min(limit + kSlack, 255)) near.emplace_back(i, distance);
  }
  const auto pairs = [](const std::vector<FWX_TEMPLATE_TABLE::Near>& found) {
    std::vector<std::pair<int, int>> all;
    for (const FWX_TEMPLATE_TABLE::Near& one : found) all.emplace_back(one.index, one.distance);
    return all;
  };
  std::vector<FWX_TEMPLATE_TABLE::Near> found, found_plainly;
  table.find_near(cell, kSlack, found);
  EXPECT_EQ(pairs(found), near);
  table.find_near_plainly(cell, kSlack, found_plainly);
  EXPECT_EQ(pairs(found_plainly), near);
}

}  // namespace
}  // namespace tevk
