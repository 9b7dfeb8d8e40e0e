#pragma once
// The part of a glyph that its accent takes, measured row by row and column by column.
#include <array>
#include <cstdint>

#include "engine/csel/csel_types.h"

namespace tevk {

/// Larger glyphs aren't analysed.
constexpr int kAccentGlyphLimit = 724;

struct AccentZone {
  int width = 0;   // of the mark, from `left`
  int height = 0;  // from the top of the glyph
  int left = 0;
  int glyph_width = 0;
  int glyph_height = 0;
  bool split = false;  // the mark has two parts, or a thin middle
  std::array<uint16_t, kAccentGlyphLimit> row_ink;
  std::array<uint16_t, kAccentGlyphLimit> row_runs;
  std::array<uint16_t, kAccentGlyphLimit> column_ink;  // in the rows of the zone

  int right() const { return left + width; }
};

/// Finds the rows above the letter, or takes the whole glyph when it is a mark `alone`, and the columns of the mark in
/// them. `dots_or_ring` tells that no other accent is possible. The zone has no width when there is no mark.
AccentZone find_accent_zone(const CSEL_GLYPH& glyph, bool alone, bool dots_or_ring);

/// Black pixels of a row from one column to before another.
int count_row_ink(const CSEL_GLYPH& glyph, int row, int from, int to);

}  // namespace tevk
