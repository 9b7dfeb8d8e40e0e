/*
 * Fills a COMPONENT_INFO from a block read as one letter and compares the height and bottom
 * classes with a table. The blocks are 10 by 10 whatever the letter, so differences between the
 * cases come from the reading and not from the shape. The last argument of read_as decides how far
 * a reading counts: at 2 it gives the sure classes too, at 5 only the plain ones, at 11 no height
 * class.
 */
#include <gtest/gtest.h>

#include "tests/engine/blocking/block_rows.h"

namespace tevk {
namespace {

TEST(MemberClassesTest, LettersTellWhereTheyStand) {
  struct {
    char16_t letter;
    HeightClass height;
    BottomClass bottom;
  } const cases[] = {
      {u'a', HeightClass::x_height, BottomClass::on_baseline}, {u'h', HeightClass::tall, BottomClass::on_baseline},
      {u't', HeightClass::between, BottomClass::on_baseline},  {u'g', HeightClass::x_height, BottomClass::descending},
      {u'o', HeightClass::unknown, BottomClass::on_baseline},  // might be O or 0
      {u'l', HeightClass::unknown, BottomClass::on_baseline},  {u'i', HeightClass::unknown, BottomClass::unknown},
      {u'W', HeightClass::unknown, BottomClass::unknown},      {u'L', HeightClass::unknown, BottomClass::on_baseline},
      {u',', HeightClass::unknown, BottomClass::unknown},
  };
  for (const auto& [letter, height, bottom] : cases) {
    SCOPED_TRACE(static_cast<char>(letter));
    COMPONENT_INFO info;
    component_info_fill(info, *read_as(letter, block({0, 0, 10, 10}), 5));
    EXPECT_EQ(info.height_class, height);
    EXPECT_EQ(info.bottom_class, bottom);
    // At 5 even an 'h', whose plain class is tall, has no sure height.
    EXPECT_EQ(info.sure_height_class, HeightClass::unknown);
    component_info_fill(info, *read_as(letter, block({0, 0, 10, 10}), 2));
    EXPECT_EQ(info.sure_height_class, height);
    EXPECT_EQ(info.sure_bottom_class, bottom);
  }
}

TEST(MemberClassesTest, DoubtfulLettersTellNothing) {
  COMPONENT_INFO info;
  component_info_fill(info, *read_as(u'a', block({0, 0, 10, 10}), 11));
  EXPECT_EQ(info.height_class, HeightClass::unknown);
  // A block without a reading has no letter to go by.
  component_info_fill(info, *block({0, 0, 10, 10}));
  EXPECT_EQ(info.bottom_class, BottomClass::unknown);
}

}  // namespace
}  // namespace tevk
