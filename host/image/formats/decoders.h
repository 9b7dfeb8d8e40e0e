#pragma once
// Inside of files.h: one decoder for each kind of file. They throw what is wrong with the file.
#include <cstdint>
#include <optional>
#include <span>
#include <stdexcept>
#include <utility>

#include "host/image/image.h"

namespace tevk {

/// Continues a sentence that begins with the file's name.
class FileFault : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

/// A page, reduced while it was read when it is huge.
struct DecodedPage {
  DecodedPage(CImage page) : image(std::move(page)), size(image.x_size(), image.y_size()) {}
  DecodedPage(CImage reduced, I2COORD size_in_file) : image(std::move(reduced)), size(size_in_file) {}

  CImage image;
  I2COORD size;
};

inline FileFault damaged_file() { return FileFault("is damaged or cut off"); }

/// To be asked before memory for the pixels is taken: refuses sizes that no page has, and those that the file can't
/// hold however well it is packed.
void require_page_size(int64_t width, int64_t height, int bits_per_pixel, std::size_t file_size);

DecodedPage decode_png(std::span<const uint8_t> file);
DecodedPage decode_jpeg(std::span<const uint8_t> file);
/// `pages` receives the number of pages in the file.
DecodedPage decode_tiff(std::span<const uint8_t> file, int page, int& pages);
/// Where a file was cut off between two pages, the next one counts.
int count_tiff_pages(std::span<const uint8_t> file);
struct TiffHeader {
  I2COORD size;
  int bits;     // of a colour
  int samples;  // colours of a pixel
  int resolution;
  bool has_palette;
  std::size_t place;  // in the file
};
/// Refuses a page of a wrong size, and one whose pixels aren't all in the file: Leptonica would leave them white.
TiffHeader read_tiff_header(std::span<const uint8_t> file, int page);
/// What becomes of a page: an image of 8 or 24 bits a pixel, whose sides may be reduced.
struct TiffPage {
  I2COORD size;
  int resolution;
  int reduction;
  bool is_grey;
};
DecodedPage decode_tiff_rows(std::span<const uint8_t> file, int page, const TiffPage& wanted);
/// The quick way for a page in 1 grey or 3 colours; nothing when its rows aren't those of an image as they stand.
std::optional<CImage> decode_plain_tiff(std::span<const uint8_t> file, int page, I2COORD size, int colours);
DecodedPage decode_other(std::span<const uint8_t> file);

}  // namespace tevk
