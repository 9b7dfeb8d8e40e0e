/*
 * Estimates sizes again for a line that mixes two of them, and from scratch for a plain region.
 * The fixture gives region and line the small size and both words the same rows, so that only the
 * tops of the second word tell that it is larger. reestimate_region_xheights then has to find two
 * word sizes, under four values of word_size_mode. The last test goes without the fixture and has
 * estimate_region_sizes_only work out x-height and kern.
 */
#include "engine/blocking/sizes/word_sizes.h"

#include <gtest/gtest.h>

#include "engine/blocking/block_records.h"
#include "engine/blocking/sizes/height_histograms.h"
#include "tests/engine/blocking/block_page.h"
#include "tests/engine/model/groups/read_line.h"

namespace tevk {
namespace {

constexpr int kSmall = 14, kLarge = 21;

TEXT_SIZE* size_of_small_letters() {
  auto* size = new TEXT_SIZE;
  size->x_height = kSmall;
  size->cap_height = kCapToX * kSmall;
  size->descender = kSmall / 2.0;
  size->x_count = size->cap_count = size->descender_count = size->kern_count = kKnownCount;
  // Count times height squared would mean no spread at all; the 1 on top leaves a little.
  size->x_sum_sq = kKnownCount * kSmall * kSmall + 1;
  size->cap_sum_sq = kKnownCount * size->cap_height * size->cap_height + 1;
  return size;
}

/// A line of small letters, whose second word is half as large again.
class WordSizes : public testing::TestWithParam<int> {
 protected:
  WordSizes() {
    word_size_mode = GetParam();
    region_.blocking_record = std::make_unique<BK_REGN>();
    blocking_of(region_).sizes.append_at_end(size_of_small_letters());
    auto* text_line = new TEXT_LINE;
    region_.text_lines.append_at_end(text_line);
    text_line->blocking_record = std::make_unique<BK_LINE>(text_line);
    baseline_curve_set_line(text_line->baseline, 100, 0, 100);
    line().line_sizes.append_at_end(size_of_small_letters());
    for (CHAR_GROUP* group : region_.groups) {
      if (group->space_kind != BreakKind::none) continue;
      // Letters left of x = 50 belong to the first word and get the top 86, the others 79. Box and
      // rows are set before component_info_fill takes the group.
      group->box.top = static_cast<int16_t>(100 - (group->box.left < 50 ? kSmall : kLarge));
      // The mean row is 86 for both words, which is too low for the second until the sizes are
      // estimated again.
      group->rows = {.base = 100, .second = 107, .mean = 100 - kSmall, .top = 81};
      auto* info = new COMPONENT_INFO;
      component_info_fill(*info, *group);
      line().infos.append_at_end(info);
    }
    regions_.append_at_end(&region_);
  }
  // The mode outlives the fixture, so it is left at 3 for tests that do not set it.
  ~WordSizes() override { word_size_mode = 3; }

  BK_LINE& line() { return *bk_line_of(*region_.text_lines.front()); }

  ReadLine region_{u"once_seven"};
  ISLIST<POLY_REGN> regions_;
  OwnedTextSizes page_sizes_;
};
INSTANTIATE_TEST_SUITE_P(Modes, WordSizes, testing::Values(0, 1, 2, 3));

TEST_P(WordSizes, GiveLargerLettersRowsOfTheirOwn) {
  reestimate_region_xheights(regions_, page_sizes_);
  ASSERT_EQ(line().word_sizes.size(), 2);
  EXPECT_EQ(region_.group(0).rows.mean, 100 - kSmall);
  EXPECT_FALSE(region_.result(0).choices.empty());
  // What stands in other rows is to be read again. The line's size can only be moved a little.
  const bool keeps_line_size = GetParam() == 1;
  // In mode 1 the second word keeps the mean row 86; in the others it rises to 100 - 21 = 79.
  EXPECT_EQ(region_.group(6).rows.mean, 100 - (keeps_line_size ? kSmall : kLarge));
  EXPECT_TRUE(region_.result(6).choices.empty());
}

TEST(RegionSizesTest, ComeFromLettersOnTheBaselineAlone) {
  BlockRegion region;
  // One letter in four is a 'k', 42 high. Averaged with the 30 of the 'n', it would make the
  // x-height 33.
  for (int i = 0; i < 20; ++i)
    read_as(i % 4 ? u'n' : u'k', region.add({100 + 30 * i, i % 4 ? 70 : 58, 120 + 30 * i, 100}));
  BlockPage page(region);
  page.make_lines();
  // Zeroed, so that the values compared below come from the estimate and not from the region's
  // setup.
  region.x_height = region.kern = 0;
  BlockingPage blocking = page.page();
  estimate_region_sizes_only(blocking);
  EXPECT_NEAR(region.x_height, 30, 0.5);
  EXPECT_NEAR(region.kern, 10, 0.5);
}

}  // namespace
}  // namespace tevk
