/*
 * Compares a CodeSet built at compile time with a plain search, for each code below 0x2100, which
 * takes in U+201D.
 */
#include "host/text/code_set.h"

#include <gtest/gtest.h>

namespace tevk {
namespace {

TEST(CodeSetTest, HasItsCharactersWithinAsciiAndBeyond) {
  constexpr std::u16string_view kCodes = u" A~\u00E9\u201D";
  constexpr CodeSet set(kCodes);
  for (int code = 0; code < 0x2100; ++code) {
    const auto unit = static_cast<char16_t>(code);
    ASSERT_EQ(set.has(unit), kCodes.find(unit) != kCodes.npos) << code;
  }
}

}  // namespace
}  // namespace tevk
