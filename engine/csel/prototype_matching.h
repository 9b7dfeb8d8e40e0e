#pragma once
// How far a glyph is from the prototypes of characters.
#include <span>
#include <vector>

#include "engine/csel/csel_records.h"
#include "engine/csel/csel_types.h"

namespace tevk {

/// Zones of two rows taken together, a byte to a sum. Where these differ by much, so do the zones.
constexpr int kZoneSumPairs = kZoneCount / 4;
using ZoneSumPairs = std::array<int16_t, kZoneSumPairs>;

/// A glyph in the steps that prototypes have.
struct GlyphSteps {
  std::array<int16_t, kZonePairs.size()> zone_pairs{};  // as prototypes have them, but a byte to a zone
  int16_t aspect = 0;
  int16_t squares = 0;  // of the steps, added up
  ZoneSumPairs sum_pairs{};
  int16_t half_sum_squares = 0;
};
GlyphSteps csel_proto_setup(const CSEL_FEATURES& features);

struct PrototypeMatch {
  enum Kind : uint8_t { none, near, sure };
  Kind kind = none;
  bool against_join = false;
  int distance = kNoMatch;  // beyond a sure match, in 64ths; below 0 for one
};

/// The prototypes of all classes.
class PrototypeTable {
 public:
  /// The prototypes of the next class, each with its limits. Both must outlive the table.
  void add_class(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits);

  /// The first prototype of a class that the glyph surely matches, else the nearest one.
  PrototypeMatch best_match(const GlyphSteps& glyph, std::size_t code_class) const;
  struct ClassMatch {
    uint8_t code_class;
    PrototypeMatch match;
  };
  /// The same for all classes that the glyph comes near to.
  std::vector<ClassMatch> near_classes(const GlyphSteps& glyph) const;

  std::span<const CSEL_PROTOTYPE> prototypes(std::size_t code_class) const { return classes_[code_class].prototypes; }
  std::span<const CSEL_LIMITS> limits(std::size_t code_class) const { return classes_[code_class].limits; }

  /// Prototypes lie side by side in groups, so that they are compared at once: a number to each.
  static constexpr int kAtOnce = 16;
  using Numbers = std::array<int16_t, kAtOnce>;
  /// Tells quickly whether a glyph may be near one of a group.
  struct alignas(32) Sketch {
    std::array<Numbers, kZoneSumPairs> sum_pairs{};
    Numbers aspects{};
    Numbers reaches{};  // thresholds less half the squares of the sums
  };
  struct alignas(32) Group {
    std::array<Numbers, kZonePairs.size()> zone_pairs{};
    Numbers aspects{};
    Numbers reaches{};  // thresholds less the squares of the steps
    const CSEL_LIMITS* limits = nullptr;
    uint8_t code_class = 0;
  };

 private:
  struct Class {
    std::span<const CSEL_PROTOTYPE> prototypes;
    std::span<const CSEL_LIMITS> limits;
    std::size_t first_group;
  };
  std::vector<Class> classes_;
  std::vector<Sketch> sketches_;  // of the groups
  std::vector<Group> groups_;
};

/// How far the glyph is beyond a threshold from a single prototype, both in 64ths; at most 0 within it. Counting ends
/// soon after it is beyond.
int csel_proto_margin(const GlyphSteps& glyph, const CSEL_PROTOTYPE& prototype, int threshold);
inline bool csel_proto_within(const GlyphSteps& glyph, const CSEL_PROTOTYPE& prototype, int threshold) {
  return csel_proto_margin(glyph, prototype, threshold) <= 0;
}
/// The first prototype that is nearer than its threshold; null for none.
const CSEL_PROTOTYPE* csel_proto_first_match(const GlyphSteps& glyph, std::span<const CSEL_PROTOTYPE> prototypes,
                                             std::span<const int16_t> thresholds);

/// The steps in which candidates are compared: 0 for a sure match, then one for each 4 squares of distance.
constexpr int csel_band(int distance) { return distance < 0 ? 0 : distance / 256 + 1; }

}  // namespace tevk
