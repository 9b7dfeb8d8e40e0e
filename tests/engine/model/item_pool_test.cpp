/*
 * Checks the two containers that the model's storage rests on: a pool that hands out items at
 * fixed addresses, and an array that grows on access.
 */
#include "engine/model/item_pool.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/model/outlines/step_array.h"

namespace tevk {
namespace {

struct Item {
  int value;
};

TEST(ItemPoolTest, ItemsStayInPlaceAndReturnedOnesAreUsedAgain) {
  ITEM_POOL<Item> pool;
  std::vector<Item*> items;
  for (int i = 0; i < 1000; ++i) items.push_back(pool.alloc(i));
  // Pointers taken early must still be valid after the pool has grown to 1000 items.
  for (int i = 0; i < 1000; ++i) EXPECT_EQ(items[i]->value, i);
  std::set<Item*> returned = {items[3], items[999], items[500]};
  for (Item* item : returned) pool.release(item);
  // Order doesn't matter, but a new or repeated address would erase nothing and give 0.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(returned.erase(pool.alloc(0)), 1u);
  pool.free_all();
  EXPECT_EQ(pool.alloc(7)->value, 7);
}

TEST(StepArrayTest, GrowsInWholeSteps) {
  array<int, 2> numbers;
  numbers[2] = 5;
  const int* store = numbers.data();
  *numbers.grow(5) = 6;
  EXPECT_EQ(numbers.data(), store);
  EXPECT_EQ(numbers.size(), 8u);
  // Two zeros go in at index 1 and the second becomes 7, so 5 moves from index 2 to 4 and 6 from 3
  // to 5.
  numbers.insert(1, 2)[1] = 7;
  EXPECT_EQ((std::vector<int>(numbers.data(), numbers.data() + numbers.size())),
            (std::vector{0, 0, 7, 0, 5, 6, 0, 0, 0, 0}));
  numbers.resize(3);
  EXPECT_EQ(numbers.size(), 3u);
  EXPECT_EQ(numbers[2], 7);
  EXPECT_THROW(numbers.grow(SIZE_MAX), std::bad_alloc);
}

}  // namespace
}  // namespace tevk
