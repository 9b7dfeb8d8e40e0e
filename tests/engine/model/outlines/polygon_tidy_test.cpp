/*
 * Outlines are checked for faults, smoothed by levelling their teeth, and cut into boxes. The
 * methods belong together: validate names the first property that an outline lacks, simplify must
 * leave an outline that still passes it, and to_boxes turns such outlines into one box for each
 * band. Holes run in the opposite direction and have a negative area, so both directions occur in
 * the tables.
 */
#include <gtest/gtest.h>

#include "tests/engine/model/outlines/polygons.h"

namespace tevk {
namespace {

using Corners = std::vector<I2COORD>;

// Direction is not a fault, so the L passes as a hole too. A U is well formed but has two spans in
// its upper rows, which is reported separately.
TEST(PolygonTidyTest, FindsFaults) {
  struct {
    const char* shape;
    Corners corners;
    OutlineFault fault;
  } cases[] = {
      {"L", {{0, 0}, {0, 10}, {8, 10}, {8, 6}, {3, 6}, {3, 0}}, OutlineFault::none},
      {"L as a hole", {{0, 0}, {3, 0}, {3, 6}, {8, 6}, {8, 10}, {0, 10}}, OutlineFault::none},
      {"U", {{0, 0}, {0, 10}, {9, 10}, {9, 0}, {6, 0}, {6, 7}, {3, 7}, {3, 0}}, OutlineFault::several_spans},
      {"slanted side", {{0, 0}, {0, 10}, {9, 10}, {4, 0}}, OutlineFault::slanted_edge},
      {"figure of eight", {{0, -5}, {0, 10}, {10, 10}, {10, 20}, {5, 20}, {5, -5}}, OutlineFault::crossing},
      {"squares joined at a corner",
       {{0, 0}, {0, 5}, {5, 5}, {5, 10}, {10, 10}, {10, 5}, {5, 5}, {5, 0}},
       OutlineFault::gap},
  };
  for (const auto& c : cases) EXPECT_EQ(TestPolygon(c.corners).validate(), c.fault) << c.shape;

  POLY_VECT open;
  // The steps add up to (1,0), so the end misses the start by one column. Steps are given directly
  // because TestPolygon closes its outline by itself.
  open.set_steps({0, 0}, Corners{{0, 5}, {6, 0}, {0, -5}, {-5, 0}});
  EXPECT_EQ(open.validate(), OutlineFault::open);
}

// A bay is filled only up to the lower of its two rims. In the second case the rims are at y = 3
// and y = 0, so the floor at 5 rises to 3 and a step remains. For a hole, the wider part is cut
// back to the width of 3.
TEST(PolygonTidyTest, LevelsTeeth) {
  struct {
    const char* shape;
    Corners corners;
    Corners levelled;
  } cases[] = {
      {"bay in the top side",
       {{0, 0}, {0, 10}, {9, 10}, {9, 0}, {6, 0}, {6, 1}, {5, 1}, {5, 0}},
       {{0, 0}, {0, 10}, {9, 10}, {9, 0}}},
      {"bay between sides of two heights",
       {{0, 0}, {0, 10}, {9, 10}, {9, 3}, {6, 3}, {6, 5}, {4, 5}, {4, 0}},
       {{0, 0}, {0, 10}, {9, 10}, {9, 3}, {4, 3}, {4, 0}}},
      {"start within a side of the bay",
       {{3, 8}, {3, 6}, {6, 6}, {6, 12}, {9, 12}, {9, 0}, {0, 0}, {0, 10}, {3, 10}},
       {{3, 10}, {6, 10}, {6, 12}, {9, 12}, {9, 0}, {0, 0}, {0, 10}}},
      {"bays above each other",
       {{0, 0}, {0, 9}, {9, 9}, {9, 0}, {7, 0}, {7, 2}, {5, 2}, {5, 3}, {4, 3}, {4, 2}, {2, 2}, {2, 0}},
       {{0, 0}, {0, 9}, {9, 9}, {9, 0}}},
      {"hole of two widths", {{0, 0}, {3, 0}, {3, 6}, {8, 6}, {8, 10}, {0, 10}}, {{0, 0}, {3, 0}, {3, 6}, {0, 6}}},
  };
  for (const auto& c : cases) {
    TestPolygon outline(c.corners);
    outline.simplify();
    EXPECT_EQ(outline.area, TestPolygon(c.levelled).area) << c.shape;
    // Corners may be listed from another start, so shapes are compared by area: if both areas and
    // the shared area are equal, the shapes are the same.
    EXPECT_EQ(outline.overlaps(TestPolygon(c.levelled)), std::abs(outline.area)) << c.shape;
    // This relies on the order of the enumeration, in which several_spans comes before the real
    // faults.
    EXPECT_LE(outline.validate(), OutlineFault::several_spans) << c.shape;
  }
}

TEST(PolygonTidyTest, CoversBandsWithBoxes) {
  using Boxes = std::vector<I2BOX>;
  EXPECT_EQ(TestPolygon({{0, 0}, {0, 10}, {8, 10}, {8, 6}, {3, 6}, {3, 0}}).to_boxes(),
            (Boxes{{0, 0, 3, 6}, {0, 6, 8, 10}}));
  EXPECT_EQ(TestPolygon({{2, 3}, {2, 9}, {7, 9}, {7, 3}}).to_boxes(), (Boxes{{2, 3, 7, 9}}));
  POLY_VECT empty;
  empty.set_steps({4, 5}, {});
  // An outline without steps still gives one box, which is empty and lies at its start.
  EXPECT_EQ(empty.to_boxes(), (Boxes{{4, 5, 4, 5}}));
}

}  // namespace
}  // namespace tevk
