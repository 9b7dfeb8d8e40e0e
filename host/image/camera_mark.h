#pragma once
// Cameras store their pictures as the sensor saw them, with a mark that tells how these are to be shown.
#include <cstdint>
#include <span>

#include "host/image/decoders.h"

namespace tevk {

/// Turns and mirrors a page as its Exif data ask for. These are a small TIFF file, "Exif" and two zeros before it or
/// not.
DecodedPage shown_upright(DecodedPage page, std::span<const uint8_t> exif);

}  // namespace tevk
