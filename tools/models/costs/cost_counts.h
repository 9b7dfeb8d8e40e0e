#pragma once
// How often what a key of the model's trees tells was right.
#include <cstdint>
#include <cstdio>
#include <map>
#include <vector>

#include "engine/chop/tree_key.h"

namespace tevk {

struct OutcomeCount {
  int64_t right = 0;
  int64_t all = 0;

  void add(const OutcomeCount& more) {
    right += more.right;
    all += more.all;
  }
};

/// Everything that was counted for one tree.
struct TreeCounts {
  struct Key {
    int32_t class_id;
    int32_t number;
    auto operator<=>(const Key&) const = default;
  };
  std::vector<uint8_t> radices;
  std::map<Key, OutcomeCount> outcomes;
};

/// Widths of a class. The mean width of a region's characters is `kWidthUnit`.
constexpr int kWidthUnit = 1000;
struct WidthCount {
  int64_t count = 0;
  int64_t sum = 0;
  int64_t squares = 0;
};

/// The trees of the model, by their group; those of words by the searches that have a say.
enum class TreeGroup : uint8_t { readings, lone_strokes, context, words };

/// Whole numbers only: pages may be counted in any order, by any number of processes.
class CostCounts {
 public:
  void add(TreeGroup group, int tree, int class_id, const TREE_KEY& key, bool right);
  void add_width(int class_id, double width);
  void add(const CostCounts& more);

  /// Null for a tree that nothing was counted for.
  const TreeCounts* tree(TreeGroup group, int number) const;
  const std::map<int32_t, WidthCount>& widths() const { return widths_; }

  // Between processes
  bool write(std::FILE* file) const;
  bool read(std::FILE* file);

 private:
  std::map<int32_t, TreeCounts> trees_;
  std::map<int32_t, WidthCount> widths_;
};

}  // namespace tevk
