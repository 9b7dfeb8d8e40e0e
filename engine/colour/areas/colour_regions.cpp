/*
 * Both functions here have empty bodies, so calling them leaves their arguments untouched.
 */
#include "engine/colour/areas/colour_regions.h"

namespace tevk {

void new_outlines_from_pdf_letters(CPage&, DLIST<POLY_BASE>&, const ColourRegions&) {}
void combine_parser_outlines(DLIST<POLY_BASE>&, ISLIST<POLY_REGN>&, ColourRegions&, bool) {}

}  // namespace tevk
