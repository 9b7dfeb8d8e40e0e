/*
 * Checks that OutlineStretches divides the steps of a chain without loss and that the box of a
 * stretch holds its steps.
 */
#include "engine/lines/edges/outline_stretches.h"

#include <gtest/gtest.h>

#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// A bar with teeth of 20 pixels below: stretches begin and end at any height of them.
std::string comb_path() {
  // A tooth takes 20 + 2 + 20 + 1 = 43 steps and moves 3 to the right; 30 teeth move 90, which the
  // 90 steps W take back.
  std::string path = "S";
  for (int tooth = 0; tooth < 30; ++tooth) path += std::string(20, 'S') + "EE" + std::string(20, 'N') + "E";
  return path + "N" + std::string(90, 'W');
}

TEST(OutlineStretchesTest, BoxesHoldTheirStepsAndAllStepsHaveOne) {
  const auto comb = make_chain({100, 100}, comb_path());
  // A remainder makes the last stretch shorter than the others, so the end of the chain is tested
  // too.
  ASSERT_NE(comb->step_count % OutlineStretches::kSteps, 0);
  const OutlineStretches stretches(*comb);
  std::string path;
  for (int i = 0; i < stretches.count(); ++i) {
    for (const ChainStep step : stretches.steps(i)) {
      EXPECT_TRUE(stretches.box(i).contains(I2COORD(step.x, step.y))) << "stretch " << i;
      path += "ENWS"[step.code];
    }
  }
  EXPECT_EQ(path, path_of(*comb));
}

TEST(OutlineStretchesTest, AStraightStretchTakesNoRoomBesideIt) {
  const auto rule = make_rectangle({0, 0, 640, 4});
  EXPECT_EQ(OutlineStretches(*rule).box(1), I2BOX(60, 4, 124, 4));
}

}  // namespace
}  // namespace tevk
