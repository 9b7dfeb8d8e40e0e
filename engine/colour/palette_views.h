#pragma once
#include <span>
#include <string>
#include <string_view>

#include "engine/colour/colour_distance.h"
#include "host/base/parameter.h"
#include "host/image/image.h"

namespace tevk {

struct ShownBox {
  I2BOX box;
  int pen;
};
/// For developers: shows an image, with boxes on it.
void show_image(const CImage& image, std::string_view caption, std::span<const ShownBox> boxes = {});
/// For developers, when they ask for it: saves an image as a step of the work.
void save_step(const INT_THRESHOLD& is_wanted, const CImage& image, const std::string& name);

/// For developers, when they ask for it: saves an indexed image in its colours, and shows it.
void show_palette_image(const PIXELS& indexed, const RgbPalette& palette, const std::string& name);

}  // namespace tevk
