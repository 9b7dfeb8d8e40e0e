/*
 * Feeds chosen heights into histograms and compares the x-height, capital height and descender
 * that estimate_text_size draws from them. Letters known as small or tall have histograms of their
 * own and count in the common one too, so a test decides how much is known by the list it fills.
 * The fixture's estimate empties the histograms first, which lets one test run several cases. A
 * negative count in the result marks a height as tentative.
 */
#include <gtest/gtest.h>

#include <initializer_list>
#include <string>

#include "engine/blocking/sizes/height_histograms.h"

namespace tevk {
namespace {

struct Letters {
  int height;
  int count;
};

void add(HISTOGRAM& to, std::initializer_list<Letters> letters) {
  for (const Letters& some : letters) to.add(some.height, some.count);
}

class XHeightEstimateTest : public testing::Test {
 protected:
  XHeightEstimateTest() { heights_.set_ranges(10, 100); }

  /// Letters that are known to be small or tall, and others.
  TEXT_SIZE estimate(std::initializer_list<Letters> small, std::initializer_list<Letters> tall,
                     std::initializer_list<Letters> others) {
    heights_.clear();
    add(heights_.x, small);
    add(heights_.tall, tall);
    for (const auto& letters : {small, tall, others}) add(heights_.all, letters);
    TEXT_SIZE size;
    // The x-height to start from. It is still 25 afterwards in the cases that show no small
    // letters.
    size.x_height = 25;
    estimate_text_size(heights_, size);
    return size;
  }

  HEIGHT_HISTOGRAMS heights_;
};

TEST_F(XHeightEstimateTest, StartsWithTheLettersThatAreKnown) {
  TEXT_SIZE size = estimate({{20, 10}}, {{28, 6}}, {{20, 3}});
  EXPECT_DOUBLE_EQ(size.x_height, 20);
  EXPECT_DOUBLE_EQ(size.cap_height, 28);

  // Capitals alone; small letters are only seen.
  size = estimate({}, {{28, 10}}, {{20, 4}});
  EXPECT_DOUBLE_EQ(size.cap_height, 28);
  // The four letters of 20 are not known to be small, but their height fits below capitals of 28.
  EXPECT_DOUBLE_EQ(size.x_height, 20);
}

TEST_F(XHeightEstimateTest, TellsSmallAndTallByTheOtherPeaksWhenNoLetterIsKnown) {
  // The single letters of 23 and 11 do not shift the peaks at 18 and 28. Where there is one height
  // only, 15 letters of 30 give a tentative capital height and 21 a firm one, while a lone letter
  // of 40 gives none.
  const struct {
    std::string what;
    std::initializer_list<Letters> heights;
    double x_height;
    double cap_height;
    bool is_sure;
  } cases[] = {
      {"tall letters above many small ones", {{20, 20}, {28, 8}}, 20, 28, true},
      {"a 't' and a full stop beside them", {{18, 30}, {23, 1}, {28, 14}, {11, 1}}, 18, 28, true},
      {"small letters below many capitals", {{28, 20}, {20, 8}}, 20, 28, true},
      {"equal heights are capitals", {{30, 15}}, 25, 30, false},
      {"many of them surely", {{30, 21}}, 25, 30, true},
      {"one member tells nothing", {{40, 1}}, 25, 0, false},
  };
  for (const auto& [what, heights, x_height, cap_height, is_sure] : cases) {
    const TEXT_SIZE size = estimate({}, {}, heights);
    EXPECT_DOUBLE_EQ(size.x_height, x_height) << what;
    EXPECT_DOUBLE_EQ(size.cap_height, cap_height) << what;
    EXPECT_EQ(size.x_count >= 0 && size.cap_count >= 0, is_sure) << what;
  }
}

TEST_F(XHeightEstimateTest, MarksSmallCapitals) {
  const auto has_small_capitals = [](const TEXT_SIZE& size) { return size.flags.has(TextSizeFlag::small_capitals); };
  // Both heights, 28 and 38, come from letters known as tall, so the lower ones are small
  // capitals. In the next case the lower height comes from other letters and the flag stays off.
  EXPECT_TRUE(has_small_capitals(estimate({}, {{28, 20}, {38, 4}}, {})));
  EXPECT_FALSE(has_small_capitals(estimate({}, {{28, 20}}, {{20, 4}})));
}

TEST_F(XHeightEstimateTest, TakesDescendersOnlyFromDepthsThatLettersHave) {
  heights_.all.add(20, 30);
  for (int depth : {3, 6, 7, 8, 30}) heights_.depths.add(depth);
  TEXT_SIZE size;
  estimate_text_size(heights_, size);
  // The depths 3 and 30 are left out, so (6 + 7 + 8) / 3 = 7; with them the mean would be 10.8.
  EXPECT_DOUBLE_EQ(size.descender, 7);
  EXPECT_EQ(size.descender_count, 3);
}

}  // namespace
}  // namespace tevk
