#pragma once
// Goes over the spaces between and inside words once more, now that letters and fonts are known.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Statistics of the fonts' gaps count as well.
void fix_spacing_with_fonts(const ISLIST<POLY_REGN>& regions);
void fix_spacing(const ISLIST<POLY_REGN>& regions);
/// Splits compounds that read as several words of a dictionary; whether there were any.
bool fix_compounds(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
