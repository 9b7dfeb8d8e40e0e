/*
 * Makes no zones: the state is left as it was given.
 */
#include "engine/pdf/tagged_zones.h"

namespace tevk {

void create_zones_from_tags(TAGZONE_STATE&) {}

}  // namespace tevk
