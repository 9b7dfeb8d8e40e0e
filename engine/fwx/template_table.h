#pragma once
// Compares a cell with many templates at once.
#include <vector>

#include "engine/fwx/cell_template.h"

namespace tevk {

/// Templates side by side, each with the distance below which a cell is near it.
class FWX_TEMPLATE_TABLE {
 public:
  void add(const FWX_TEMPLATE& bits, int limit);

  struct Near {
    int index;
    int distance;
  };
  /// The templates that are less than their limit and `slack` away from the cell, in their order.
  void find_near(const FWX_TEMPLATE& cell, int slack, std::vector<Near>& found) const;

 private:
  static constexpr int kAtOnce = 16;
  using Numbers = uint16_t __attribute__((vector_size(2 * kAtOnce)));
  struct alignas(32) Group {
    std::array<Numbers, kTemplateBlocks> blocks{};
    Numbers limits{};
  };
  std::vector<Group> groups_;
  int count_ = 0;
};

}  // namespace tevk
