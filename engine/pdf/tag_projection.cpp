/*
 * Gives a null state for any image, so callers must test it.
 */
#include "engine/pdf/tagged_zones.h"

namespace tevk {

std::shared_ptr<TAGZONE_STATE> project_tags_to_zones(const PIXELS&) { return nullptr; }

}  // namespace tevk
