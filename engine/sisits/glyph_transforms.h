#pragma once
// Changes to a glyph's bitmap. Unless something else is said, both arguments may be the same, and profiles are left to
// be built anew. Those that answer a number answer the rows that are left, 0 for an empty glyph.
#include "engine/sisits/shape_measures.h"

namespace tevk {

/// Swaps rows and columns; `to` must be another record.
void glyph_transpose(SISITS_GLYPH& to, const SISITS_GLYPH& from);
/// Adds the ink of the transposed glyph.
void glyph_transpose_or(SISITS_GLYPH& to, const SISITS_GLYPH& from);

/// Cuts the white around the ink off.
int glyph_trim(SISITS_GLYPH& to, const SISITS_GLYPH& from);
void glyph_crop(SISITS_GLYPH& to, const SISITS_GLYPH& from, const GlyphWindow& window);

/// Twice as large, with corners rounded; for glyphs of at most 32 rows and columns.
int glyph_double(SISITS_GLYPH& to, const SISITS_GLYPH& from);
/// Halves the glyph at least once, until it has no more rows and columns. Of each two pixels the left one stays.
int glyph_shrink_to(SISITS_GLYPH& to, const SISITS_GLYPH& from, int most_rows, int most_cols);
inline int glyph_shrink_to_64(SISITS_GLYPH& to, const SISITS_GLYPH& from) {
  return glyph_shrink_to(to, from, kMaxGlyphRows, kMaxGlyphRows);
}
/// Halves packed pixels in place; answers how many bytes are left.
int glyph_halve_width(uint8_t* row, int bytes, int times);

/// Gives each pixel the colour of most pixels around it.
int glyph_smooth(SISITS_GLYPH& to, const SISITS_GLYPH& from);
int glyph_erode(SISITS_GLYPH& to, const SISITS_GLYPH& from);
int glyph_dilate(SISITS_GLYPH& to, const SISITS_GLYPH& from);
/// Takes thin spurs off a side whose profile is there; whether there were any.
bool glyph_cut_spurs(SISITS_GLYPH& glyph, bool right_side);

/// Shifts the rows so that a stroke leaning by the angle stands upright; an empty glyph when that can't be done.
/// Answers the column where the ink began. A glyph that wouldn't stay below `most_cols` columns, 2 to 64, is halved.
int glyph_shear(SISITS_GLYPH& to, const SISITS_GLYPH& from, int angle, int most_cols);
inline int glyph_shear_64(SISITS_GLYPH& to, const SISITS_GLYPH& from, int angle) {
  return glyph_shear(to, from, angle, kMaxGlyphRows);
}

/// Sets what the glyph remembers of its ink.
void glyph_ink_stats(SISITS_GLYPH& glyph);

}  // namespace tevk
