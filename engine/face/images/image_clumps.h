#pragma once
// Objects of a bilevel image, without blocking.
#include <cstdint>
#include <functional>
#include <optional>

#include "host/base/errors.h"
#include "host/image/image.h"

namespace tevk {

/// Calls `clump` with the box of each character-like object, and whether that is vertical text, until it answers false.
/// Boxes lie on the area.
RECERR segment_image_clumps(const CImage& image, const std::optional<tagRECT>& area,
                            const std::function<bool(const tagRECT& box, bool vertical)>& clump);
/// Clears the objects that the rectangle's border cuts, and their holes when none of them is larger than the limit.
/// A larger one is filled.
RECERR remove_incomplete_objects(CImage& image, const tagRECT& rect, uint32_t largest_hole);

}  // namespace tevk
