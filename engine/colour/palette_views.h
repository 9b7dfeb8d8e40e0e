#pragma once
#include <string>
#include <string_view>

#include "engine/colour/colour_distance.h"
#include "host/image/image.h"

namespace tevk {

/// For developers: shows an image by itself.
void show_image(const CImage& image, std::string_view caption);

/// For developers, when they ask for it: saves an indexed image in its colours, and shows it.
void show_palette_image(const PIXELS& indexed, const RgbPalette& palette, const std::string& name);

}  // namespace tevk
