#include "engine/blocking/sizes/word_sizes.h"

#include <gtest/gtest.h>

#include "engine/blocking/block_records.h"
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
  size->x_sum_sq = kKnownCount * kSmall * kSmall + 1;
  size->cap_sum_sq = kKnownCount * size->cap_height * size->cap_height + 1;
  return size;
}

TEST(WordSizes, GiveLargerLettersRowsOfTheirOwn) {
  ReadLine region(u"once_seven");
  region.blocking_record = std::make_unique<BK_REGN>();
  blocking_of(region).sizes.append_at_end(size_of_small_letters());
  auto* text_line = new TEXT_LINE;
  region.text_lines.append_at_end(text_line);
  text_line->blocking_record = std::make_unique<BK_LINE>(text_line);
  baseline_curve_set_line(text_line->baseline, 100, 0, 100);
  BK_LINE& line = *bk_line_of(*text_line);
  line.line_sizes.append_at_end(size_of_small_letters());
  for (CHAR_GROUP* group : region.groups) {
    if (group->space_kind != BreakKind::none) continue;
    group->box.top = static_cast<int16_t>(100 - (group->box.left < 50 ? kSmall : kLarge));
    group->rows = {.base = 100, .second = 107, .mean = 100 - kSmall, .top = 81};
    auto* info = new COMPONENT_INFO;
    component_info_fill(*info, *group);
    line.infos.append_at_end(info);
  }

  ISLIST<POLY_REGN> regions;
  regions.append_at_end(&region);
  OwnedTextSizes page_sizes;
  reestimate_region_xheights(regions, page_sizes);
  EXPECT_EQ(line.word_sizes.size(), 2);
  EXPECT_EQ(region.group(0).rows.mean, 100 - kSmall);
  EXPECT_EQ(region.group(6).rows.mean, 100 - kLarge);
  // What stands in other rows is to be read again.
  EXPECT_FALSE(region.result(0).choices.empty());
  EXPECT_TRUE(region.result(6).choices.empty());
}

}  // namespace
}  // namespace tevk
