#pragma once
// Images with at most 256 colours, chosen by their weight in what they stand for.
#include <cstdint>
#include <span>
#include <vector>

#include "host/image/between_steps.h"
#include "host/image/image.h"

namespace tevk {

struct WeightedColour {
  uint8_t red = 0;
  uint8_t green = 0;
  uint8_t blue = 0;
  uint32_t weight = 1;
};

struct ChosenPalette {
  Palette palette{};
  std::vector<uint8_t> indices;  // of the entry that stands for each given colour
};

/// Up to 256 different colours are all kept as they are.
ChosenPalette ConvertPaletteFromColorObject(std::span<const WeightedColour> colours);

/// 8 bits a pixel with a palette, from an image of any depth.
CImage ImgTransformPalette(const CImage& image, BetweenSteps between_steps = go_on);
/// The same with a palette chosen for what lies in `areas` only.
CImage ImgConvertRegionPalette(const CImage& image, std::span<const tagRECT> areas, BetweenSteps between_steps = go_on);

/// Whether an image has a palette of few colours. One with many is most likely a scan, whose colours a new palette
/// unites better.
bool has_plain_palette(const CImage& image);

}  // namespace tevk
