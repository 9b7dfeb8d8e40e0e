/*
 * Joins rings of links and takes one link out, walking the ring after each stage to check its
 * order and that every forward link is matched by a backward one.
 */
#include <gtest/gtest.h>

#include <array>
#include <vector>

#include "engine/csel/templates/ocr_pool.h"

namespace tevk {
namespace {

TEST(RingTest, TakesInWholeRingsAndLetsOneElementGo) {
  std::array<RING_LINK, 5> links;
  auto around = [&] {
    std::vector<int> order;
    const RING_LINK* link = &links[0];
    do {
      EXPECT_EQ(link->h_next->h_back, link);
      order.push_back(static_cast<int>(link - links.data()));
      link = link->h_next;
    } while (link != &links[0]);
    return order;
  };
  ring_insert_after(links[1], links[0]);
  ring_insert_after(links[3], links[2]);
  ring_insert_after(links[4], links[3]);
  // Link 2 brings its whole ring 2, 3, 4 along, which goes in between 0 and its old successor 1.
  ring_insert_after(links[2], links[0]);
  EXPECT_EQ(around(), (std::vector{0, 2, 3, 4, 1}));

  ring_unlink(links[3]);
  EXPECT_EQ(around(), (std::vector{0, 2, 4, 1}));
  EXPECT_EQ(links[3].h_next, &links[3]);
}

}  // namespace
}  // namespace tevk
