#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "host/image/pixel_memory.h"

namespace tevk {

/// The data of a camera, which some programs write behind the pixels.
std::span<const uint8_t> exif_of_png(std::span<const uint8_t> file);

/// A PNG file that is read from its beginning to its end. Its pixels are stored as they are, so that libpng needn't
/// unpack them, which takes it three times as long; but not where the file is damaged, interlaced, or too large to lie
/// in memory twice.
class PngBytes {
 public:
  /// The file is to stay where it is.
  explicit PngBytes(std::span<const uint8_t> file);
  PngBytes(const PngBytes&) = delete;

  bool has_unpacked() const { return has_unpacked_; }
  /// Its rows, each with the way in which it was filtered before it, and `PngRows::kRoomBehind` bytes behind them.
  /// Nothing more can be read then.
  PixelMemory take_unpacked() { return std::move(pixels_); }
  /// False when there are fewer bytes left.
  bool read(uint8_t* to, std::size_t count);

 private:
  void add_pixels(std::span<const uint8_t> pixels);

  bool has_unpacked_ = false;
  PixelMemory pixels_;
  std::vector<uint8_t> heads_;  // of their blocks
  std::vector<std::span<const uint8_t>> pieces_;
  std::size_t next_ = 0;
};

}  // namespace tevk
