#pragma once
#include <cstdint>

#include "host/image/image.h"

namespace tevk {

// What the pixels of a depth image stand for. Inside a stroke they grow from its edge to its core.
constexpr uint8_t kHaloDepth = 0;  // paper right beside ink, which the ink blurs
constexpr uint8_t kEdgeDepth = 1;
constexpr uint8_t kPaperDepth = 128;

/// Tells for each pixel of a 1-bit image how deep in the ink it lies.
CImage stroke_depths(const CImage& ink);

}  // namespace tevk
