#pragma once
// Changes between 1 bit, 8 bits and 24 bits a pixel.
#include <cstdint>
#include <optional>

#include "host/image/image.h"

namespace tevk {

/// What each colour adds to the brightness, in 256ths.
constexpr int kRedWeight = 77;
constexpr int kGreenWeight = 150;
constexpr int kBlueWeight = 29;

/// Grey from 0 for black to 255 for white; ink becomes 0. A palette is looked up.
CImage to_grey(const CImage& image);
/// In 8 bits a pixel, an image of 24 that has no colours, as many scans and drawn pages; none for others.
std::optional<CImage> without_needless_colours(const CImage& image);
/// R, G, B; ink becomes black. A palette is looked up.
CImage to_colour(const CImage& image);

/// Ink is what is darker than `threshold`. A 1-bit image is copied.
CImage ImageCutThreshold(const CImage& grey, uint8_t threshold);
/// 8 bits a pixel with one value for paper and one for ink.
CImage ImgConvert1to8LUT(const CImage& image, uint8_t paper, uint8_t ink);

}  // namespace tevk
