/*
 * Looks up scores by walking flattened decision trees, and reads, checks and writes these trees.
 * dimtree_prepare has to succeed between filling a tree and looking it up: it derives the shares
 * that split a cell into digits, and checks the nodes so that walks can do without bounds checks.
 * A lookup picks a root by the first index, steps from node to node by one digit each, and goes on
 * in a subtree as long as the word it ends on names one. Reading prepares each tree, nested ones
 * included.
 */
#include "engine/chop/dim_tree.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <type_traits>

#include "host/base/bit_serial.h"
#include "host/base/lanes.h"

namespace tevk {
namespace {

constexpr std::size_t kMostFeatures = 32;
constexpr int kDeepestSubtree = 8;

// Widths of the stored form, in bits
constexpr int kRealBits = 64;
constexpr int kWordBits = 32;
constexpr int kPlaceBits = 24;
constexpr int kCountBits = 15;

/// What a cell has for a feature.
class CellDigits {
 public:
  /// The half keeps rounding from bringing a whole number below itself.
  CellDigits(const DIM_TREE& tree, int cell)
      : shares_(tree.cell_shares.data()),
        radices_(tree.radices.data()),
        middle_(std::clamp(cell, 0, tree.cell_count - 1) + 0.5) {}

  /// Worked out when a node asks: a way through the tree tests few of the features.
  int operator[](uint32_t feature) const {
    // The first count numbers the cell's group by this feature and those before it; taking away
    // the coarser count times the radix leaves the digit. With radices 3 and 4 the shares are 0,
    // 1/4 and 1, so cell 7, taken as 7.5, gives 1 - 0 = 1 for feature 0 and 7 - 1 * 4 = 3 for
    // feature 1.
    return count(shares_[feature + 1]) - count(shares_[feature]) * radices_[feature];
  }

 private:
  int count(double share) const { return static_cast<int>(middle_ * share); }

