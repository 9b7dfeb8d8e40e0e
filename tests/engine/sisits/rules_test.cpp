#include "engine/sisits/rules.h"

#include <gtest/gtest.h>

#include <utility>

#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

constexpr std::string_view kLetters = "abcdefhijklmnopqrstuvwxyzACDEFGHIJKLMNOPQRSTUVWXYZ01234679!#$&().:;=?[]_";

TEST(Rules, ReadLettersOfDifferentFonts) {
  for (const char* font : {kSerif, kSerifBold, kSans, kSansBold}) {
    for (const char letter : std::string_view(kLetters)) {
      const std::string read = DrawnLetter(font, letter).read();
      EXPECT_NE(read.find(letter), std::string::npos) << letter << " is read as \"" << read << "\" in " << font;
    }
  }
}

// Letters beyond ASCII, in the codes of internal_codes.h.
TEST(Rules, ReadLigaturesAndSigns) {
  const std::pair<char32_t, int> characters[] = {
      {0xFB01, 134}, {U'Æ', 142}, {U'œ', 143}, {U'ß', 150}, {U'¿', 154}, {U'ø', any_of("\224\223\222")}, {U'£', 140}};
  for (const auto& [character, code] : characters) {
    DrawnLetter letter(kSerif, character);
    EXPECT_EQ(letter.read_code(), code) << static_cast<unsigned>(character);
  }
}

}  // namespace
}  // namespace tevk
