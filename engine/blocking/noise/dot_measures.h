#pragma once
// How large the dots of a region's letters are, and how thick its strokes: by these noise is told from text.
#include <array>

namespace tevk {

class POLY_REGN;

struct SpeckCounts {
  int groups = 0;             // without the spaces
  std::array<int, 5> tiny{};  // outlines up to so many pixels wide and high, of groups without a dot
};

/// Sets the region's measures of dots, strokes and specks.
SpeckCounts measure_region_dots(POLY_REGN& region);
/// Sets only the mean size of the dots. What counts as one is told by fewer signs.
SpeckCounts measure_dot_size(POLY_REGN& region);

}  // namespace tevk
