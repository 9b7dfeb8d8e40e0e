#pragma once
namespace tevk {

class POLY_REGN;

/// Parts the region's lines into cells about as wide as its pitch, which becomes the mean width of the cells. Leaves
/// the boundaries in the lines, and how well they fit in the region's figures. False when there are too few words to
/// tell.
bool lay_pitch_grid(const POLY_REGN& region);

}  // namespace tevk
