/*
 * Checks how the records of two regions are joined and how two pitch classes become one. The
 * member counts decide: the size hint comes from the region with more members, and the slope is a
 * mean weighted by them.
 */
#include "engine/blocking/block_records.h"

#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(BlockRecordsTest, MergedRegionsTakeTheSizeOfTheLargerText) {
  // The first region has 20 members of size 30. Against 10 members its size stays, against 30 it
  // yields to 21, and at equal counts the mean 25.5 is kept as 25.
  for (const auto& [members, size] : {std::pair(10, 30), {30, 21}, {20, 25}}) {
    BK_REGN into, from;
    into.member_count = 20;
    into.size_hint = 30;
    from.member_count = members;
    from.size_hint = 21;
    bk_regn_merge(into, from);
    EXPECT_EQ(into.size_hint, size) << members;
    EXPECT_EQ(into.member_count, 20 + members);
  }
}

TEST(BlockRecordsTest, MergedRegionsShareTheirSlopeAndTheirGroups) {
  BK_REGN into, from;
  from.skew = 0.02;
  bk_regn_merge(into, from);
  EXPECT_EQ(into.skew, 0.02) << "only one of them was known";
  into.member_count = 3;
  from.member_count = 1;
  from.skew = 0.06;
  from.pitch_class = PitchClass::surely_fixed;
  from.small_groups.append_at_end(block({0, 0, 5, 5}));
  into.x_heights_done = true;
  bk_regn_merge(into, from);
  // Weighted by members: (3 * 0.02 + 1 * 0.06) / 4 = 0.03.
  EXPECT_DOUBLE_EQ(into.skew, 0.03);
  EXPECT_EQ(into.pitch_class, PitchClass::surely_fixed);
  EXPECT_EQ(into.small_groups.size(), 1u);
  // A finished x-height measurement doesn't outlast the merge, since the region now holds other
  // text.
  EXPECT_FALSE(into.x_heights_done);
}

TEST(BlockRecordsTest, TheSurerPitchClassStays) {
  using enum PitchClass;
  // Surer classes win over less sure ones. Between equally sure ones the kind decides:
  // proportional beats fixed, but told_fixed beats told_proportional.
  const PitchClass cases[][3] = {{fixed, proportional, proportional},
                                 {surely_fixed, fixed, surely_fixed},
                                 {told_proportional, surely_proportional, told_proportional},
                                 {told_proportional, told_fixed, told_fixed}};
  for (const auto& [a, b, both] : cases) {
    EXPECT_EQ(combine_pitch_class(a, b), both);
    EXPECT_EQ(combine_pitch_class(b, a), both);
  }
}

}  // namespace
}  // namespace tevk
