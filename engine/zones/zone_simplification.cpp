/*
 * Leaves the zones as they are: SimplifyZones() does nothing.
 */
#include "engine/zones/zone_simplification.h"

namespace tevk {

void SimplifyZones(CPage&) {}

}  // namespace tevk
