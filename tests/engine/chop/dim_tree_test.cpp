/*
 * Checks lookups in a DIM_TREE, before and after it is stored, and that damaged or shortened data
 * is refused. Most tests start from example, a small tree made by hand, and send it through
 * written and read. A tree made by hand is prepared, subtree first, before it is looked up; one
 * that was read is used as it is. The last test does the same for a class table, which holds such
 * a tree beside its classes.
 */
#include "engine/chop/dim_tree.h"

#include <gtest/gtest.h>

#include "engine/chop/class_table.h"
#include "host/base/bit_serial.h"

namespace tevk {
namespace {

// The score is stored with its sign turned, so leaf(-11) is the leaf flag with 11 below it. A
// positive score would spill into the upper bits.
constexpr uint32_t leaf(int score) { return kDimLeaf | static_cast<uint32_t>(-score); }

/// Two features with 2 and 3 values. The first root tests the second feature, then the first one; the second root is
/// one leaf for 0 and a subtree for 1.
DIM_TREE example() {
  DIM_TREE tree;
  tree.value = 2.5;
  tree.radices = {2, 3};
  tree.cell_count = 6;
  // A node is the number of a feature, then one word for each of its values: a leaf, a subtree or
  // the place of another node. Cell 3 has the digits 1 and 0 (3 = 1 * 3 + 0). The root at 0 tests
  // the second digit, 0, and leads to 4; the node there tests the first digit, 1, and gives -2.
  tree.pool = {1,         4,        leaf(-11),
               leaf(-12),                      // at 4: the first feature
               0,         leaf(-1), leaf(-2),  //
               0,         leaf(-5), kDimLeaf | kDimSubtree | 0};
  tree.roots = {0, 7};
  tree.default_root = 1;
  DIM_SUBTREE& subtree = tree.subtrees.emplace_back();
  subtree.owner_root = 1;
  // The second root starts at 7, so its word 2 is pool[9], the word that names subtree 0.
  subtree.owner_word = 2;
  subtree.owner_score = -9;
  subtree.tree.radices = {2, 3};
  subtree.tree.cell_count = 6;
  subtree.tree.pool = {1, leaf(-20), leaf(-21), leaf(-22), 1, leaf(-30), leaf(-31), leaf(-32)};
  subtree.tree.roots = {0, 4};
  dimtree_prepare(subtree.tree);
  dimtree_prepare(tree);
  return tree;
}

std::vector<uint8_t> written(const DIM_TREE& tree) {
  BIT_SERIAL file;
  file.create();
  dimtree_write(tree, file);
  return file.take_written();
}

bool read(DIM_TREE& tree, std::span<const uint8_t> bytes) {
  BIT_SERIAL file;
  file.open_array(bytes);
  return dimtree_read(tree, file);
}

TEST(DimTree, AnswersTheSameAfterStorage) {
  const DIM_TREE tree = example();
  DIM_TREE copy;
  ASSERT_TRUE(read(copy, written(tree)));
  EXPECT_EQ(copy.value, 2.5);
  struct Case {
    int first, cell, second, score;
  };
  // Cell 99 is taken as cell 5, whose second digit, 2, gives -12. In the last case index 2 has no
  // root, so root 1 serves; cell 4 has the digits 1 and 1 and leads into the subtree, where 7 has
  // no root either, and the first one gives -21.
  constexpr Case cases[] = {
      {0, 0, 0, -1},                    // digits 0, 0
      {0, 3, 0, -2},                    // 1, 0
      {0, 4, 0, -11},                   // 1, 1
      {0, 99, 0, -12},                  // the last cell
      {1, 2, 0, -5},   {1, 3, 0, -20},  // through the subtree
      {1, 5, 1, -32},                   // with its second root
      {-1, 0, 0, -5},                   // no root of its own
      {2, 4, 7, -21},                   // nor of the second index
  };
  for (const DIM_TREE* each : {&tree, &std::as_const(copy)})
    for (const auto& [first, cell, second, score] : cases)
      EXPECT_EQ(dimtree_lookup(*each, first, cell, second), score) << first << " " << cell << " " << second;
  EXPECT_EQ(dimtree_lookup(DIM_TREE(), 3, 5), 0);
}

TEST(DimTree, AnswersKeysAsItDoesTheirCells) {
  const auto expect_same = [](const DIM_TREE& tree, int first_radix, int second_radix) {
    for (int cell = 0; cell < first_radix * second_radix; ++cell) {
      // A key lists each digit with its radix, the first feature in front: cell 5 in radices 2 and
      // 3 is 1 of 2, then 2 of 3.
      const TREE_KEY key{{cell / second_radix, first_radix}, {cell % second_radix, second_radix}};
      EXPECT_EQ(dimtree_lookup(tree, 0, key), dimtree_lookup(tree, 0, cell)) << cell;
      EXPECT_EQ(dimtree_lookup(tree, 1, key, 1), dimtree_lookup(tree, 1, cell, 1)) << cell;
    }
  };
  expect_same(example(), 2, 3);
  const DIM_TREE plain = std::move(example().subtrees[0].tree);
  expect_same(plain, 2, 3);
  expect_same(plain, 3, 3);  // keys with other digits than the tree
}

TEST(DimTree, RefusesWhatALookupCouldNotWalk) {
  struct Damage {
    const char* what;
    void (*make)(DIM_TREE& tree);
  };
  // The circle sends the node at 4 back to the root at 0. With pool[7] = 1 a node of two values
  // becomes one of three and would need word 10, while the pool ends at 9.
  const Damage damages[] = {
      {"radix 0", [](DIM_TREE& tree) { tree.radices[0] = 0; }},
      {"more cells than digits tell", [](DIM_TREE& tree) { tree.cell_count = 7; }},
      {"unknown feature", [](DIM_TREE& tree) { tree.pool[4] = 2; }},
      {"child behind the pool", [](DIM_TREE& tree) { tree.pool[1] = 10; }},
      {"circle", [](DIM_TREE& tree) { tree.pool[5] = 0; }},
      {"node that reaches out of the pool", [](DIM_TREE& tree) { tree.pool[7] = 1; }},
      {"root behind the pool", [](DIM_TREE& tree) { tree.roots[1] = 10; }},
      {"no such default root", [](DIM_TREE& tree) { tree.default_root = 2; }},
      {"no such subtree", [](DIM_TREE& tree) { ++tree.pool[9]; }},
  };
  for (const auto& [what, make] : damages) {
    DIM_TREE tree = example();
    make(tree);
    // The copy starts as a complete tree, so that empty roots show that a failed read clears it.
    DIM_TREE copy = example();
    EXPECT_FALSE(read(copy, written(tree))) << what;
    EXPECT_TRUE(copy.roots.empty()) << what;
  }
  const std::vector<uint8_t> bytes = written(example());
  DIM_TREE copy;
  for (std::size_t size = 0; size + 1 < bytes.size(); ++size) EXPECT_FALSE(read(copy, std::span(bytes).first(size)));
}

TEST(ClassTable, ClassesWithoutARootUseTheDefaultOne) {
  CLASS_LOOKUP_TABLE table;
  classind_alloc(table.classes, 256);
  classind_find_or_add_char(table.classes, u'm');
  table.tree.radices = {1};
  table.tree.cell_count = 1;
  // Each root tests a feature with a single value, so roots 0, 1 and 2 give -1, -2 and -3 whatever
  // the cell.
  table.tree.pool = {0, leaf(-1), 0, leaf(-2), 0, leaf(-3)};
  table.tree.roots = {0, 2, 4};
  table.tree.default_root = 2;
  BIT_SERIAL file;
  file.create();
  classind_table_write(table, file);
  const std::vector<uint8_t> bytes = file.take_written();
  file.open_array(bytes);
  ASSERT_TRUE(classind_table_read(table, file));
  EXPECT_TRUE(table.ready);
  EXPECT_EQ(classind_table_lookup(table, 0, 0), -1);
  // Root 1 would give -2, but the table knows one class, so index 1 takes the default root, 2.
  EXPECT_EQ(classind_table_lookup(table, 1, 0), -3);  // a class that was added later
  // The table is ready from the first read, and a failed one must take that back.
  file.open_array(std::span(bytes).first(bytes.size() / 2));
  EXPECT_FALSE(classind_table_read(table, file));
  EXPECT_FALSE(table.ready);
}

}  // namespace
}  // namespace tevk
