#pragma once
// Where a bitmap of touching characters is to be cut.
#include <array>
#include <climits>
#include <cstdint>
#include <optional>

#include "engine/chop/ink_bridge.h"

namespace tevk {

/// Ways to look for the cut. Hosts tell them by these numbers.
enum CutPathMode : uint8_t {
  kLeastExtent,     // upright, through the column that ink covers least
  kThinnerBridges,  // from where the first character should end to ever thinner bridges of ink
  kThinnestBridge,  // across the thinnest bridge near the middle of the first character
  kLeastInk,        // upright, through the column with the least ink
  kWidePair,        // upright, between two characters that are joined over most of their width
};
inline constexpr std::array kCutPathModes = {kLeastExtent, kThinnerBridges, kThinnestBridge, kLeastInk, kWidePair};

/// Looks for cuts through one bitmap, which must stay unchanged. What several ways need is worked out once.
class CutPathSearch {
 public:
  explicit CutPathSearch(const VP_BITMAP& bitmap);
  CutPathSearch(const CutPathSearch&) = delete;
  CutPathSearch& operator=(const CutPathSearch&) = delete;

  /// `characters` is how many are expected, 2 or more. There is no cut for other modes, nor for bridges whose squared
  /// length isn't below `limit`.
  std::optional<CutPath> find(uint32_t characters, CutPathMode mode, int limit = INT_MAX);

 private:
  CutWindow window_;
  bool can_cut_;
  InkBridges bridges_;
};

/// The same for a bitmap that is searched once.
std::optional<CutPath> find_cut_path(const VP_BITMAP& bitmap, uint32_t characters, CutPathMode mode);

}  // namespace tevk
