/*
 * Merges records of text size, keeps them in ordered lists, searches those lists and completes a
 * record from them. A height comes with a sum of squares and a count; a negative count marks it as
 * tentative, to be replaced by firm samples or resolved by settle_text_sizes. SizeList owns the
 * records put into it and reduces them to pairs of counts, which the list tests compare.
 */
#include "engine/blocking/sizes/text_size.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

// An empty HeightSamples, written {}, leaves that height without samples. The descender and kern
// stay as TEXT_SIZE starts them.
TEXT_SIZE size_of(HeightSamples x, HeightSamples cap) {
  TEXT_SIZE size;
  set_samples(size, SizeHeight::x, x);
  set_samples(size, SizeHeight::cap, cap);
  return size;
}
/// `count` equal samples.
HeightSamples equal(double height, int count) { return {height, height * height * std::abs(count), count}; }

// The list links bare pointers, so the destructor has to free the records, including those that
// the tested functions append.
class SizeList : public DLIST<TEXT_SIZE> {
 public:
  ~SizeList() { free_text_size_list(*this); }
  TEXT_SIZE& put(const TEXT_SIZE& size) {
    append_at_end(clone_text_size(size).release());
    return *back();
  }
  std::vector<std::pair<int, int>> counts() const {
    std::vector<std::pair<int, int>> counts;
    for (const TEXT_SIZE* size : *this) counts.push_back({size->x_count, size->cap_count});
    return counts;
  }
};
using Counts = std::vector<std::pair<int, int>>;

TEST(TextSizeTest, MergesByTheNumberOfSamples) {
  TEXT_SIZE size = size_of(equal(20, 999999), {});
  merge_text_size(size, size_of(equal(30, 2), equal(50, 3)));
  // The sum of 1000001 samples is halved to 500000, which keeps the count in bounds. The mean
  // stays near 20, as two samples of 30 hardly weigh against a million.
  EXPECT_EQ(size.x_count, 500000);
  EXPECT_NEAR(size.x_height, 20, 0.001);
  EXPECT_EQ(size.cap_height, 50);

  TEXT_SIZE tentative = size_of(equal(12, -5), equal(16, -3));
  merge_text_size(tentative, size_of(equal(20, 2), {}));
  // The tentative 12 gives way to the two firm samples and is not averaged in. The tentative
  // capitals lose their count although nothing replaces them.
  EXPECT_EQ(tentative.x_height, 20);
  EXPECT_EQ(tentative.cap_count, 0);
}

TEST(TextSizeTest, KeepsCapitalsTallerThanSmallLetters) {
  TEXT_SIZE size = size_of(equal(20, 10), {});
  merge_text_size(size, size_of({}, equal(22, 10)));
  // 22 is only 1.1 times 20, too close for capitals. The two heights move apart by 1.4 each, which
  // keeps their mean at 21.
  EXPECT_DOUBLE_EQ(size.x_height, 18.6);
  EXPECT_DOUBLE_EQ(size.cap_height, 23.4);
}

TEST(TextSizeTest, FindsTheClosestWithinALimit) {
  BlockRegion region;
  auto line = std::make_unique<TEXT_LINE>();
  line->blocking_record = std::make_unique<BK_LINE>(line.get());
  DLIST<TEXT_SIZE>& sizes = bk_line_of(*line)->line_sizes;
  region.text_lines.append_at_end(line.release());
  for (double height : {100, 140}) {
    sizes.append_at_end(clone_text_size(size_of(equal(height, 1), equal(height, 1))).release());
  }
  // A list accepts 88 and 112, twelve away from 100, but not 87. Across the lines of a region the
  // limit is tighter: 90 passes and 88 does not.
  const struct {
    double target;
    bool in_list;
    bool in_lines;
  } cases[] = {{90, true, true}, {88, true, false}, {87, false, false}, {109, true, true}, {112, true, false}};
  for (const auto& [target, in_list, in_lines] : cases) {
    EXPECT_EQ(closest_text_size(&sizes, SizeValue::cap_height, target), in_list ? sizes.front() : nullptr) << target;
    EXPECT_EQ(closest_text_size(&region.text_lines, SizeValue::cap_height, target), in_lines ? sizes.front() : nullptr)
        << target;
  }
  EXPECT_EQ(closest_text_size(&sizes, SizeValue::x_height, 139), sizes.back());
}

