#pragma once
namespace tevk {

class POLY_REGN;

/// Turns overlapping lines into bands that don't overlap.
void lines_to_row_bands(POLY_REGN& region);

}  // namespace tevk
