#pragma once
// Cameras store their pictures as the sensor saw them, with a mark that tells how these are to be shown.
#include <cstdint>
#include <span>

#include "host/image/formats/decoders.h"

namespace tevk {

/// The mark in a picture's Exif data, 1 to 8 as in TIFF files; 0 for none. The data are a small TIFF file, "Exif" and
/// two zeros before it or not.
int camera_mark(std::span<const uint8_t> exif);

/// Turns and mirrors a page as its mark says.
DecodedPage shown_upright(DecodedPage page, int mark);

}  // namespace tevk