  const double* shares_;
  const int32_t* radices_;
  double middle_;
};

/// The end of the way through one tree; 0 in a tree without roots.
template <class Digits>
uint32_t walk(const DIM_TREE& tree, int index, const Digits& digits) {
  if (tree.roots.empty()) return 0;
  const bool has_root = index >= 0 && index < static_cast<int>(tree.roots.size());
  // An index that is negative or past the end falls back on the default root.
  const uint32_t* const own = tree.pool.data() + tree.roots[has_root ? index : tree.default_root];
  // Where nodes are the same, those of the default root lead the way: they stay at hand, those of all roots don't.
  const uint32_t* const nodes = tree.has_like_roots ? tree.pool.data() + tree.roots[tree.default_root] : own;
  uint32_t place = 0;
  do {
    // Behind the feature's number stand the words for its values, so value 0 is one place on.
    // Places count from the root, which lets a place found in the leading nodes pick the score
    // from the index's own ones.
    place += 1 + digits[nodes[place]];
    if (nodes[place] & kDimLeaf) return own[place];
    place = nodes[place] & kDimValue;
  } while (true);
}

/// For each word from a root on, the bits that lead through its nodes: all of a feature and of another node's place, of
/// scores only what tells them apart from these. Nothing when the nodes aren't sound: they must lead forward, to places
/// inside the pool and features that there are.
std::optional<std::vector<uint32_t>> leading_bits(const DIM_TREE& tree, uint32_t root) {
  std::vector<uint32_t> bits;
  std::vector<bool> is_known;
  std::vector<uint32_t> open = {0};
  while (!open.empty()) {
    const uint32_t place = open.back();
    open.pop_back();
    const std::size_t node = std::size_t{root} + place;
    if (node >= tree.pool.size() || tree.pool[node] >= tree.radices.size()) return {};
    const auto values = static_cast<std::size_t>(tree.radices[tree.pool[node]]);
    // The node's last word must still lie in the pool.
    if (values >= tree.pool.size() - node) return {};
    if (place + values >= bits.size()) bits.resize(place + values + 1), is_known.resize(bits.size());
    // Several words may lead to the same node, which is expanded once.
    if (is_known[place]) continue;
    is_known[place] = true;
    bits[place] = ~uint32_t{0};
    for (std::size_t i = 1; i <= values; ++i) {
      const uint32_t word = tree.pool[node + i], value = word & kDimValue;
      if (word & kDimLeaf) {
        if ((word & kDimSubtree) && value >= tree.subtrees.size()) return {};
        // The bits of the score stay 0, so leaves 0x80000005 and 0x80000007 compare as equal under
        // this mask.
        bits[place + i] |= kDimLeaf | kDimSubtree;
      } else {
        // Places that grow with each step rule out circles, so the endless loop in walk comes to a
        // leaf.
        if (value <= place) return {};
        bits[place + i] = ~uint32_t{0};
        open.push_back(value);
      }
    }
  }
  return bits;
}

/// Those of keys whose digits are the features of the tree's cells.
TREE_KEY::Digits key_radices(const DIM_TREE& tree, double cells) {
  TREE_KEY::Digits radices{};
  // Digits serve directly if no subtree needs a second walk, the cells fill the whole product so
  // that none is clamped, and a slot of the array is left over. The radices must not be empty
  // here, as the maximum of nothing is undefined; dimtree_prepare tests that first.
  const bool has_digits = tree.subtrees.empty() && tree.cell_count == cells && tree.radices.size() < radices.size() &&
                          std::ranges::max(tree.radices) <= UINT8_MAX;
  if (has_digits) {
    std::ranges::copy(tree.radices, radices.begin());
  } else {
    radices.fill(UINT8_MAX);  // no key has so many digits
  }
  return radices;
}

/// Whether another root leads through the same nodes.
bool is_like(const DIM_TREE& tree, uint32_t root, uint32_t other, std::span<const uint32_t> leading_bits) {
  if (root == other) return true;
  // The other root may lie near or past the end of the pool; std::min keeps the unsigned
  // difference from wrapping.
  if (leading_bits.size() > tree.pool.size() - std::min<std::size_t>(other, tree.pool.size())) return false;
  const uint32_t *const a = &tree.pool[root], *const b = &tree.pool[other];
  const auto lanes_of = [](const uint32_t* words) { return load_lanes(reinterpret_cast<const int32_t*>(words)); };
  WideLanes differing{};
  std::size_t i = 0;
  for (; i + kWideLaneCount <= leading_bits.size(); i += kWideLaneCount)
    differing |= (lanes_of(a + i) ^ lanes_of(b + i)) & lanes_of(&leading_bits[i]);
  // Words left over after the last full group are gathered in lane 0, so one test of the lanes
  // covers both loops.
  for (; i < leading_bits.size(); ++i) differing[0] |= static_cast<int32_t>((a[i] ^ b[i]) & leading_bits[i]);
  return (differing[0] | differing[1] | differing[2] | differing[3]) == 0;
}

/// Numbers of one width; false when the file is too short for them.
template <class Number>
bool read_numbers(std::vector<Number>& numbers, std::size_t count, int width, BIT_SERIAL& file) {
  // Tested before reserving, so that a wrong count in a short file can't ask for a huge
  // allocation.
  if (count * width > file.bits_left()) return false;
  numbers.reserve(count);
  if constexpr (std::is_same_v<Number, uint32_t>) {
    // Piece by piece, as a vector that is resized clears its megabytes first.
    std::array<uint32_t, 1024> piece;
    while (width == kWordBits && numbers.size() < count) {
      const std::span words = std::span(piece).first(std::min(piece.size(), count - numbers.size()));
      file.read_words(words);
      numbers.insert(numbers.end(), words.begin(), words.end());
    }
  }
  while (numbers.size() < count) numbers.push_back(static_cast<Number>(file.read_bits(width)));
  return true;
}

bool read_tree(DIM_TREE& tree, BIT_SERIAL& file, int depth);

bool read_subtrees(DIM_TREE& tree, BIT_SERIAL& file, int depth) {
  const uint32_t count = file.read_bits(kCountBits);
  // The outermost tree has depth 0; one at depth 8 is still read but may have no subtrees, which
  // bounds the recursion.
  if (count > 0 && depth == kDeepestSubtree) return false;
  for (uint32_t i = 0; i < count; ++i) {
    // The reference stays valid below, as the nested call adds to the subtree's own vector and not
    // to this one.
    DIM_SUBTREE& subtree = tree.subtrees.emplace_back();
    subtree.owner_root = file.read_bits(kCountBits);
    subtree.owner_score = static_cast<int32_t>(file.read_bits(kWordBits));
    subtree.owner_word = file.read_bits(kPlaceBits);
    if (!read_tree(subtree.tree, file, depth + 1)) return false;
  }
  return true;
}

// Takes the fields in the order in which dimtree_write puts them; the number of roots stands
// before the pool, the roots behind it. A short read is looked for at the end, before
// dimtree_prepare judges the numbers.
bool read_tree(DIM_TREE& tree, BIT_SERIAL& file, int depth) {
  file.read_bytes(&tree.value, kRealBits);
  tree.cell_count = static_cast<int32_t>(file.read_bits(kWordBits));
  const uint32_t feature_count = file.read_bits(kCountBits);
  if (feature_count > kMostFeatures || !read_numbers(tree.radices, feature_count, kCountBits, file)) return false;
  const uint32_t root_count = file.read_bits(kCountBits);
  if (!read_numbers(tree.pool, file.read_bits(kPlaceBits), kWordBits, file)) return false;
  tree.default_root = static_cast<int32_t>(file.read_bits(kCountBits));
  return read_numbers(tree.roots, root_count, kWordBits, file) && read_subtrees(tree, file, depth) &&
         !file.short_read() && dimtree_prepare(tree);
}

}  // namespace

// Defaulted here, where DIM_SUBTREE is complete; at the class itself it is only declared, as it
// holds a DIM_TREE in turn.
DIM_TREE::DIM_TREE() = default;
DIM_TREE::~DIM_TREE() = default;
DIM_TREE::DIM_TREE(DIM_TREE&&) noexcept = default;
DIM_TREE& DIM_TREE::operator=(DIM_TREE&&) noexcept = default;

// Builds one node whose feature has a single value, so that any cell is clamped to 0 and ends at
// the leaf in place 1. A score of -5 is stored as kDimLeaf | 5. A score above 0 would spill into
// the flag bits when negated.
DIM_TREE dimtree_of_score(int score) {
  DIM_TREE tree;
  tree.radices = {1};
  tree.cell_count = 1;
  tree.pool = {0, kDimLeaf | static_cast<uint32_t>(-score)};
  tree.roots = {0};
  dimtree_prepare(tree);
  return tree;
}

bool dimtree_prepare(DIM_TREE& tree) {
  if (tree.roots.empty()) return true;
  double cells = 1;
  tree.cell_shares.assign(tree.radices.size() + 1, 0);
  // Runs from the last feature to the first, with the product of the radices behind the current
  // one in cells: radices 3 and 4 store 1 and then 1/4, and leave 12. A double takes products that
  // would overflow an int.
  for (std::size_t feature = tree.radices.size(); feature-- > 0; cells *= tree.radices[feature]) {
    if (tree.radices[feature] < 1) return false;
    tree.cell_shares[feature + 1] = 1 / cells;
  }
  if (tree.radices.empty() || tree.cell_count < 1 || tree.cell_count > cells) return false;
  if (tree.default_root >= static_cast<int>(tree.roots.size())) return false;

  tree.key_radices = key_radices(tree, cells);
  const uint32_t common = tree.roots[tree.default_root];
  const auto common_bits = leading_bits(tree, common);
  if (!common_bits) return false;
  // The masks leave out the numbers of subtrees, so with subtrees each root is checked on its own.
  // Without them, a root that is like the common one is as sound as that one.
  tree.has_like_roots = tree.subtrees.empty() && std::ranges::all_of(tree.roots, [&](uint32_t root) {
                          return is_like(tree, common, root, *common_bits);
                        });
  return tree.has_like_roots ||
         std::ranges::all_of(tree.roots, [&](uint32_t root) { return leading_bits(tree, root).has_value(); });
}

int dimtree_lookup(const DIM_TREE& tree, int first_index, int cell, int second_index) {
  const DIM_TREE* at = &tree;
  uint32_t word = walk(*at, first_index, CellDigits(*at, cell));
  // The numbers of subtrees were checked by dimtree_prepare, so they serve as an index without a
  // test.
  for (int index = second_index; word & kDimSubtree; index = 0) {
    at = &at->subtrees[word & kDimValue].tree;
    word = walk(*at, index, CellDigits(*at, cell));
  }
  return -static_cast<int>(word & kDimValue);
}

int dimtree_lookup(const DIM_TREE& tree, int first_index, const TREE_KEY& key, int second_index) {
  // In a tree with roots, equal radices mean that there are no subtrees and that the features are
  // the key's digits, so one walk gives the score and the second index plays no part.
  if (key.radices != tree.key_radices) return dimtree_lookup(tree, first_index, key.number(), second_index);
  return -static_cast<int>(walk(tree, first_index, key.digits) & kDimValue);
}

bool dimtree_read(DIM_TREE& tree, BIT_SERIAL& file) {
  // read_numbers appends until a count is reached, so the vectors must start empty. The second
  // reset drops what a failed read left behind.
  tree = DIM_TREE();
  if (read_tree(tree, file, 0)) return true;
  tree = DIM_TREE();
  return false;
}

// What dimtree_prepare derives isn't stored, as reading works it out again. The numbers of
// features, roots and subtrees have to fit in 15 bits, that of pool words in 24.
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
