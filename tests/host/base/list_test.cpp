/*
 * Runs the same tests over three list types, so that all of them must behave alike under one
 * iterator. The fixture links four items, a to d, before each test; the tests edit the list
 * through an iterator and compare the names read from front to back. The lists link elements that
 * live elsewhere, so the fixture takes them out again before they are destroyed. A last test puts
 * one element into several lists at once.
 */
#include "host/base/list.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace tevk {
namespace {

struct Item : DLIST_PTR, SLIST_PTR {
  explicit Item(char n) : name(n) {}
  char name;
};

template <class List>
std::string names(const List& list) {
  std::string text;
  for (const Item* item : list) text += item->name;
  return text;
}

template <class List>
class ListTest : public testing::Test {
 protected:
  ListTest() {
    for (Item& item : items) list.append_at_end(&item);
  }
  // x and y are declared after the list and so are destroyed before it. Emptying the list here,
  // ahead of the members, keeps it from linking to items that are gone.
  ~ListTest() override {
    while (list.pop_front()) {
    }
  }
  std::vector<Item> items{Item('a'), Item('b'), Item('c'), Item('d')};
  List list;
  Item x{'x'}, y{'y'};
};
using Lists = testing::Types<DLIST<Item>, SLIST<Item>, ISLIST<Item>>;
TYPED_TEST_SUITE(ListTest, Lists);

TYPED_TEST(ListTest, RemovingStandsOnTheFollowingElement) {
  LIST_ITERATOR<TypeParam> at(this->list, &this->items[1]);
  EXPECT_EQ(at.remove()->name, 'b');
  // Offsets count from the new place: in a, c, d the iterator stands on c, so 1 is d, -1 is a, and
  // -2 or 2 leaves the list and gives null.
  EXPECT_EQ((*at)->name, 'c');
  EXPECT_EQ(at[1]->name, 'd');
  EXPECT_EQ(at[-1]->name, 'a');
  EXPECT_EQ(at[-2], nullptr);
  EXPECT_EQ(at[2], nullptr);
  EXPECT_EQ(at.next()->name, 'd');
  EXPECT_EQ(at.remove()->name, 'd');
  EXPECT_EQ(*at, nullptr);
  EXPECT_EQ(names(this->list), "ac");
}

TYPED_TEST(ListTest, AppendedElementsKeepTheirOrderAndAreWalkedNext) {
  LIST_ITERATOR<TypeParam> at(this->list, &this->items[1]);
  at.append(&this->x);
  at.append(&this->y);
  // The iterator stays on b, yet y lands behind x, not directly behind b.
  EXPECT_EQ(names(this->list), "abxycd");
  EXPECT_EQ(at.next()->name, 'x');
}

TYPED_TEST(ListTest, InsertedElementsKeepTheirOrderAndAreNotWalked) {
  LIST_ITERATOR<TypeParam> at(this->list, &this->items[1]);
  at.insert(&this->x);
  at.insert(&this->y);
  EXPECT_EQ(names(this->list), "axybcd");
  EXPECT_EQ(at.next()->name, 'c');
}

TYPED_TEST(ListTest, PastTheEndInsertsAtTheEndAndAppendsAtTheFront) {
  // Without an element the iterator stands past the end. That place joins the end to the front:
  // inserting before it adds behind d, appending after it adds ahead of a.
  LIST_ITERATOR<TypeParam> at(this->list);
  at.insert(&this->x);
  at.append(&this->y);
  EXPECT_EQ(names(this->list), "yabcdx");
}

TYPED_TEST(ListTest, SplicingMovesTheWholeListInOrder) {
  TypeParam other;
  other.append_at_end(&this->x);
  other.append_at_end(&this->y);
  LIST_ITERATOR<TypeParam> at(this->list, &this->items[2]);
  at.splice_before(other);
  EXPECT_TRUE(other.empty());
  EXPECT_EQ(names(this->list), "abxycd");
  EXPECT_EQ(this->list.size(), 6u);
}

TYPED_TEST(ListTest, SortingIsStableAndSurvivesAnInconsistentComparator) {
  this->list.append_at_end(&this->x);
  // The comparator puts c behind the others and calls the rest equal, so a, b, d and x must keep
  // their order.
  this->list.sort([](const Item* a, const Item* b) { return (a->name == 'c') - (b->name == 'c'); });
  EXPECT_EQ(names(this->list), "abdxc");
  // Each element claims to precede the other, so no order is right; what counts is that the sort
  // ends and loses no element.
  this->list.sort([](const Item*, const Item*) { return -1; });
  EXPECT_EQ(this->list.size(), 5u);
  EXPECT_EQ(names(this->list).size(), 5u);
}

TEST(IslistTest, HoldsAnElementThatIsInOtherLists) {
  Item a('a');
  DLIST<Item> owner;
  owner.append_at_end(&a);
  ISLIST<Item> first, second;
  first.append_at_end(&a);
  second.append_at_end(&a);
  // a is now in the second list twice, and remove() takes out one entry per call.
  second.append_at_end(&a);
  EXPECT_TRUE(second.remove(&a));
  EXPECT_EQ(names(second), "a");
  second.shallow_clear();
  EXPECT_FALSE(second.remove(&a));
  EXPECT_EQ(names(first), "a");
  owner.remove(&a);
}

}  // namespace
}  // namespace tevk
