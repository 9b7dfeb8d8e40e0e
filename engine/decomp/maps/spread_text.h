#pragma once
#include "engine/decomp/cell_map.h"
#include "host/base/list.h"

namespace tevk {

class CHAR_GROUP;

/// Grows text areas around the text groups until they meet their neighbours on the line and the lines above and below.
void spread_text(DLIST<CHAR_GROUP>& groups, const RegionMaps& maps, int resolution);

/// Settles the doubtful groups of a textual PDF page by the text areas around them.
void spread_pdf_groups(DLIST<CHAR_GROUP>& groups, const RegionMaps& maps);

}  // namespace tevk
