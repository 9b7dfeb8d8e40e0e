#pragma once
namespace tevk {

class POLY_REGN;

/// Moves the horizontal edges of a region's outline to its content.
void tighten_outline_to_children(POLY_REGN& region);

}  // namespace tevk
