#pragma once
// Where a bitmap of touching characters is to be cut.
#include <cstdint>
#include <optional>

#include "engine/chop/ink_bridge.h"

namespace tevk {

/// Looks for cuts through one bitmap, which must stay unchanged. What several ways need is worked out once.
class CutPathSearch {
 public:
  explicit CutPathSearch(const VP_BITMAP& bitmap);
  CutPathSearch(const CutPathSearch&) = delete;
  CutPathSearch& operator=(const CutPathSearch&) = delete;

  /// Modes 0 to 4 are different ways to look for the cut. `characters` is how many are expected, 2 or more.
  std::optional<CutPath> find(uint32_t characters, int mode);

 private:
  CutWindow window_;
  bool can_cut_;
  InkBridges bridges_;
};

/// The same for a bitmap that is searched once.
std::optional<CutPath> find_cut_path(const VP_BITMAP& bitmap, uint32_t characters, int mode);

}  // namespace tevk
