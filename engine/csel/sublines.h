#pragma once
// The lines that a glyph's top and bottom lie on, and which classes that suggests.
#include "engine/csel/csel_types.h"

namespace tevk {

/// From top to bottom. LineFit has them twice, for the top of a character in the high half and for its bottom in the
/// low.
enum Subline : uint8_t { kOnAscender = 8, kOnMean = 4, kOnBaseline = 2, kOnDescender = 1 };

/// Subline values; 0 for none.
struct GlyphPlace {
  uint8_t top = 0;
  uint8_t bottom = 0;
  bool operator==(const GlyphPlace&) const = default;
};
/// `scale` is 1200 / resolution.
GlyphPlace csel_sublines(const GlyphSample& glyph, int scale);

/// The same as bits of LineFit, by pixels, to be held against what a character allows; 0 when the lines aren't known.
struct GlyphLineFit {
  uint16_t top = 0;
  uint16_t bottom = 0;
};
GlyphLineFit csel_line_fit(const GlyphSample& glyph);

bool code_fits_lines(uint16_t code, const GlyphLineFit& place);

/// Which of the sets of class lists to try, 0..19. There are others for glyphs that must fit their line.
int choose_libset(GlyphPlace place, bool strict, CselContent content = CselContent::general);

}  // namespace tevk
