#pragma once
// What an image looks like as a whole.
#include <array>
#include <cstdint>
#include <optional>

#include "host/image/image.h"

namespace tevk {

/// How often each value occurs in a part of an image, or in all of it: grey values or palette indices, paper (0) and
/// ink (1) of a 1-bit image, the brightness of a colour image.
std::array<uint32_t, 256> ImageHistogram(const CImage& image, std::optional<tagRECT> area = {});

}  // namespace tevk
