#pragma once
// Compares a glyph with the prototypes of the classes that its place on the line suggests.
#include "engine/csel/csel_state.h"

namespace tevk {

/// Prepares the comparison with one glyph; the three below use it.
void csel_proto_setup(const CSEL_FEATURES& features);

/// The distance less the threshold: 0 or below for a match.
int csel_proto_margin(int threshold, const CSEL_PROTOTYPE& prototype);

struct PrototypeMatch {
  enum Kind : uint8_t { none, near, sure };
  Kind kind = none;
  const CSEL_PROTOTYPE* prototype = nullptr;  // of a sure match
  int threshold = 0;
  int distance = kNoMatch;
  bool against_join = false;
};
/// Stops at the first sure match.
PrototypeMatch csel_proto_best_match(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const CSEL_LIMITS> limits);
PrototypeMatch csel_proto_first_match(std::span<const CSEL_PROTOTYPE> prototypes, std::span<const int16_t> thresholds);

/// Lists of classes in the order in which they are to be tried.
using ClassLists = std::vector<std::span<const uint8_t>>;
ClassLists csel_class_lists(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state);

/// What a first decision is checked against.
enum class Recheck { dash, comma, dot_like_comma, full_stop, other };
/// The classes of a dash, or those to add to the list for another mark.
std::span<const uint8_t> csel_recheck_classes(Recheck mark);

/// 0..7 for a distance in 256ths.
uint8_t csel_rank_level(uint8_t distance);

}  // namespace tevk
