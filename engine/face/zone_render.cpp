/*
 * Returns 0 and leaves the page untouched, whatever the flag says.
 */
#include "engine/face/zone_render.h"

namespace tevk {

RECERR render_zones_image(CPage&, bool) { return 0; }

}  // namespace tevk
