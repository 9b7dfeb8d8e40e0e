/*
 * Measures text and draws it on 1-bit images with FreeType. Measuring and drawing share
 * Handle::walk, which loads one glyph after another into the face's single slot and adds up
 * kerning and advances, so the end that draw returns agrees with width. Positions stay in 1/64
 * pixels until the end, which keeps rounding errors from piling up over a line.
 */
#include "tools/typeset/face.h"

#include <ft2build.h>

#include <stdexcept>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace tevk {
namespace {

constexpr int kInkLevel = 128;  // of 255: how much of a pixel a letter must cover

void ink_glyph(CImage& page, const FT_Bitmap& glyph, int left, int top) {
  for (int y = 0; y < static_cast<int>(glyph.rows); ++y) {
    if (top + y < 0 || top + y >= page.y_size()) continue;
    const uint8_t* levels = glyph.buffer + y * glyph.pitch;
    uint8_t* row = page.row(top + y);
    for (int x = 0; x < static_cast<int>(glyph.width); ++x) {
      const int column = left + x;
      // The leftmost pixel is the highest bit: column 10 is bit 0x20 of byte 1. Or-ing keeps the
      // ink of neighbours that overlap.
      if (levels[x] >= kInkLevel && column >= 0 && column < page.x_size()) row[column / 8] |= 0x80 >> column % 8;
    }
  }
}

}  // namespace

struct Face::Handle {
  FT_Library library = nullptr;
  FT_Face face = nullptr;

  // The face belongs to the library and must go first. Either may be null when the constructor of
  // Face throws halfway.
  ~Handle() {
    if (face) FT_Done_Face(face);
    if (library) FT_Done_FreeType(library);
  }

  /// Calls `place` with each glyph's index and its start, in 1/64 pixels; returns where the text ends.
  template <class Place>
  long walk(std::u32string_view text, Place place) const {
    long pen = 0;
    FT_UInt previous = 0;
    for (char32_t letter : text) {
      const FT_UInt glyph = FT_Get_Char_Index(face, letter);
      FT_Vector kerning{};
      // Glyph 0 stands for a letter the font lacks, so there is no kerning at the start or behind
      // such a letter.
      if (previous) FT_Get_Kerning(face, previous, glyph, FT_KERNING_UNFITTED, &kerning);
      pen += kerning.x;
      if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_HINTING)) throw std::runtime_error("a glyph can't be loaded");
      // Must come after loading, as draw renders whatever the slot holds.
      place(pen);
      // The advance is in 1/65536 pixels: 10.5 pixels are 688128, and shifted they are 672, or
      // 10.5 * 64.
      pen += face->glyph->linearHoriAdvance >> 10;
      previous = glyph;
    }
    return pen;
  }
};

Face::Face(const std::string& file, int pixels) : handle_(std::make_unique<Handle>()), pixels_(pixels) {
  if (FT_Init_FreeType(&handle_->library) || FT_New_Face(handle_->library, file.c_str(), 0, &handle_->face) ||
      FT_Set_Pixel_Sizes(handle_->face, 0, pixels)) {
    throw std::runtime_error("can't use the font " + file);
  }
}

// Defined here because unique_ptr needs the complete Handle to delete it.
Face::~Face() = default;

int Face::width(std::u32string_view text) const {
  return static_cast<int>((handle_->walk(text, [](long) {}) + 32) / 64);
}

double Face::kerning(char32_t left, char32_t right) const {
  if (!FT_HAS_KERNING(handle_->face)) return 0;
  FT_Vector kerning{};
  FT_Get_Kerning(handle_->face, FT_Get_Char_Index(handle_->face, left), FT_Get_Char_Index(handle_->face, right),
                 FT_KERNING_UNFITTED, &kerning);
  return static_cast<double>(kerning.x) / 64;
}

std::optional<I2BOX> Face::ink_box(char32_t letter) const {
  const FT_UInt glyph = FT_Get_Char_Index(handle_->face, letter);
  if (glyph == 0 || FT_Load_Glyph(handle_->face, glyph, FT_LOAD_NO_HINTING)) return {};
  FT_BBox ink;
  FT_Outline_Get_CBox(&handle_->face->glyph->outline, &ink);
  // The shift rounds below zero too: -40 gives -1, where dividing by 64 would give 0.
  const auto pixel = [](long position) { return static_cast<int>((position + 32) >> 6); };
  // FreeType counts y upwards and the page downwards, so yMax becomes the upper edge.
  const I2BOX box(pixel(ink.xMin), -pixel(ink.yMax), pixel(ink.xMax), -pixel(ink.yMin));
  if (box.width() == 0 || box.height() == 0) return {};
  return box;
}

int Face::draw(CImage& page, int x, int baseline, std::u32string_view text) const {
  const FT_GlyphSlot slot = handle_->face->glyph;
  const long end = handle_->walk(text, [&](long pen) {
    // The outline takes the fraction and the bitmap's place the whole pixels: a pen at 150 means 2
    // pixels and 22/64.
    FT_Outline_Translate(&slot->outline, pen % 64, 0);
    FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL);
    ink_glyph(page, slot->bitmap, x + static_cast<int>(pen / 64) + slot->bitmap_left, baseline - slot->bitmap_top);
  });
  return x + static_cast<int>((end + 32) / 64);
}

}  // namespace tevk
