/*
 * Checks how an open chain of steps is closed to an outline. line_steps turns a vector into single
 * steps, fit_bridge finds how far a bridge must move aside to clear the chain, and
 * connect_segments joins two partnered segments into the finished outline. The helper closed
 * builds such a pair from a path and gives the result back as a path.
 */
#include <gtest/gtest.h>

#include "engine/model/cuts/outline_bridge.h"
#include "engine/model/cuts/outline_segment.h"
#include "engine/params/recog.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

// A line and its reverse must pass the same points, or two outlines that share it from opposite
// ends would leave a gap or overlap. The way for (2,2) is ESES, so the one for (-2,-2) has to be
// NWNW: reversed, with each code flipped by ^ 2 into its opposite.
TEST(ChainClosingTest, LinesRunOverTheSamePointsBothWays) {
  EXPECT_EQ(line_steps({3, 1}), codes_from("EESE"));
  EXPECT_EQ(line_steps({3, -1}), codes_from("ENEE"));
  EXPECT_EQ(line_steps({1, 3}), codes_from("SESS"));
  EXPECT_EQ(line_steps({2, 2}), codes_from("ESES"));
  for (const I2COORD vector : {I2COORD(7, 3), I2COORD(-5, 11), I2COORD(0, 4), I2COORD(-6, -6), I2COORD()}) {
    const std::vector<uint8_t> way = line_steps(vector);
    std::vector<uint8_t> back = line_steps(-vector);
    I2COORD end;
    for (const uint8_t code : way) end += POLY_STEP::direction_vector(code);
    EXPECT_EQ(end, vector);
    std::ranges::reverse(back);
    for (uint8_t& code : back) code ^= 2;
    EXPECT_EQ(way, back);
  }
}

/// The path of the outline that a chain is closed to, from its start point; empty for none.
std::string closed(std::string_view path) {
  auto* body = new OUTLINE_SEGMENT;
  auto* end = new OUTLINE_SEGMENT;
  body->is_body = true;
  body->steps = codes_from(path);
  body->partner = end;
  end->partner = body;
  // The end lies where the steps lead: SSSEEENNN moves it by (3,0).
  for (const uint8_t code : body->steps) end->point += POLY_STEP::direction_vector(code);
  const std::unique_ptr<POLY_STEP> outline = connect_segments(end, body);
  return outline ? path_of(*outline) : "";
}

TEST(ChainClosingTest, BridgesKeepClearOfTheirChain) {
  // What lies behind the meeting point of bridge and chain is dropped. In the hooked case the
  // chain ends at (4,0) and the bridge back to (0,0) meets it at (2,0), so the tail NEES is lost
  // and WW closes the rest.
  const struct {
    const char* what;
    const char* chain;
    const char* outline;
  } cases[] = {
      {"straight", "SSSEEENNN", "SSSEEENNNWWW"},
      {"the end runs along the gap", "SSSEEENNNEE", "SSSEEENNNWWW"},
      {"the end hooks over the gap", "SSSSEENNNNNEES", "SSSSEENNNNWW"},
      {"the chain touches the gap from inside", "SSSSWSE", "WSEENW"},
      {"nothing is enclosed", "SSS", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(closed(c.chain), c.outline) << c.what;

  // A bridge beside the gap would run into the chain; without the check it does, and cuts off what lies there.
  const char* chain = "ESSSSSSWWWNNNEESWSE";
  EXPECT_EQ(closed(chain), "ESSSSSSWWWNNNEENNN");
  _polychop_check_fixcross = 0;
  EXPECT_EQ(closed(chain), "SWWWNNNEESWSEE");
  _polychop_check_fixcross = 1;
}

TEST(ChainClosingTest, NoBridgeLeadsFarRoundItsChain) {
  // The chain bulges to the left across the gap, so the bridge has to pass one column beyond it: 6
  // for a bulge of 5. For 500 that way is too long and the shift stays 0.
  for (const auto& [bulge, shift] : {std::pair(5, 6), {50, 51}, {500, 0}}) {
    const std::vector<uint8_t> steps = codes_from("S" + std::string(bulge, 'W') + "NNN" + std::string(bulge, 'E'));
    const BridgeFit fit = fit_bridge({0, 7}, {steps, true});
    EXPECT_EQ(fit.crossing, std::ssize(steps));
    EXPECT_EQ(fit.shift, shift) << bulge;
    // The same chain, met from its other end.
    const std::vector<uint8_t> back = codes_from(std::string(bulge, 'W') + "SSS" + std::string(bulge, 'E') + "N");
    EXPECT_EQ(fit_bridge({0, -7}, {back, false}).crossing, fit.crossing) << bulge;
  }
}

}  // namespace
}  // namespace tevk
