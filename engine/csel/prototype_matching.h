#pragma once
// How far a glyph is from the prototypes of characters.
#include <span>
#include <vector>

#include "engine/csel/csel_records.h"
#include "engine/csel/csel_types.h"
#include "host/base/lanes.h"

namespace tevk {

/// A glyph in the steps that prototypes have, each number in all lanes.
struct GlyphSteps {
  std::array<Lanes, kZoneCount> zones;
  Lanes aspect;
};
GlyphSteps csel_proto_setup(const CSEL_FEATURES& features);

/// The prototypes of one character or of a few that look alike, each with its limits. Both must outlive it.
class PrototypeRun {
 public:
  PrototypeRun(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits);

  /// Prototypes side by side, so that they are compared at once.
  struct Group {
    std::array<std::array<uint8_t, kLaneCount>, kZoneCount> zones{};
    Lanes aspects{};
    Lanes thresholds{};
  };
  std::vector<Group> groups;
  std::span<const CSEL_PROTOTYPE> prototypes;
  std::span<const CSEL_LIMITS> limits;
};

struct PrototypeMatch {
  enum Kind : uint8_t { none, near, sure };
  Kind kind = none;
  int distance = kNoMatch;  // beyond a sure match, in 64ths; below 0 for one
  bool against_join = false;
  // Of a sure match
  const CSEL_PROTOTYPE* prototype = nullptr;
  int threshold = 0;
};
/// The first prototype that the glyph surely matches, else the nearest one.
PrototypeMatch csel_proto_best_match(const GlyphSteps& glyph, const PrototypeRun& run);

/// Whether the glyph lies within a threshold, given in 64ths, of a single prototype.
bool csel_proto_within(const GlyphSteps& glyph, int threshold, const CSEL_PROTOTYPE& prototype);

/// The steps in which candidates are compared: 0 for a sure match, then one for each 4 squares of distance.
constexpr int csel_band(int distance) { return distance < 0 ? 0 : distance / 256 + 1; }

}  // namespace tevk
