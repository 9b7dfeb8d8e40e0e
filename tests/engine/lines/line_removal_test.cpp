/*
 * Takes the rules out of drawn pages with separate_touching_lines and looks at the tree that is
 * left. SeparatedPage draws, traces and separates in its constructor, so a test starts from the
 * finished tree and searches it for regions of a type or for ink outside the rules. What touched a
 * rule must come loose from it, while grids and frames must turn into regions that hold their
 * letters.
 */
#include "engine/lines/line_removal.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

#include "engine/model/outlines/clump.h"
#include "tests/engine/decomp/traced_page.h"

namespace tevk {
namespace {

/// A page whose rules are removed.
struct SeparatedPage {
  explicit SeparatedPage(const std::function<void(TracedPage&)>& draw) : page(900, 900) {
    draw(page);
    root = &page.trace();
    separate_touching_lines(page.pixels(), root->children, {});
  }

  // Walks the subtree of the root and collects the nodes that meet the condition; regions and
  // characters are both built on it.
  std::vector<POLY_BASE*> nodes(const std::function<bool(const POLY_BASE&)>& condition) const {
    std::vector<POLY_BASE*> found;
    for_subtree<POLY_BASE>(*root, [&](POLY_BASE& node) {
      if (condition(node)) found.push_back(&node);
    });
    return found;
  }
  std::vector<POLY_BASE*> regions(REGION_TYPE type) const {
    // as_region gives null for a node that is no region, so it is tested before the type is read.
    return nodes([type](const POLY_BASE& node) { return as_region(&node) && as_region(&node)->region_type == type; });
  }
  /// Outlines of ink that belong to no rule.
  std::vector<POLY_BASE*> characters() const {
    return nodes([](const POLY_BASE& node) {
      return node.kind == POLYT_STEP && node.area > 0 && !node.test_flag(NodeFlag::line_part);
    });
  }

  TracedPage page;
  POLY_REGN* root;
};

TEST(LineRemovalTest, WhatTouchesARuleBecomesAnOutlineOfItsOwn) {
  // The rule fills rows 400 to 403. A stem on it or below it keeps just its own pixels, 20 * 60 =
  // 1200 or 20 * 56 = 1120. Where ink goes on across the rule, the shared rows count as the
  // character's: 20 * 100 = 2000 for the stem, 500 + 500 + 30 * 15 = 1450 for the bowl.
  const struct {
    const char* what;
    std::vector<I2BOX> ink;  // besides the rule
    I2BOX character;
    int area;
  } cases[] = {
      {"stem on the rule", {{400, 340, 420, 400}}, {400, 340, 420, 400}, 1200},
      {"stem below the rule", {{400, 404, 420, 460}}, {400, 404, 420, 460}, 1120},
      {"stem through the rule", {{400, 340, 420, 440}}, {400, 340, 420, 440}, 2000},
      {"bowl that dips into the rule",
       {{400, 350, 410, 400}, {440, 350, 450, 400}, {410, 392, 440, 407}},
       {400, 350, 450, 407},
       1450},
  };
  for (const auto& [what, ink, character, area] : cases) {
    const SeparatedPage page([&ink](TracedPage& drawn) {
      drawn.ink(150, 400, 600, 4);
      for (const I2BOX& box : ink) drawn.ink(box.left, box.top, box.width(), box.height());
    });
    ASSERT_EQ(page.root->rule_lines.size(), 1U) << what;
    const CLUMP& rule = *page.root->rule_lines.front();
    EXPECT_EQ(rule.kind, ClumpKind::row) << what;
    EXPECT_NEAR(rule.thickness, 4, 1) << what;
    EXPECT_NEAR(rule.length, 600, 6) << what;
    const auto found = page.characters();
    ASSERT_EQ(found.size(), 1U) << what;
    // The cut may be off by a pixel on each side, and the area by a twentieth, such as 60 of 1200.
    I2BOX frame = character;
    frame.outset(1, 1);
    EXPECT_TRUE(frame.contains(found[0]->box)) << what;
    EXPECT_NEAR(found[0]->area, area, area / 20) << what;
  }
}

TEST(LineRemovalTest, GridsBecomeTablesOfCells) {
  const SeparatedPage page([](TracedPage& drawn) {
    // Three rules each way enclose two by two cells. They are 604 and 404 long, not 600 and 400,
    // to reach across the thickness of the last rule.
    for (int i = 0; i < 3; ++i) {
      drawn.ink(150, 200 + 200 * i, 604, 4);
      drawn.ink(150 + 300 * i, 200, 4, 404);
    }
    drawn.ink(250, 280, 20, 30);  // a letter in the first cell
  });
  const auto tables = page.regions(CONT_TABLE_REGN);
  ASSERT_EQ(tables.size(), 1U);
  const auto cells = page.regions(CELL_REGN);
  ASSERT_EQ(cells.size(), 4U);
  for (const POLY_BASE* cell : cells) EXPECT_EQ(cell->parent, tables[0]);
  const auto letters = page.characters();
  ASSERT_EQ(letters.size(), 1U);
  EXPECT_TRUE(std::ranges::find(cells, letters[0]->parent) != cells.end());
}

TEST(LineRemovalTest, AFrameHoldsItsText) {
  const SeparatedPage page([](TracedPage& drawn) {
    drawn.frame(150, 200, 600, 300, 4);
    for (int i = 0; i < 5; ++i) drawn.ink(300 + 30 * i, 300, 20, 30);
  });
  const auto boxes = page.regions(BOX_REGN);
  ASSERT_EQ(boxes.size(), 1U);
  // The frame itself must not count as a character, or there would be six.
  EXPECT_EQ(page.characters().size(), 5U);
  for (const POLY_BASE* letter : page.characters()) EXPECT_EQ(letter->parent, boxes[0]);
}

TEST(LineRemovalTest, DeepNestingEnds) {
  const SeparatedPage page([](TracedPage& drawn) {
    // Frames 2 thick with 2 white pixels between them, down to one 20 pixels wide at 440. The test
    // asks just that the separation comes to an end and leaves something in the tree.
    for (int i = 0; i < 110; ++i) drawn.frame(4 + 4 * i, 4 + 4 * i, 892 - 8 * i, 892 - 8 * i, 2);
  });
  EXPECT_FALSE(page.root->children.empty());
}

}  // namespace
}  // namespace tevk
