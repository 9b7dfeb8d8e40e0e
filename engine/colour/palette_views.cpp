#include "engine/colour/palette_views.h"

#include "engine/params/colour.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/image/files.h"

namespace tevk {

void show_image(const CImage& image, std::string_view caption, std::span<const ShownBox> boxes) {
  const MANWIN::World world{0, 0, static_cast<float>(image.x_size()), static_cast<float>(image.y_size())};
  const auto window = MANWIN::create_window(caption, world);
  if (!window) return;
  CImage copy = image;
  window->image(0, 0, PIXELS(&copy));
  for (const auto& [box, pen] : boxes) {
    window->pen_color(pen);
    window->rectangle(to_rect(box));
  }
  window->update();
}

void save_step(const INT_THRESHOLD& is_wanted, const CImage& image, const std::string& name) {
  if (!is_wanted) return;
  if (const auto path = debug_file(name + ".tif")) save_image(image, *path);
}

void show_palette_image(const PIXELS& indexed, const RgbPalette& palette, const std::string& name) {
  if (!cpparse_savepalettaimage && !cpparse_displaypalettaimage) return;
  CImage image = copy_of(indexed);
  image.SetPalette(plain_palette(palette));
  save_step(cpparse_savepalettaimage, image, name);
  if (cpparse_displaypalettaimage) show_image(image, name);
}

}  // namespace tevk
