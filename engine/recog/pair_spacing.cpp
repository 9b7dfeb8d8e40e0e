#include "engine/recog/pair_spacing.h"

namespace tevk {

SpaceThreshold pair_space_threshold(const SpacedCharacter&, const SpacedCharacter&, const POLY_REGN&, float, float) {
  return {};
}

}  // namespace tevk
