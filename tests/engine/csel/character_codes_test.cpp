#include "engine/csel/character_codes.h"

#include <gtest/gtest.h>

#include <string>

namespace tevk {
namespace {

constexpr int kEnglish = 0;
constexpr int kFrench = 1;

TEST(CharacterCodesTest, TellWhatLooksAlikeInALanguageAndItsNumbers) {
  EXPECT_EQ(similar_chars_of('1'), (std::vector<uint16_t>{'1', 'I', 'l', 7}));
  EXPECT_EQ(similar_chars_in_set('1', kEnglish, CselContent::alphabetic), (std::vector<uint16_t>{'I', 'l'}));
  EXPECT_EQ(similar_chars_in_set('o', kEnglish, CselContent::numeric), std::vector<uint16_t>{'0'});
  EXPECT_TRUE(code_in_language('F', kFrench, CselContent::numeric));
  EXPECT_FALSE(code_in_language('F', kEnglish, CselContent::numeric));
}

TEST(CharacterCodesTest, ComposeLettersWithTheirAccents) {
  constexpr uint16_t acute = 234;
  EXPECT_EQ(compose_accent('e', acute), 248);
  EXPECT_EQ(compose_accent('e', 0), 'e');
  EXPECT_EQ(compose_accent('i', '.'), 'i');
  EXPECT_EQ(compose_accent('x', acute), 0);
}

}  // namespace
}  // namespace tevk