TEST(TextSizeTest, AddsToTheRecordThatFitsOrKeepsTheListOrdered) {
  SizeList sizes;
  add_text_size(size_of({}, {}), sizes);
  EXPECT_TRUE(sizes.empty());
  add_text_size(size_of(equal(20, 5), equal(27, 5)), sizes);
  add_text_size(size_of(equal(40, 8), equal(54, 2)), sizes);
  add_text_size(size_of(equal(10, 5), equal(14, 1)), sizes);
  // The record with eight x-samples was added second but comes first.
  EXPECT_EQ(sizes.counts(), Counts({{8, 2}, {5, 5}, {5, 1}}));

  add_text_size(size_of(equal(21, 3), {}), sizes);
  add_text_size(size_of(equal(21, 3), {}), sizes, SameSize::keep_apart);
  // The first 21 joins the record of 20, and 5 + 3 = 8. With keep_apart the same size neither
  // joins that record nor makes one of its own.
  EXPECT_EQ(sizes.counts(), Counts({{8, 2}, {8, 5}, {5, 1}}));

  // A height that was taken for an x-height turns out to be that of capitals; what fits nothing is dropped.
  add_text_size(size_of(equal(54, -4), {}), sizes);
  add_text_size(size_of(equal(90, -9), equal(120, -9)), sizes);
  // The four samples of 54 go to the capitals of the record 40 / 54, and 2 + 4 = 6.
  EXPECT_EQ(sizes.counts(), Counts({{8, 6}, {8, 5}, {5, 1}}));
}

TEST(TextSizeTest, SettlesTentativeRecords) {
  const TEXT_SIZE first = size_of(equal(20, -5), equal(27, -3));
  const TEXT_SIZE second = size_of(equal(21, 4), {});
  SizeList merged;
  SizeList dropped;
  for (SizeList* sizes : {&merged, &dropped}) {
    sizes->put(first);
    sizes->put(second);
  }
  settle_text_sizes(merged, TentativeSizes::merge);
  // Five tentative and four firm x-samples add up to 9.
  EXPECT_EQ(merged.counts(), Counts({{9, 3}}));
  settle_text_sizes(dropped, TentativeSizes::drop);
  // One record stays, with the 5 and 3 of the tentative one now counted as firm and the other's 4
  // not added.
  EXPECT_EQ(dropped.counts(), Counts({{5, 3}}));
}

TEST(TextSizeTest, MakesADefaultWhereNothingIsKnown) {
  SizeList lists[3];
  const BestTextSize best = best_text_size_of_chain({&lists[0], &lists[1], &lists[2]});
  // With three empty lists the default goes into the last one, which then owns it.
  EXPECT_EQ(best.size, lists[2].front());
  EXPECT_EQ(best.size->x_height, 20);
  EXPECT_EQ(best.size->cap_height, 27);
  EXPECT_EQ(best.size->descender, 10);
  EXPECT_EQ(std::min({best.size->x_count, best.size->cap_count, best.size->descender_count}), 10);
}

TEST(TextSizeTest, CompletesFromTheNearestSizeThatFits) {
  SizeList own, region_sizes, page_sizes;
  const DLIST<TEXT_LINE> lines;
  const ISLIST<POLY_REGN> regions;
  const TextSizeChain chain{&own, &region_sizes, &page_sizes};

  TEXT_SIZE capitals = size_of({}, equal(27, 3));
  complete_text_size(capitals, chain, lines, regions);
  // With no size in the chain, the missing heights follow the proportions of the default, 20 to 27
  // to 10.
  EXPECT_DOUBLE_EQ(capitals.x_height, 20);
  EXPECT_DOUBLE_EQ(capitals.descender, 10);

  TEXT_SIZE full = size_of(equal(19, 30), equal(28, 20));
  full.descender = 7;
  full.descender_count = full.kern_count = 10;
  page_sizes.put(full);
  TEXT_SIZE small = size_of(equal(20, 3), {});
  complete_text_size(small, chain, lines, regions);
  // Thirty samples of 19 from the page and three of 20 make 630 / 33, about 19.1.
  EXPECT_NEAR(small.x_height, 19.1, 0.01);
  EXPECT_EQ(small.cap_height, 28);
  EXPECT_EQ(small.descender, 7);

  TEXT_SIZE doubtful = size_of({}, equal(28, -4));
  complete_text_size(doubtful, chain, lines, regions);
  EXPECT_EQ(doubtful.cap_height, 28);
  // The tentative capitals agree with the page's 28, so the x-height that goes with it is taken
  // over.
  EXPECT_EQ(doubtful.x_height, 19);
}

}  // namespace
}  // namespace tevk
