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
  static constexpr int kAtOnce = 256;
  static constexpr int kDistanceBits = 9;
  /// A bit for each of the templates that are compared at once.
  using Bits = uint64_t __attribute__((vector_size(kAtOnce / 8)));
  struct alignas(32) Group {
    std::array<Bits, kTemplatePixels> pixels{};  // of one block after the other
    std::array<Bits, kDistanceBits> limits{};    // from the lowest bit on
  };
  std::vector<Group> groups_;
  int count_ = 0;
};

}  // namespace tevk
