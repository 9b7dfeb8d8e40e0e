/*
 * Checks outlines as nodes of a tree that owns its children. Adding or adopting children passes
 * boxes and depths up to the root, while sums, copies, moves and turns go down through the tree.
 * Further tests sort nodes by whether they lie inside a shape, which moves them from one list to
 * another. The lists here own what is left in them, so each node must end up in exactly one owner.
 */
#include "engine/model/outlines/outline_node.h"

#include <gtest/gtest.h>

#include "engine/model/regions/region.h"
#include "tests/engine/model/outlines/chains.h"

namespace tevk {
namespace {

/// The lower left corners' x of the nodes, in order.
std::vector<int> lefts(const DLIST<POLY_BASE>& nodes) {
  std::vector<int> x;
  for (const POLY_BASE* node : nodes) x.push_back(node->box.left);
  return x;
}

struct Nodes : DLIST<POLY_BASE> {
  Nodes() = default;
  Nodes(std::initializer_list<I2BOX> boxes) {
    for (const I2BOX& box : boxes) append_at_end(make_rectangle(box).release());
  }
  // Deletes what the list still holds at the end. Nodes that were adopted or taken have left it
  // and belong to their new owner.
  ~Nodes() { delete_poly_list(*this); }
};

TEST(OutlineNodeTest, BoxesAndDepthsGrowUpToTheRoot) {
  auto root = make_rectangle({0, 0, 10, 10});
  POLY_STEP* middle = make_rectangle({2, 2, 8, 8}).release();
  root->add_child(middle);
  EXPECT_EQ(root->depth, 1);
  Nodes leaves = {{20, 3, 25, 5}, {3, 3, 4, 4}};
  leaves.front()->add_child(make_rectangle({21, 4, 22, 5}).release());
  // Moves both leaves over at once. The first has a child, so middle reaches depth 2 and root 3,
  // and its right side at 25 widens the root's box.
  middle->adopt_children(leaves);
  EXPECT_TRUE(leaves.empty());
  EXPECT_EQ(middle->depth, 2);
  EXPECT_EQ(root->depth, 3);
  EXPECT_EQ(root->box, I2BOX(0, 0, 25, 10));
  // Takes in the direct child alone, 100 + 36, whereas the sum below goes through the whole tree.
  // Areas add up whatever the nesting.
  EXPECT_EQ(root->area_with_holes(), 136);
  EXPECT_EQ(root->area_sum(), 100 + 36 + 10 + 1 + 1);
  EXPECT_EQ(root->perimeter_sum(), 40 + 24 + 14 + 4 + 4);

  root->translate({5, -3});
  EXPECT_EQ(middle->children.front()->children.front()->start, I2COORD(26, 1));
}

TEST(OutlineNodeTest, WeighsHolesByTheRootOfTheirNumber) {
  auto root = make_rectangle({0, 0, 20, 20});
  for (int i = 0; i < 4; ++i) root->add_child(make_rectangle({3 * i, 5, 3 * i + 2, 7}).release());
  root->add_child(make_rectangle({1, 1, 2, 2}).release());
  // Four holes of perimeter 8 are divided by the root of 4, which gives 16. The pixel-sized hole
  // adds nothing to this value.
  EXPECT_EQ(root->hole_weighted_perimeter(), 80 + 4 * 8 / 2);
  EXPECT_EQ(root->weighted_perimeter(4), 80);
}

TEST(OutlineNodeTest, KeepsColoursApartFromPlainValues) {
  POLY_STEP node;
  EXPECT_EQ(node.get_color(), 256);
  for (int color : {0, 1, 255, 256, 257}) {
    node.set_color(color);
    EXPECT_EQ(node.get_color(), color);
    // A value out of range is ignored and the colour stays, whereas a depth out of range is moved
    // to the nearest limit.
    node.set_color(300);
    EXPECT_EQ(node.get_color(), color);
  }
  node.set_depth(-5);
  EXPECT_EQ(node.depth, 0);
  node.set_depth(300);
  EXPECT_EQ(node.depth, POLY_BASE::kMaxDepth);
}

TEST(OutlineNodeTest, AnyDepthOfNestingCanBeDeletedAndCopied) {
  auto root = make_chain({0, 0}, "SENW");
  POLY_BASE* last = root.get();
  for (int i = 0; i < 300000; ++i) {
    POLY_BASE* inner = make_chain({0, 0}, "SENW").release();
    // Appends to the bare list, without the upward update of add_child.
    last->children.append_at_end(inner);
    last = inner;
  }
  EXPECT_EQ(root->area_sum(), 300001);
  EXPECT_EQ(count_outline_nodes(root->children), 300000);
  POLY_STEP copy;
  copy.copy_from(*root);
  // Copying, turning, summing and deleting must not recurse per level, as 300000 nested calls
  // could exhaust the stack. Deletion is tried when root and copy go out of scope.
  copy.rotate_right({100, 100}, true);
  EXPECT_EQ(copy.area_sum(), 300001);
}

TEST(OutlineNodeTest, InteriorPointStaysOnTheOutlineOfARing) {
  auto square = make_rectangle({0, 0, 9, 9});
  EXPECT_EQ(square->interior_point(), I2COORD(4, 4));
  std::string arm(20, 'S'), foot(20, 'E');
  auto l_shape = make_chain({0, 0}, arm + foot + "NN" + std::string(18, 'W') + std::string(18, 'N') + "WW");
  I2COORD point = l_shape->interior_point();
  // The L is just 2 pixels thick, so its middle is paper. The point has to fall on the outline
  // instead, and asking twice must give the same one.
  EXPECT_EQ(l_shape->point_winding(point), kOnOutline);
  EXPECT_EQ(l_shape->interior_point(), point);
}

TEST(OutlineNodeTest, AncestorsFollowAnOutlineThatIsChanged) {
  POLY_REGN page, table;
  POLY_REGN* cell = new POLY_REGN;
  page.set_box({0, 0, 50, 50});
  table.set_box({10, 10, 20, 20});
  cell->set_box({12, 12, 15, 15});
  table.add_child(cell);
  cell->add_child(make_rectangle({13, 13, 14, 14}).release());
  // Links upwards without joining the page's children. Both regions live on the stack, so the page
  // must not own the table.
  table.parent = &page;
  const std::vector<I2COORD> moved = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
  table.set_flags(RegionFlag::keeps_box, true);
  cell->fit_box_to_children({60, 5}, moved);
  // Fitted anew from the child at 13 to 14 and the unit square at (60, 5), so the old left side at
  // 12 is given up.
  EXPECT_EQ(cell->box, I2BOX(13, 5, 61, 14));
  EXPECT_EQ(table.box, I2BOX(10, 10, 20, 20));
  table.set_flags(RegionFlag::keeps_box, false);
  cell->fit_box_to_children({60, 5}, moved);
  // Ancestors only grow to take in the cell: the table keeps its left side at 10, and the page
  // changes just its right side. With the flag set, the table kept its box.
  EXPECT_EQ(table.box, I2BOX(10, 5, 61, 20));
  EXPECT_EQ(page.box, I2BOX(0, 0, 61, 50));
}

TEST(ContainmentTest, TakesWhatLiesInside) {
  // A U: whatever stands between its arms is in its box, but not in it.
  std::string arm(20, 'S'), foot(30, 'E');
  auto u_shape = make_chain({0, 0}, arm + foot + std::string(20, 'N') + std::string(10, 'W') + std::string(10, 'S') +
                                        std::string(10, 'W') + std::string(10, 'N') + std::string(10, 'W'));
  const std::initializer_list<I2BOX> boxes = {
      {1, 1, 3, 3},     // inside
      {12, 2, 14, 4},   // between the arms
      {0, 5, 4, 8},     // inside, along the edge
      {10, 6, 13, 9},   // between the arms, along the edge
      {40, 1, 42, 3},   // outside
      {5, 14, 25, 18},  // inside, in the foot
      {0, 10, 10, 20},  // inside, along three edges
  };
  Nodes source(boxes), taken;
  u_shape->take_enclosed(source, taken);
  EXPECT_EQ(lefts(source), (std::vector<int>{12, 10, 40}));
  EXPECT_EQ(taken.size(), 4u);

  Nodes nested(boxes), inside;
  // The node given last stays where it is although it lies inside, so three are moved instead of
  // four.
  u_shape->nest_list(nested, inside, nested.front());
  EXPECT_EQ(lefts(nested), (std::vector<int>{1, 12, 10, 40}));
  EXPECT_EQ(inside.size(), 3u);

  ISLIST<POLY_BASE> pointers, found;
  for (POLY_BASE* node : nested) pointers.append_at_end(node);
  // These lists hold pointers to nodes that nested still owns, so moving an entry does not change
  // the owner.
  u_shape->take_enclosed_slist(pointers, found);
  EXPECT_EQ(pointers.size(), 3u);
  ASSERT_EQ(found.size(), 1u);
  EXPECT_EQ(found.front(), nested.front());
}

TEST(ContainmentTest, TheLastUndecidedNodeIsJudgedByMostOfItsPoints) {
  auto box = make_rectangle({0, 0, 20, 20});
  for (auto [right, taken] : {std::pair(26, true), {38, false}}) {
    // Both boxes have two corners inside. Up to 26, 10 of the 16 columns lie within the square,
    // and up to 38 just 10 of 28.
    Nodes source = {{10, 5, right, 7}}, out;
    box->take_enclosed(source, out);
    EXPECT_EQ(out.size(), taken ? 1u : 0u) << right;
  }
}

}  // namespace
}  // namespace tevk
