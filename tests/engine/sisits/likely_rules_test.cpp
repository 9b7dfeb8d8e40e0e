/*
 * Measures a drawn serif 'e' and checks that the rules picked for it include its own and leave out
 * that of 'm'.
 */
#include "engine/sisits/likely_rules.h"

#include <gtest/gtest.h>

#include "tests/engine/sisits/drawn_letter.h"

namespace tevk {
namespace {

constexpr int kRuleOfE = 0;
constexpr int kRuleOfM = 14;

TEST(LikelyRules, KeepThoseOfSimilarLetters) {
  DrawnLetter e(kSerif, 'e');
  const RuleSet rules = likely_rules(e.measure());
  EXPECT_TRUE(rules.has(kRuleOfE));
  EXPECT_FALSE(rules.has(kRuleOfM));
}

}  // namespace
}  // namespace tevk
