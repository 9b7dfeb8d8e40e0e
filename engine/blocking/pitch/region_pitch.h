#pragma once
namespace tevk {

class POLY_REGN;

/// Lays cells about as wide as the region's pitch, and tells by how they fit whether it has a fixed one.
void measure_region_pitch(POLY_REGN& region);

}  // namespace tevk
