/*
 * Fills a table with random templates whose limits sit right at the edge of being found, and
 * compares find_near with a distance computed for each template in turn. Both lists must agree in
 * indices, distances and order.
 */
#include "engine/fwx/template_table.h"

#include <gtest/gtest.h>

#include <random>

namespace tevk {
namespace {

TEST(TemplateTable, FindsWhatIsNearOneByOne) {
  constexpr int kTemplates = 40;  // more than are compared at once, and no multiple of it
  constexpr int kSlack = 12;
  std::mt19937 random(1);
  const auto any_template = [&random] {
    FWX_TEMPLATE bits;
    // Combining two random numbers with "and" leaves about a quarter of the bits set.
    for (int block = 0; block < kTemplateBlocks; ++block) bits.set_block(block, random() & random());
    return bits;
  };
  const FWX_TEMPLATE cell = any_template();
  FWX_TEMPLATE inverse;  // as far as can be
  for (int block = 0; block < kTemplateBlocks; ++block) inverse.set_block(block, ~cell.block(block));

  FWX_TEMPLATE_TABLE table;
  std::vector<std::pair<int, int>> near;
  for (int i = 0; i < kTemplates; ++i) {
    const FWX_TEMPLATE bits = i == 7 ? inverse : i == 8 ? cell : any_template();
    const int distance = fwx_template_distance(cell, bits);
    // At a distance of 50, an even index gets 39 and is near, as 50 < 39 + 12; an odd one gets 38
    // and is not.
    const int limit = i % 2 == 0 ? distance - kSlack + 1 : distance - kSlack;  // just near, just not
    table.add(bits, std::max(limit, 0));
    if (distance < std::max(limit, 0) + kSlack) near.emplace_back(i, distance);
  }
  std::vector<FWX_TEMPLATE_TABLE::Near> found;
  table.find_near(cell, kSlack, found);
  ASSERT_EQ(found.size(), near.size());
  for (std::size_t i = 0; i < found.size(); ++i) EXPECT_EQ(std::pair(found[i].index, found[i].distance), near[i]);
}

}  // namespace
}  // namespace tevk
