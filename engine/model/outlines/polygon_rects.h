#pragma once
// Outlines as sets of rectangles.
#include <span>
#include <vector>

#include "engine/model/outlines/vector_outline.h"
#include "host/base/geometry.h"

namespace tevk {

/// Disjoint rectangles that cover what an outline encloses, from top to bottom. Slanted edges are covered as well.
std::vector<tagRECT> polygon_to_rects(I2COORD start, std::span<const I2COORD> steps);
/// A rectangular outline counts with all that its box has taken in.
std::vector<tagRECT> polygon_to_rects(const POLY_VECT& outline);

/// The same for an outline that no row enters twice: one rectangle below the other.
std::vector<tagRECT> band_rects(I2COORD start, std::span<const I2COORD> steps);
inline std::vector<tagRECT> band_rects(const POLY_VECT& outline) { return band_rects(outline.start, outline.steps()); }

}  // namespace tevk
