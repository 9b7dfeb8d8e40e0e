#pragma once
// Letters of free fonts, and pictures drawn with '#', as the rules get them.
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/sisits/glyph_loader.h"
#include "engine/sisits/glyph_transforms.h"
#include "engine/sisits/passes.h"
#include "engine/sisits/rules.h"
#include "engine/sisits/shape_classes.h"
#include "tools/models/printing/printed_letter.h"

namespace tevk {

constexpr const char* kSerif = "/usr/share/fonts/truetype/liberation/LiberationSerif-Regular.ttf";
constexpr const char* kSerifBold = "/usr/share/fonts/truetype/liberation/LiberationSerif-Bold.ttf";
constexpr const char* kSans = "/usr/share/fonts/truetype/liberation/LiberationSans-Regular.ttf";
constexpr const char* kSansBold = "/usr/share/fonts/truetype/liberation/LiberationSans-Bold.ttf";

/// A row for each string.
inline SISITS_GLYPH drawn_glyph(const std::vector<std::string_view>& rows) {
  SISITS_GLYPH glyph;
  glyph.height = static_cast<int>(rows.size());
  glyph.width = static_cast<int>(rows[0].size());
  glyph.stride = (glyph.width + 7) / 8;
  for (int row = 0; row < glyph.height; ++row)
    for (int col = 0; col < glyph.width; ++col)
      if (rows[row][col] == '#') glyph.bits[row * glyph.stride + col / 8] |= 0x80 >> col % 8;
  return glyph;
}

class DrawnLetter {
 public:
  /// `em` is the size of the type in pixels: 42 for ten points at 300 dpi.
  DrawnLetter(const std::string& font, char32_t letter, int em = 42) {
    Random random(1);
    auto printed = PrintFont(font).print(letter, {.em = 64 * em}, random);
    if (!printed || !sisits_glyph_from_pixels(PIXELS(&printed->image), shape_.source_glyph))
      throw std::runtime_error("the font has no such letter");
  }
  explicit DrawnLetter(const std::vector<std::string_view>& rows) { shape_.source_glyph = drawn_glyph(rows); }

  /// One rule's answer, as in rules.h.
  int ask(SisitsRule rule) {
    measure();
    return rule(shape_);
  }
  /// What all rules make of it: one character, or those that look alike, in the codes of internal_codes.h; empty for
  /// none.
  std::string read() {
    const int code = read_code();
    if (code >= kFirstShapeClass) return std::string(shape_class(code).characters);
    return code == 0 ? "" : std::string(1, static_cast<char>(code));
  }

  int read_code() { return sisits_recognise_glyph(shape_, {}); }

  /// For tests of what rules are made of.
  ShapeContext& measure() {
    shape_.glyph = &shape_.source_glyph;
    shape_.glyph_t = &shape_.source_glyph_t;
    glyph_transpose(shape_.source_glyph_t, shape_.source_glyph);
    sisits_feature_setup(shape_);
    return shape_;
  }

 private:
  ShapeContext shape_;
};

}  // namespace tevk
