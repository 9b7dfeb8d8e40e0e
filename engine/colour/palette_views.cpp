/*
 * Shows and saves what the colour code is working on, ruled by developer settings. Images go to a
 * window or a file, and tables of a MERGED_PALETTE to text files with 256 lines. The savers get
 * their paths from debug_file and do nothing without one. The images passed in stay unchanged,
 * since copies are shown and coloured.
 */
#include "engine/colour/palette_views.h"

#include <algorithm>
#include <fstream>

#include "engine/params/colour.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/image/files.h"

namespace tevk {
namespace {

/// A line for each entry of a palette.
template <class Write>
bool write_entries(const char* name, const Write& write) {
  const auto path = cpparse_savepalettaimage ? debug_file(name) : std::nullopt;
  // False means that nothing was asked for or that no path was given; a failed write gives false
  // at the end as well.
  if (!path) return false;
  std::ofstream out(*path);
  for (int i = 0; i < 256; ++i) {
    write(out, i);
    out << '\n';
  }
  return out.good();
}

}  // namespace

void show_image(const CImage& image, std::string_view caption, std::span<const ShownBox> boxes) {
  // The window's world is measured in image pixels, so boxes can be drawn with their own
  // coordinates.
  const MANWIN::World world{0, 0, static_cast<float>(image.x_size()), static_cast<float>(image.y_size())};
  const auto window = MANWIN::create_window(caption, world);
  if (!window) return;
  // PIXELS needs an image that isn't const, hence the copy; it is made only once there is a
  // window.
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

CImage attach_pixels_view(const PIXELS& indexed, const RgbPalette& palette) {
  CImage image = copy_of(indexed);
  image.SetPalette(plain_palette(palette));
  return image;
}

void show_palette_image(const PIXELS& indexed, const RgbPalette& palette, const std::string& name) {
  // Spares the copy of the image when neither setting is on.
  if (!cpparse_savepalettaimage && !cpparse_displaypalettaimage) return;
  const CImage image = attach_pixels_view(indexed, palette);
  save_step(cpparse_savepalettaimage, image, name);
  if (cpparse_displaypalettaimage) show_image(image, name);
}

void save_inverted_buffer(const INT_THRESHOLD& is_wanted, std::span<const uint8_t> bytes, int width,
                          const RgbPalette& palette, const std::string& name) {
  if (!is_wanted) return;
  // The bytes must make up whole rows, and `width` must not be 0: 1200 bytes with a width of 300
  // give 4 rows.
  CImage image(width, static_cast<int>(std::ssize(bytes)) / width, 8);
  // The negative is one of indices, not of colours: index 0 becomes 255 and is shown in the colour
  // of entry 255.
  std::ranges::transform(bytes, image.data().begin(), [](uint8_t byte) { return ~byte; });
  save_step(is_wanted, attach_pixels_view(PIXELS(&image), palette), name);
}

int dump_color_cons_histogram(const MERGED_PALETTE& palette) {
  const auto write_colour = [&palette](std::ostream& out, int i) {
    const auto [red, green, blue, reserved] = palette.colours[i];
    // The plus signs turn bytes into numbers; without them the stream would write characters.
    out << i << ',' << palette.weights[i] << ',' << +red << ',' << +green << ',' << +blue;
  };
  if (!write_entries("histo.txt", write_colour)) return -1;
  // The first of several equal maxima wins.
  return static_cast<int>(std::ranges::max_element(palette.weights) - palette.weights.begin());
}

bool dump_color_cons_tables(const MERGED_PALETTE& palette) {
  const auto write_distances = [&palette](std::ostream& out, int i) {
    for (const RGB8& other : palette.colours) out << hue_aware_distance(palette.colours[i], other) << ", ";
  };
  const auto write_pixels = [&palette](std::ostream& out, int i) { out << palette.weights[i] << ", "; };
  const auto write_entry = [&palette](std::ostream& out, int i) { out << +palette.entries[i] << ", "; };
  // Stops at the first table that can't be written, so later files are then left as they were.
  return write_entries("dist.txt", write_distances) && write_entries("_hist.txt", write_pixels) &&
         write_entries("index.txt", write_entry);
}

}  // namespace tevk
