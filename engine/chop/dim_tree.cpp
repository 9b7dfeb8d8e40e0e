#include "engine/chop/dim_tree.h"

#include <algorithm>
#include <array>
#include <limits>
#include <type_traits>

#include "host/base/bit_serial.h"

namespace tevk {
namespace {

constexpr std::size_t kMostFeatures = 32;
constexpr int kDeepestSubtree = 8;

// Widths of the stored form, in bits
constexpr int kRealBits = 64;
constexpr int kWordBits = 32;
constexpr int kPlaceBits = 24;
constexpr int kCountBits = 15;

/// The end of the way through one tree; 0 in a tree without roots.
uint32_t walk(const DIM_TREE& tree, int index, int cell) {
  if (tree.roots.empty()) return 0;
  const bool has_root = index >= 0 && index < static_cast<int>(tree.roots.size());
  const uint32_t* const nodes = tree.pool.data() + tree.roots[has_root ? index : tree.default_root];

  cell = std::clamp(cell, 0, tree.cell_count - 1);
  std::array<int32_t, kMostFeatures> digits;
  for (std::size_t feature = tree.radices.size() - 1; feature > 0; --feature) {
    digits[feature] = cell % tree.radices[feature];
    cell /= tree.radices[feature];
  }
  digits[0] = cell;

  uint32_t word = 0;
  do {
    const uint32_t* const node = nodes + (word & kDimValue);
    word = node[1 + digits[node[0]]];
  } while (!(word & kDimLeaf));
  return word;
}

/// Nodes must lead forward, to places inside the pool and features that there are, and belong to one root.
class NodeCheck {
 public:
  explicit NodeCheck(const DIM_TREE& tree) : tree_(tree), root_of_node_(tree.pool.size(), kNoRoot) {}

  bool is_sound(uint32_t root) {
    open_.assign(1, 0);
    while (!open_.empty()) {
      const uint32_t place = open_.back();
      open_.pop_back();
      if (!check_node(root, place)) return false;
    }
    return true;
  }

 private:
  static constexpr uint32_t kNoRoot = std::numeric_limits<uint32_t>::max();

  bool check_node(uint32_t root, uint32_t place) {
    const std::size_t node = std::size_t{root} + place;
    if (node >= tree_.pool.size()) return false;
    if (root_of_node_[node] != kNoRoot) return root_of_node_[node] == root;
    root_of_node_[node] = root;
    const uint32_t feature = tree_.pool[node];
    if (feature >= tree_.radices.size()) return false;
    const auto values = static_cast<std::size_t>(tree_.radices[feature]);
    if (values >= tree_.pool.size() - node) return false;
    for (std::size_t i = node + 1; i <= node + values; ++i) {
      const uint32_t word = tree_.pool[i];
      const uint32_t value = word & kDimValue;
      if (!(word & kDimLeaf)) {
        if (value <= place) return false;
        open_.push_back(value);
      } else if ((word & kDimSubtree) && value >= tree_.subtrees.size()) {
        return false;
      }
    }
    return true;
  }

