#pragma once
// Sets type on drawn pages: one font file at one size.
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "host/image/image.h"

namespace tevk {

class Face {
 public:
  /// `pixels` is the size of the em. Throws std::runtime_error when the file can't be used.
  Face(const std::string& file, int pixels);
  ~Face();

  /// How far the text reaches from its start.
  int width(std::u32string_view text) const;
  /// Sets text on a 1-bit image, clipped at its sides, and returns where the next letter starts.
  int draw(CImage& page, int x, int baseline, std::u32string_view text) const;
  int pixels() const { return pixels_; }
  /// How much further apart than others two letters stand, in pixels; below 0 for closer ones.
  double kerning(char32_t left, char32_t right) const;
  /// The ink of a letter whose base line starts at (0, 0); none when the font hasn't got it or it has no ink.
  std::optional<I2BOX> ink_box(char32_t letter) const;

 private:
  struct Handle;
  std::unique_ptr<Handle> handle_;
  int pixels_;
};

/// Where Debian keeps its free fonts.
inline const std::string kFontFolder = "/usr/share/fonts/truetype/";

}  // namespace tevk
