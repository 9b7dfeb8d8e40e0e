/*
 * Answers as if no prototype were near: the setup does nothing, the margin is `kNoMatch`, and both
 * searches return a default `PrototypeMatch`.
 */
#include "engine/csel/prototype_matching.h"

namespace tevk {

void csel_proto_setup(const CSEL_FEATURES&) {}
int csel_proto_margin(int, const CSEL_PROTOTYPE&) { return kNoMatch; }
PrototypeMatch csel_proto_best_match(std::span<const CSEL_PROTOTYPE>, std::span<const CSEL_LIMITS>) { return {}; }
PrototypeMatch csel_proto_first_match(std::span<const CSEL_PROTOTYPE>, std::span<const int16_t>) { return {}; }

}  // namespace tevk
