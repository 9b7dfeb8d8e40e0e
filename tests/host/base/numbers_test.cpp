/*
 * Checks numeric helpers against values worked out by hand, and a table of 1024 whole square roots
 * against the standard library.
 */
#include "host/base/numbers.h"

#include <gtest/gtest.h>

#include <cmath>

namespace tevk {
namespace {

TEST(NumbersTest, ValuesAgreeWithinAFactorInEitherOrder) {
  // With the factor 1.2, 100 reaches 120 but not 121. Zero agrees with zero but not with 1, and
  // opposite signs never match here.
  const struct {
    double a, b;
    bool agree;
  } cases[] = {
      {100, 120, true}, {100, 121, false}, {-100, -120, true}, {-100, -121, false}, {0, 0, true},
      {0, 1, false},    {-5, 5, false},    {7, 7, true},       {0.1, 0.12, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(approximately_equal_double(c.a, c.b, 1.2), c.agree) << c.a << " " << c.b;
    EXPECT_EQ(approximately_equal_double(c.b, c.a, 1.2), c.agree) << c.b << " " << c.a;
  }
}

TEST(NumbersTest, ProductsAreComparedInSinglePrecision) {
  // The double product keeps digits that 3.3f has lost.
  EXPECT_NE(10 * 0.33, 3.3f);
  EXPECT_EQ(dblmuldbl(10, 0.33), 3.3f);
}

TEST(NumbersTest, HalvesAreRoundedAsNamed) {
  EXPECT_EQ(trunc_plus_half(2.5), 3);
  // Half is added before cutting towards zero: -3 becomes -2.5, then -2.
  EXPECT_EQ(trunc_plus_half(-3), -2);
  EXPECT_EQ(round_half_away(2.5), 3);
  EXPECT_EQ(round_half_away(-2.5), -3);
}

TEST(NumbersTest, TheTableHoldsWholeSquareRoots) {
  for (int i = 0; i < 1024; ++i) EXPECT_EQ(sqrt_tab[i], static_cast<int>(std::sqrt(i))) << i;
}

}  // namespace
}  // namespace tevk
