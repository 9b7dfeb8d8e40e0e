#include "engine/model/outlines/outline_distance_peak.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

TEST(OutlineDistanceTest, FindsTheDeepestInk) {
  const auto with_hole = make_rectangle({80, 20, 120, 60});  // which leaves 15 pixels on each side
  with_hole->add_child(make_rectangle({95, 35, 105, 45}).release());
  // The buffer is left as the next outline needs it, whatever its size.
  std::vector<uint8_t> buffer;
  EXPECT_EQ(outline_distance_peak(*make_rectangle({30, 20, 70, 61}), buffer), 20);
  EXPECT_EQ(outline_distance_peak(*make_rectangle({10, 10, 100, 11}), buffer), 1);
  EXPECT_EQ(outline_distance_peak(*with_hole, buffer), 8);
  EXPECT_EQ(outline_distance_peak(*make_rectangle({10, 20, 15, 25}), buffer), 3);
}

}  // namespace
}  // namespace tevk
