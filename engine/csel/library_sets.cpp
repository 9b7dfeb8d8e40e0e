/*
 * Answers the same whatever it is given: no class lists, no classes to recheck, level 0.
 */
#include "engine/csel/prototype_matching.h"

namespace tevk {

ClassLists csel_class_lists(CSEL_WORK_RECORD&, const CSEL_ENGINE_STATE&) { return {}; }
std::span<const uint8_t> csel_recheck_classes(Recheck) { return {}; }
uint8_t csel_rank_level(uint8_t) { return 0; }

}  // namespace tevk
