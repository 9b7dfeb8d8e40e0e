#pragma once
// Tables of scores over many small features. For each first index a tree tests one feature a node and ends in a score,
// or in a smaller tree for a second index.
#include <cstdint>
#include <vector>

#include "engine/chop/tree_key.h"

namespace tevk {

class BIT_SERIAL;
struct DIM_SUBTREE;

/// A node is the number of a feature and then a word for each value that it can have. Such a word is either the place
/// of another node, counted from the root, or one of these:
constexpr uint32_t kDimLeaf = 0x80000000;     // the low 30 bits are the score, negated
constexpr uint32_t kDimSubtree = 0x40000000;  // with kDimLeaf: they are the number of a subtree
constexpr uint32_t kDimValue = 0x3FFFFFFF;

class DIM_TREE {
 public:
  DIM_TREE();
  ~DIM_TREE();
  DIM_TREE(DIM_TREE&&) noexcept;
  DIM_TREE& operator=(DIM_TREE&&) noexcept;

  std::vector<int32_t> radices;  // how many values each feature has; a cell is a number in these digits
  int32_t cell_count = 0;        // cells above are read as the last one
  std::vector<uint32_t> pool;    // the nodes of all roots
  std::vector<uint32_t> roots;   // by first index: where in the pool its nodes begin
  int32_t default_root = 0;      // for an index without a root
  std::vector<DIM_SUBTREE> subtrees;
  double value = 0;  // goes with the tree through its file

  // `dimtree_prepare` works these out for lookups.
  std::vector<double> cell_shares;  // behind a 0 by feature: the share of a cell in those that have its value in common
  bool has_like_roots = false;      // they lead through the same nodes, and differ only in the scores
  TREE_KEY::Digits key_radices{};   // of the keys whose digits lead through it as they are
};

struct DIM_SUBTREE {
  DIM_TREE tree;
  // The word that refers to it, and the score that stood there before: what goes on building the tree needs them.
  uint32_t owner_root = 0;
  uint32_t owner_word = 0;
  int32_t owner_score = 0;
};

/// To be called for a tree that was made or changed, before it is looked up; false when it isn't sound.
bool dimtree_prepare(DIM_TREE& tree);
/// 0 for a tree without roots; scores are never above 0. The second index counts in the first subtree, 0 in those
/// below.
int dimtree_lookup(const DIM_TREE& tree, int first_index, int cell, int second_index = 0);
/// The same for the cell of a key, in less time.
int dimtree_lookup(const DIM_TREE& tree, int first_index, const TREE_KEY& key, int second_index = 0);
/// A tree that answers the same for everything.
DIM_TREE dimtree_of_score(int score);

/// False, and an empty tree, when the file ends too early or holds a tree that isn't sound.
bool dimtree_read(DIM_TREE& tree, BIT_SERIAL& file);
/// Failures show when the file is closed.
void dimtree_write(const DIM_TREE& tree, BIT_SERIAL& file);

}  // namespace tevk
