#pragma once
// Images: CImage owns pixels, PIXELS looks at them.
// 1 bit a pixel: a set bit is ink, the leftmost pixel is the highest bit of the first byte, and rows are padded
// with zeros to 32 bits. 8 bits a pixel: grey, or indices when there is a palette. 24 bits a pixel: R, G, B.
// Rows of 8 and 24 bits aren't padded. Always step by bytes_per_line.
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "host/base/geometry.h"
#include "host/image/pixel_memory.h"

namespace tevk {

class CPage;

constexpr int kDefaultResolution = 300;
/// Coordinates are 16 bits wide, so no page can be larger.
constexpr int kMaxImageSide = 32767;

using Palette = std::array<uint8_t, 768>;  // 256 times R, G, B

constexpr int bytes_per_image_row(int width, int bits_per_pixel) {
  return bits_per_pixel == 1 ? (width + 31) / 32 * 4 : width * (bits_per_pixel / 8);
}

class CImage {
 public:
  CImage() = default;
  /// White paper for 1 bit, zeros otherwise. A resolution of 0 becomes 300.
  CImage(int width, int height, int bits_per_pixel, int x_resolution = kDefaultResolution,
         int y_resolution = kDefaultResolution);
  /// The same with pixels that hold anything, for whoever writes whole rows, with their padding.
  static CImage unwritten(int width, int height, int bits_per_pixel, int x_resolution = kDefaultResolution,
                          int y_resolution = kDefaultResolution);

  /// Takes over pixels that lie as those of such an image do. What lies behind them is given back.
  static CImage of_pixels(PixelMemory pixels, int width, int height, int bits_per_pixel, int x_resolution,
                          int y_resolution);

  bool is_empty() const { return width_ == 0 || height_ == 0; }
  int x_size() const { return width_; }
  int y_size() const { return height_; }
  int bits_per_pixel() const { return bits_per_pixel_; }
  int bytes_per_line() const { return bytes_per_line_; }
  int x_resolution() const { return x_resolution_; }
  int y_resolution() const { return y_resolution_; }
  void set_resolution(int x, int y);

  uint8_t* row(int y) { return data_.data() + static_cast<std::size_t>(y) * bytes_per_line_; }
  const uint8_t* row(int y) const { return data_.data() + static_cast<std::size_t>(y) * bytes_per_line_; }
  std::span<uint8_t> data() { return {data_.data(), data_.size()}; }
  std::span<const uint8_t> data() const { return {data_.data(), data_.size()}; }

  /// 1 for ink, the grey value or palette index, or R | G << 8 | B << 16; 0 outside the image.
  uint32_t GetPixel(int x, int y) const;

  bool IsPalette() const { return palette_.has_value(); }
  const uint8_t* GetPaletteAddress() const { return palette_ ? palette_->data() : nullptr; }
  const Palette* palette() const { return palette_ ? &*palette_ : nullptr; }
  void SetPalette(const Palette& palette) { palette_ = palette; }

  /// The part of a rectangle that lies in the image.
  tagRECT clip(const tagRECT& rect) const;

  /// Set, clear or turn over the pixels of a rectangle; without one, of the whole image.
  void SetRect(std::optional<tagRECT> rect = {});
  void ClearRect(std::optional<tagRECT> rect = {});
  void InvertRect(std::optional<tagRECT> rect = {});
  /// Copies pixels of an image of equal depth; what lies outside either image is left out.
  void CopyRect(I2COORD to, const CImage& source, const tagRECT& from);

  CPage* GetParentPage() const { return parent_page_; }
  void SetParentPage(CPage* page) { parent_page_ = page; }

 private:
  CImage(int width, int height, int bits_per_pixel, int x_resolution, int y_resolution, PixelMemory::Content content);

  int width_ = 0;
  int height_ = 0;
  int bits_per_pixel_ = 1;
  int bytes_per_line_ = 0;
  int x_resolution_ = kDefaultResolution;
  int y_resolution_ = kDefaultResolution;
  PixelMemory data_;
  std::optional<Palette> palette_;
  CPage* parent_page_ = nullptr;
};

/// A view of an image, or of rows that a caller keeps. Copies look at the same pixels.
class PIXELS {
 public:
  PIXELS() = default;
  explicit PIXELS(CImage* image) { assign(image); }

  void assign(CImage* image);
  void assign(uint8_t* data, int width, int height, int bytes_per_line, int bits_per_pixel, int x_resolution,
              int y_resolution);
  /// Makes an image of its own, which lives as long as a copy of this view.
  void allocate(int width, int height, int bits_per_pixel, int x_resolution = kDefaultResolution,
                int y_resolution = kDefaultResolution);
  bool is_empty() const { return data_ == nullptr || width_ == 0 || height_ == 0; }

  int x_size() const { return width_; }
  int y_size() const { return height_; }
  int x_resolution() const { return x_resolution_; }
  int y_resolution() const { return y_resolution_; }
  int bits_per_pixel() const { return bits_per_pixel_; }
  int bytes_per_line() const { return bytes_per_line_; }
  I2COORD size() const { return {width_, height_}; }

  /// The byte that holds pixel (x, y).
  uint8_t* image_data(int x, int y) const {
    return data_ + static_cast<std::ptrdiff_t>(y) * bytes_per_line_ +
           static_cast<std::ptrdiff_t>(x) * bits_per_pixel_ / 8;
  }

  /// The image behind the view, and its page; null over rows that a caller keeps.
  CImage* get_cimage() const { return image_; }
  CPage* get_cpage() const { return image_ ? image_->GetParentPage() : nullptr; }

  /// Sets in a 1-bit view the pixels that are non-zero in an 8-bit or set in a 1-bit source laid at (x, y).
  void paste_in(const PIXELS& source, int x, int y) const;

 private:
  uint8_t* data_ = nullptr;
  int width_ = 0;
  int height_ = 0;
  int bytes_per_line_ = 0;
  int bits_per_pixel_ = 1;
  int x_resolution_ = kDefaultResolution;
  int y_resolution_ = kDefaultResolution;
  CImage* image_ = nullptr;
  std::shared_ptr<CImage> owned_;
};

/// Sets or clears the pixels of several rectangles.
void set_or_clear_rects(CImage& image, std::span<const tagRECT> rects, bool set);

/// An image of its own with what a view shows, and its palette.
CImage copy_of(const PIXELS& pixels);

}  // namespace tevk
