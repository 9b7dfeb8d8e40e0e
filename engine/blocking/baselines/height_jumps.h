#pragma once
namespace tevk {

class POLY_REGN;

/// Splits lines where the size of the letters changes for good, as between two columns. Needs letters that were read.
void split_at_height_jumps(POLY_REGN& region);

}  // namespace tevk
