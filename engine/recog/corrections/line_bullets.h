#pragma once
namespace tevk {

class POLY_REGN;

/// Reads the solid discs that lines begin with as bullets; classifiers take them for filled letters.
void fix_bullets(POLY_REGN& region);

}  // namespace tevk
