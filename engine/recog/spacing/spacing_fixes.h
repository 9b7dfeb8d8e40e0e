#pragma once
// Goes over the spaces between and inside words once more, now that letters and fonts are known. Words that change have
// no readings then.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// By the gaps of the fonts.
void fix_spacing_with_fonts(const ISLIST<POLY_REGN>& regions);
/// The same, where signs go with the nearer word.
void fix_spacing(const ISLIST<POLY_REGN>& regions);
/// Splits compounds whose parts are words of their own; whether there were any.
bool fix_compounds(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
