/*
 * Leaves all spacing as it is; fix_compounds answers false, so no compound counts as split.
 */
#include "engine/recog/spacing_fixes.h"

namespace tevk {

void fix_spacing_with_fonts(const ISLIST<POLY_REGN>&) {}
void fix_spacing(const ISLIST<POLY_REGN>&) {}
bool fix_compounds(const ISLIST<POLY_REGN>&) { return false; }

}  // namespace tevk
