/*
 * Checks parameters that can be read, found and changed by name as text. One table covers how a
 * text is read for a given type; the other tests create parameters, change them directly or
 * through the registry, and watch the effect. A named parameter can be found as long as its object
 * lives, so scopes decide what the registry holds.
 */
#include "host/base/parameter.h"

#include <gtest/gtest.h>

#include "host/base/host_parameters.h"

namespace tevk {
namespace {

TEST(ParameterTest, TextsAreReadInTheParametersType) {
  // This has to live through the loop below, because some rows give its name as their type.
  const THRESHOLD_TYPE levels("test_levels", "enum:OFF,LOW,HIGH");
  // Names of an enum count from 0, so HIGH is 2. Names of bits stand for 1, 2, 4, so "C,A" is 4 +
  // 1 = 5. One unknown name spoils the whole text.
  const struct {
    const char* type;
    const char* text;
    std::optional<int> value;
  } cases[] = {
      {"", "-17", -17},
      {"", "17x", {}},
      {"", "", {}},
      {"", "99999999999", {}},
      {"test_levels", "HIGH", 2},
      {"test_levels", "7", 7},
      {"test_levels", "HIG", {}},
      {"enum:OFF,LOW", "OFF", 0},
      {"bits:A,B,C", "C", 4},
      {"bits:A,B,C", "C,A", 5},
      {"bits:A,B,C", "A,D", {}},
      {"bits:A,B,C", "", {}},
      {bool_, "true", 1},
      {tevk_show_pagebits, "mt", 8},
      {"no such type", "HIGH", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(parse_typed_value(c.type, c.text), c.value) << c.type << " " << c.text;
}

TEST(ParameterTest, NamedOnesAreFoundAndChangedWhileTheyLive) {
  {
    INT_THRESHOLD number("test_number", 3);
    FLOAT_THRESHOLD real("test_real", 0.15f);
    // The 4 limits the length: "abcdef" is accepted below but cut to "abcd".
    ARRAY_THRESHOLD text("test_text", "", 4);
    EXPECT_TRUE(set_parameter("test_number", "8"));
    EXPECT_FALSE(set_parameter("test_number", "eight"));
    EXPECT_EQ(number, 8);
    EXPECT_EQ(find_parameter("test_number")->default_text(), "3");
    EXPECT_EQ(real.value_text(), "0.15");
    EXPECT_TRUE(set_parameter("test_real", "2.5e-1"));
    EXPECT_EQ(real, 0.25f);
    EXPECT_TRUE(set_parameter("test_text", "abcdef"));
    EXPECT_STREQ(text.c_str(), "abcd");
  }
  EXPECT_EQ(find_parameter("test_number"), nullptr);
  EXPECT_FALSE(set_parameter("test_number", "8"));
}

TEST(ParameterTest, UnnamedOnesStayOutOfTheRegistry) {
  // constinit makes this compile only if an unnamed parameter can be initialised before any code
  // runs.
  static constinit INT_THRESHOLD limit(12);
  limit = 13;
  EXPECT_EQ(limit, 13);
  EXPECT_EQ(find_parameter(""), nullptr);
}

// It lies outside the test because the callback captures nothing.
int last_seen = 0;

TEST(ParameterTest, CallbacksSeeEachChangeUntilTheyAreRemoved) {
  INT_THRESHOLD number("test_number", 3);
  const auto callback = [](INT_THRESHOLD& changed) { last_seen = changed; };
  number.add_callback(callback);
  number = 4;
  EXPECT_EQ(last_seen, 4);
  set_parameter("test_number", "5");
  EXPECT_EQ(last_seen, 5);
  number.remove_callback(callback);
  number = 6;
  EXPECT_EQ(last_seen, 5);
}

}  // namespace
}  // namespace tevk
