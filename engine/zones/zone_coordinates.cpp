#include "engine/zones/zone_coordinates.h"

namespace tevk {

RECERR AdjustZoneCoords(CPage&, uint32_t) { return 0; }
RECERR delete_empty_zone(CPage&, int) { return 0; }

}  // namespace tevk
