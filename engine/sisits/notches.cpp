#include "engine/sisits/side_profile.h"

namespace tevk {

bool side_profile_bumps(SISITS_GLYPH&, GlyphSide, bool) { return false; }

}  // namespace tevk
