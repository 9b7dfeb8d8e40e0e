#pragma once
// A font file, and the ink of its letters: what single letters and whole pages are printed with.
#include <ft2build.h>

#include <cstdint>
#include <string>
#include <vector>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace tevk {

constexpr int kPixelUnits = 64;  // of FreeType

/// How much of each pixel is covered, up to 255, from the top row down.
struct OutlineInk {
  int left = 0;    // of the first column
  int bottom = 0;  // how high above the base line the last row ends
  int width = 0;
  int height = 0;
  std::vector<uint8_t> levels;
};

class FontFile {
 public:
  /// Throws std::runtime_error when the file can't be used.
  explicit FontFile(const std::string& file);
  ~FontFile();
  FontFile(const FontFile&) = delete;
  FontFile& operator=(const FontFile&) = delete;

  FT_Face face() const { return face_; }
  /// Of the letter that was loaded last.
  FT_Outline& outline() const { return face_->glyph->outline; }
  /// The outline's ink with a margin around it, which it is moved for. None when it is larger than `most` pixels.
  OutlineInk draw(int margin, int most) const;

 private:
  FT_Library library_ = nullptr;
  FT_Face face_ = nullptr;
};

}  // namespace tevk
