#pragma once
#include <vector>

#include "engine/zones/graphics/simplify_rects.h"

namespace tevk {

/// Groups the rectangles of pictures into zones, each from top to bottom.
std::vector<std::vector<tagRECT>> fit_graphic_rects(std::vector<tagRECT> rects, const GraphicGround& ground);

}  // namespace tevk
