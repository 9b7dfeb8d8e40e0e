/*
 * Opens a font through FreeType and turns the outline of the loaded letter into grey pixels. The
 * outline has to be loaded, and scaled to 1/64 pixels, before it is drawn.
 */
#include "tools/models/printing/font_outlines.h"

#include <stdexcept>

namespace tevk {

FontFile::FontFile(const std::string& file) {
  if (!FT_Init_FreeType(&library_) && !FT_New_Face(library_, file.c_str(), 0, &face_)) return;
  // The destructor doesn't run when a constructor throws, so the library is released here.
  if (library_) FT_Done_FreeType(library_);
  throw std::runtime_error("can't use the font " + file + "; tools/install_packages fonts installs what is missing");
}

FontFile::~FontFile() {
  FT_Done_Face(face_);
  FT_Done_FreeType(library_);
}

OutlineInk FontFile::draw(int margin, int most) const {
  const auto whole = [](FT_Pos position) { return static_cast<int>(position >> 6); };
  FT_BBox box;
  FT_Outline_Get_CBox(&outline(), &box);
  OutlineInk ink{.left = whole(box.xMin) - margin, .bottom = whole(box.yMin) - margin, .levels = {}};
  // Rounds up where the left edge was rounded down: 130 units reach into a third pixel and give 3.
  ink.width = whole(box.xMax + kPixelUnits - 1) + margin - ink.left;
  ink.height = whole(box.yMax + kPixelUnits - 1) + margin - ink.bottom;
  if (ink.width <= 0 || ink.height <= 0 || ink.width > most || ink.height > most) return {};
  ink.levels.resize(static_cast<std::size_t>(ink.width) * ink.height);
  // Moves the outline itself, so it must be restored before another drawing.
  FT_Outline_Translate(&outline(), -ink.left * kPixelUnits, -ink.bottom * kPixelUnits);
  FT_Bitmap bitmap{};
  bitmap.rows = ink.height;
  bitmap.width = bitmap.pitch = ink.width;
  bitmap.buffer = ink.levels.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  return FT_Outline_Get_Bitmap(library_, &outline(), &bitmap) ? OutlineInk() : ink;
}

}  // namespace tevk
