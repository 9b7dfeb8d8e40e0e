#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Groups the letters of a batch by font, as words that share a glyph are set in the same one, and measures the groups.
void fcon_build_font_groups(FCON_STATE& state);

}  // namespace tevk
