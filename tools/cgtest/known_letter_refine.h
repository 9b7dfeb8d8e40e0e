#pragma once

namespace tevk {

class POLY_REGN;

/// Cuts the region's text as the reference has it where that reads better.
void known_letter_refine(POLY_REGN& region);

}  // namespace tevk
