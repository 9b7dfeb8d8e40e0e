#pragma once
#include "engine/decomp/groups/line_part_records.h"

namespace tevk {

/// Decides for the pieces beside characters whether they belong to the line or to the character.
void settle_line_parts_near_text(LinePartGrid& grid, int dpi, int page_height);

}  // namespace tevk
