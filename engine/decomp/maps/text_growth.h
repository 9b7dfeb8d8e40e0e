#pragma once
#include "engine/decomp/cell_map.h"

namespace tevk {

class CHAR_GROUP;

/// Marks as text area what lies between a text group and the text around it, as far as no line, picture or text of the
/// other direction stands between them.
void spread_text_around_clump(const CHAR_GROUP& group, const RegionMaps& maps, int resolution);

}  // namespace tevk
