/*
 * Checks how build_regions turns a traced page into regions. A test draws on page_, traces it,
 * marks letters as clumps and then builds; the order matters, since marking needs traced outlines
 * and building looks at the marks. Outlines are picked before the build and their regions found
 * afterwards through the outline each region owns.
 */
#include "engine/decomp/region_building.h"

#include <gtest/gtest.h>

#include "engine/decomp/decomposition_run.h"
#include "tests/engine/decomp/region_trees.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

/// Outlines are clumps once they are marked as such; nothing else is looked for.
class RegionBuildingTest : public testing::Test {
 protected:
  void build() {
    // The run keeps just a pointer to these pixels, so they have to live until build_regions
    // returns.
    const PIXELS image = page_.pixels();
    DecompositionRun run;
    run.image = &image;
    build_regions(run, page_.tree);
  }

  POLY_STEP& clump_at(int x, int y) {
    POLY_STEP& outline = page_.at(x, y);
    outline.set_flag(NodeFlag::clump, true);
    return outline;
  }

  /// The region that took an outline's place.
  const POLY_REGN& region_of(const POLY_BASE& outline) {
    const POLY_REGN* found = nullptr;
    for_subtree<const POLY_BASE>(*page_.tree.front(), [&](const POLY_BASE& node) {
      const POLY_REGN* region = as_region(&node);
      // A region keeps the outline it replaced, so references taken before the build still
      // identify it.
      if (region && region->owned_node.get() == &outline) found = region;
    });
    if (!found) throw std::logic_error("no region took its place");
    return *found;
  }

  TracedPage page_{1000, 800};
};

TEST_F(RegionBuildingTest, FramesBecomeBoxesAndOtherShapesContainers) {
  page_.frame(50, 50, 400, 300, 4);
  page_.frame(500, 50, 400, 300, 4);
  // Hangs from the frame's upper side down to y = 250, so the white inside becomes a U with more
  // than four sides.
  page_.ink(650, 50, 100, 200);
  for (int x : {100, 550}) page_.ink(x, 100, 30, 30);
  page_.trace();
  const POLY_BASE* frame = clump_at(100, 100).parent;
  const POLY_BASE* bay = clump_at(550, 100).parent;
  build();
  EXPECT_EQ(region_of(*frame).region_type, BOX_REGN);
  // The box is the white inside, not the outer edge: 50 + 4 = 54, 450 - 4 = 446 and 350 - 4 = 346.
  EXPECT_EQ(region_of(*frame).as_rectangle(), I2BOX(54, 54, 446, 346));
  EXPECT_NE(region_of(*bay).region_type, BOX_REGN);
  EXPECT_GT(region_of(*bay).step_count, 4);
}

TEST_F(RegionBuildingTest, ADarkPageTakesInWhatStandsAtItsEdge) {
  page_.ink(0, 0, 1000, 800);
  page_.paper(300, 300, 30, 30);
  // This white bay is open to the page's left edge, so the black letter in it is not enclosed by
  // the dark outline.
  page_.paper(0, 200, 50, 50);
  page_.ink(10, 210, 30, 30);
  page_.trace();
  const POLY_STEP& white_letter = clump_at(300, 300);
  const POLY_STEP& black_letter = clump_at(10, 210);
  // Taken before the build, which may give the letter another parent.
  const POLY_BASE* dark = white_letter.parent;
  build();
  const POLY_REGN& box = region_of(*dark);
  EXPECT_EQ(box.region_type, BOX_REGN);
  EXPECT_EQ(box.as_rectangle(), I2BOX(0, 0, 1000, 800));
  // Neither letter is left directly below the root, not even the one that stood in the bay.
  for (const POLY_STEP* letter : {&white_letter, &black_letter}) EXPECT_NE(letter->parent, page_.tree.front());
}

TEST_F(RegionBuildingTest, ClumpsKeepNothingButTheirHoles) {
  page_.frame(50, 50, 100, 100, 20);
  page_.ink(90, 90, 10, 10);
  page_.trace();
  POLY_STEP& ring = clump_at(50, 50);
  POLY_STEP& dot = page_.at(90, 90);
  POLY_BASE& hole = *dot.parent;
  // The dot leaves the hole before the container takes it; otherwise two parents would list the
  // same node.
  hole.children.remove(&dot);
  add_region(hole, CONT_REGN, {80, 80, 120, 120}).add_child(&dot);
  build();
  EXPECT_EQ(hole.parent, &ring);
  // The container is gone again and the dot is back as the hole's one child.
  EXPECT_EQ(hole.children.size(), 1u);
  EXPECT_EQ(dot.parent, &hole);
}

}  // namespace
}  // namespace tevk
