#pragma once
#include "engine/sisits/rule_notation.h"

namespace tevk {

/// A glyph of two parts above each other.
struct DotGap {
  int upper = 0;      // rows above the gap
  int lower_row = 0;  // the first one below it
  int lower = 0;      // rows below it
  int upper_width = 0;
  int lower_width = 0;

  int rows() const { return lower_row - upper; }
};

/// Whether white rows part the glyph.
bool find_dot_gap(const GlyphView& view, DotGap& gap);

}  // namespace tevk
