#include "engine/sisits/rules.h"

#include <gtest/gtest.h>

#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

TEST(Rules, ReadLettersOfDifferentFonts) {
  for (const char* font : {kSerif, kSerifBold, kSans, kSansBold}) {
    for (const char letter : std::string_view("abcdefhijklmnopqrstuvwxyzACDEFGHIJKLMNOPQRSTUVWXYZ01234679")) {
      const std::string read = DrawnLetter(font, letter).read();
      EXPECT_NE(read.find(letter), std::string::npos) << letter << " is read as \"" << read << "\" in " << font;
    }
  }
}

}  // namespace
}  // namespace tevk
