/*
 * Checks two passes over hand-built trees: one drops specks once a page holds too many, the other
 * tags small outlines by the straightness of their sides. The lists own the pages, so each tree is
 * deleted after its checks.
 */
#include "engine/decomp/outlines/small_outlines.h"

#include <gtest/gtest.h>

#include "tests/engine/decomp/region_trees.h"

namespace tevk {
namespace {

TEST(SmallOutlinesTest, APageCoveredWithSpecksLosesThem) {
  // 100 x 100 pixels may have 199 specks.
  const struct {
    int specks;
    // The block and the rule stay in both cases: 198 + 2 = 200 children, or 2 when the specks go.
    std::size_t left;
  } cases[] = {{198, 200}, {200, 2}};
  for (const auto& [specks, left] : cases) {
    DLIST<POLY_BASE> tree;
    POLY_REGN* page = new POLY_REGN;
    page->set_box({0, 0, 100, 100});
    tree.append_at_end(page);
    add_outline(*page, {50, 50, 70, 70});
    for (int i = 0; i < specks; ++i) add_outline(*page, {5, 5, 6, 7});
    POLY_STEP& rule = add_outline(*page, {10, 0, 12, 1});
    // At 2 x 1 pixels the rule is as small as a speck; this flag is what sets it apart.
    rule.set_flag(NodeFlag::line_part, true);

    remove_specks(tree, {100, 100});
    EXPECT_EQ(page->children.size(), left) << specks;
    EXPECT_EQ(page->children.back(), &rule);
    delete_poly_list(tree);
  }
}

TEST(SmallOutlinesTest, DotsCountAsFairlyStraight) {
  DLIST<POLY_BASE> tree;
  POLY_REGN* page = new POLY_REGN;
  page->set_box({0, 0, 100, 100});
  tree.append_at_end(page);
  POLY_STEP& ring = add_outline(*page, {0, 0, 50, 15});
  POLY_STEP& dot = add_outline(ring, {5, 5, 9, 9});
  // A third level, so that the dot is tagged although it has a child of its own.
  POLY_STEP& hole = add_outline(dot, {6, 6, 7, 7});
  POLY_STEP& straight = add_outline(ring, {12, 5, 16, 9}, 2);
  tag_small_outlines(tree);
  EXPECT_EQ(ring.get_tag(), 0);
  EXPECT_EQ(dot.get_tag(), 1);
  EXPECT_EQ(hole.get_tag(), 0);
  EXPECT_EQ(straight.get_tag(), 2);
  delete_poly_list(tree);
}

}  // namespace
}  // namespace tevk
