#pragma once
#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Drops the text regions that no zone claims any more; then, unless only that is wanted, draws the outlines inside
/// the zones into the page's image for reading.
RECERR render_zones_image(CPage& page, bool only_drop_regions);

}  // namespace tevk
