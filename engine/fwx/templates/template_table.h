#pragma once
// Compares a cell with many templates at once.
#include <vector>

#include "engine/fwx/templates/cell_template.h"

namespace tevk {

/// Templates side by side, each with the distance below which a cell is near it.
class FWX_TEMPLATE_TABLE {
 public:
  /// A bit for each size class, the first one lowest.
  using SizeClasses = uint16_t;
  /// Only cells of the given sizes are near the template.
  void add(const FWX_TEMPLATE& bits, int limit, SizeClasses sizes);

  struct Near {
    uint16_t index;
    uint8_t distance;
    uint8_t limit;
  };
  /// The templates that are less than their limit and `slack` away from the cell, in their order. A distance of `kFar`
  /// and more is never near.
  void find_near(const FWX_CELL_TEMPLATE& cell, int slack, std::vector<Near>& found) const;
  /// The same, one template after the other, for processors without wide vectors.
  void find_near_plainly(const FWX_CELL_TEMPLATE& cell, int slack, std::vector<Near>& found) const;

  static constexpr int kFar = 255;

 private:
  static constexpr int kAtOnce = 160;
  /// A byte for each of the templates that are compared at once.
  using Bytes = std::array<uint8_t, kAtOnce>;
  struct alignas(32) Group {
    std::array<std::array<Bytes, 7>, kTemplateBlocks> quads{};  // the states of four pixels each
    Bytes limits{};
    std::array<std::array<uint32_t, kAtOnce / 32>, kSizeClasses> of_size{};  // bits of the templates for such cells
  };
  static bool has_wide_vectors();
  static void add_quads(Group& group, std::size_t lane, const FWX_TEMPLATE& bits);
  void find_near_with_avx2(const FWX_CELL_TEMPLATE& cell, int slack, std::vector<Near>& found) const;

  std::vector<Group> groups_;
  std::vector<FWX_TEMPLATE> templates_;
};

}  // namespace tevk
