/*
 * Both functions have empty bodies, so a call leaves groups and maps unchanged.
 */
#include "engine/decomp/spread_text.h"

namespace tevk {

void spread_text(DLIST<CHAR_GROUP>&, const RegionMaps&, int) {}
void spread_pdf_groups(DLIST<CHAR_GROUP>&, const RegionMaps&) {}

}  // namespace tevk