  const DIM_TREE& tree_;
  std::vector<uint32_t> root_of_node_;
  std::vector<uint32_t> open_;
};

bool is_sound(const DIM_TREE& tree) {
  if (tree.roots.empty()) return true;
  int64_t cells = 1;
  for (const int32_t radix : tree.radices) {
    if (radix < 1) return false;
    cells = std::min<int64_t>(cells * radix, std::numeric_limits<int32_t>::max());
  }
  if (tree.radices.empty() || tree.cell_count < 1 || tree.cell_count > cells) return false;
  if (tree.default_root >= static_cast<int>(tree.roots.size())) return false;
  NodeCheck nodes(tree);
  return std::ranges::all_of(tree.roots, [&](uint32_t root) { return nodes.is_sound(root); });
}

/// Numbers of one width; false when the file is too short for them.
template <class Number>
bool read_numbers(std::vector<Number>& numbers, std::size_t count, int width, BIT_SERIAL& file) {
  if (count * width > file.bits_left()) return false;
  numbers.resize(count);
  if constexpr (std::is_same_v<Number, uint32_t>) {
    if (width == kWordBits) {
      file.read_words(numbers);
      return true;
    }
  }
  for (Number& number : numbers) number = static_cast<Number>(file.read_bits(width));
  return true;
}

bool read_tree(DIM_TREE& tree, BIT_SERIAL& file, int depth);

bool read_subtrees(DIM_TREE& tree, BIT_SERIAL& file, int depth) {
  const uint32_t count = file.read_bits(kCountBits);
  if (count > 0 && depth == kDeepestSubtree) return false;
  for (uint32_t i = 0; i < count; ++i) {
    DIM_SUBTREE& subtree = tree.subtrees.emplace_back();
    subtree.owner_root = file.read_bits(kCountBits);
    subtree.owner_score = static_cast<int32_t>(file.read_bits(kWordBits));
    subtree.owner_word = file.read_bits(kPlaceBits);
    if (!read_tree(subtree.tree, file, depth + 1)) return false;
  }
  return true;
}

bool read_tree(DIM_TREE& tree, BIT_SERIAL& file, int depth) {
  file.read_bytes(&tree.value, kRealBits);
  tree.cell_count = static_cast<int32_t>(file.read_bits(kWordBits));
  const uint32_t feature_count = file.read_bits(kCountBits);
  if (feature_count > kMostFeatures || !read_numbers(tree.radices, feature_count, kCountBits, file)) return false;
  const uint32_t root_count = file.read_bits(kCountBits);
  if (!read_numbers(tree.pool, file.read_bits(kPlaceBits), kWordBits, file)) return false;
  tree.default_root = static_cast<int32_t>(file.read_bits(kCountBits));
  return read_numbers(tree.roots, root_count, kWordBits, file) && read_subtrees(tree, file, depth) &&
         !file.short_read() && is_sound(tree);
}

}  // namespace

DIM_TREE::DIM_TREE() = default;
DIM_TREE::~DIM_TREE() = default;
DIM_TREE::DIM_TREE(DIM_TREE&&) noexcept = default;
DIM_TREE& DIM_TREE::operator=(DIM_TREE&&) noexcept = default;

DIM_TREE dimtree_of_score(int score) {
  DIM_TREE tree;
  tree.radices = {1};
  tree.cell_count = 1;
  tree.pool = {0, kDimLeaf | static_cast<uint32_t>(-score)};
  tree.roots = {0};
  return tree;
}

int dimtree_lookup(const DIM_TREE& tree, int first_index, int cell, int second_index) {
  const DIM_TREE* at = &tree;
  uint32_t word = walk(*at, first_index, cell);
  for (int index = second_index; word & kDimSubtree; index = 0) {
    at = &at->subtrees[word & kDimValue].tree;
    word = walk(*at, index, cell);
  }
  return -static_cast<int>(word & kDimValue);
}

bool dimtree_read(DIM_TREE& tree, BIT_SERIAL& file) {
  tree = DIM_TREE();
  if (read_tree(tree, file, 0)) return true;
  tree = DIM_TREE();
  return false;
}

void dimtree_write(const DIM_TREE& tree, BIT_SERIAL& file) {
  file.write_bytes(&tree.value, kRealBits);
  file.write_bits(static_cast<uint32_t>(tree.cell_count), kWordBits);
  file.write_bits(static_cast<uint32_t>(tree.radices.size()), kCountBits);
  for (const int32_t radix : tree.radices) file.write_bits(static_cast<uint32_t>(radix), kCountBits);
  file.write_bits(static_cast<uint32_t>(tree.roots.size()), kCountBits);
  file.write_bits(static_cast<uint32_t>(tree.pool.size()), kPlaceBits);
  for (const uint32_t word : tree.pool) file.write_bits(word, kWordBits);
  file.write_bits(static_cast<uint32_t>(tree.default_root), kCountBits);
  for (const uint32_t root : tree.roots) file.write_bits(root, kWordBits);
  file.write_bits(static_cast<uint32_t>(tree.subtrees.size()), kCountBits);
  for (const DIM_SUBTREE& subtree : tree.subtrees) {
    file.write_bits(subtree.owner_root, kCountBits);
    file.write_bits(static_cast<uint32_t>(subtree.owner_score), kWordBits);
    file.write_bits(subtree.owner_word, kPlaceBits);
    dimtree_write(subtree.tree, file);
  }
}

}  // namespace tevk
