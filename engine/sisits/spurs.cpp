#include "engine/sisits/glyph_transforms.h"

namespace tevk {

bool glyph_cut_spurs(SISITS_GLYPH&, bool) { return false; }

}  // namespace tevk
