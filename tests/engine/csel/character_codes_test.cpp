/*
 * Pins composed codes: an acute e is 248, no accent keeps the letter, and 0 means no such letter.
 */
#include "engine/csel/character_codes.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(CharacterCodesTest, ComposeLettersWithTheirAccents) {
  EXPECT_EQ(compose_accent('e', kAcuteCode), 248);
  EXPECT_EQ(compose_accent('e', 0), 'e');
  EXPECT_EQ(compose_accent('i', '.'), 'i');
  EXPECT_EQ(compose_accent('x', kAcuteCode), 0);
}

}  // namespace
}  // namespace tevk
