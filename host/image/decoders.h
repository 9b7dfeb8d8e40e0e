#pragma once
// Inside of files.h: one decoder for each kind of file. They throw what is wrong with the file.
#include <cstdint>
#include <span>
#include <stdexcept>

#include "host/image/image.h"

namespace tevk {

/// Continues a sentence that begins with the file's name.
class FileFault : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

inline FileFault damaged_file() { return FileFault("is damaged or cut off"); }

/// To be asked before memory for the pixels is taken: refuses sizes that no page has, and those that the file can't
/// hold however well it is packed.
void require_page_size(int64_t width, int64_t height, int bits_per_pixel, std::size_t file_size);

CImage decode_png(std::span<const uint8_t> file);
CImage decode_jpeg(std::span<const uint8_t> file);
/// `pages` receives the number of pages in the file.
CImage decode_tiff(std::span<const uint8_t> file, int page, int& pages);
CImage decode_other(std::span<const uint8_t> file);

}  // namespace tevk
