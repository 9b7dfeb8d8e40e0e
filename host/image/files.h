#pragma once
// Image files: PNG, JPEG, TIFF, BMP, PNM, GIF and WebP in, PNG and TIFF out.
#include <cstdint>
#include <filesystem>
#include <span>
#include <string>

#include "host/image/image.h"

namespace tevk {

struct LoadedImage {
  CImage image;       // 1 bit, 8 bits of grey or 24 bits of colour a pixel; empty when nothing can be read
  I2COORD size;       // in the file; the image is smaller where the page is huge
  int pages = 0;      // in the whole file, also when this one can't be read
  std::string error;  // a sentence that names the file, and the page among several; empty on success

  explicit operator bool() const { return error.empty(); }
};

/// Whether a file that begins so is of a kind that can be loaded.
bool is_image(std::span<const uint8_t> beginning);

/// Loads one page of a file, counted from 0, as a viewer shows it: turned as its camera marked it, and white where it
/// is transparent.
LoadedImage load_image(const std::filesystem::path& path, int page = 0);
/// The same for a file in memory; `name` stands for it in the error.
LoadedImage load_image(std::span<const uint8_t> file, const std::string& name, int page = 0);

/// Writes a .png, .tif or .tiff file; one without an ending is TIFF, too. Returns the error, which also stands in the
/// log; empty on success.
std::string save_image(const CImage& image, const std::filesystem::path& path);

}  // namespace tevk
