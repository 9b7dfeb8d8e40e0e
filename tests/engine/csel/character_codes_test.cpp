#include "engine/csel/character_codes.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(CharacterCodesTest, ComposeLettersWithTheirAccents) {
  constexpr uint16_t acute = 234;
  EXPECT_EQ(compose_accent('e', acute), 248);
  EXPECT_EQ(compose_accent('e', 0), 'e');
  EXPECT_EQ(compose_accent('i', '.'), 'i');
  EXPECT_EQ(compose_accent('x', acute), 0);
}

}  // namespace
}  // namespace tevk
