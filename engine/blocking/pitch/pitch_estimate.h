#pragma once
namespace tevk {

class POLY_REGN;

/// Finds the region's most likely pitch by the distances of its gaps.
void estimate_pitch(const POLY_REGN& region);

}  // namespace tevk
