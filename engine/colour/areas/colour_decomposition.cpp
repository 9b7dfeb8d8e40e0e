#include "engine/colour/areas/colour_regions.h"

namespace tevk {

ColourRegions color_decomp_image(const PIXELS&, const PIXELS&) { return {}; }

}  // namespace tevk
