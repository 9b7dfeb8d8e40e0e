/*
 * Reports 0 at once and leaves the page untouched.
 */
#include "engine/face/locate_zones.h"

namespace tevk {

RECERR locate_zones(CPage&, uint32_t, uint32_t, ProgressListener) { return 0; }

}  // namespace tevk
