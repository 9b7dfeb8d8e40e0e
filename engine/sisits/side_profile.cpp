#include "engine/sisits/side_profile.h"

namespace tevk {

void side_profile_build(SISITS_GLYPH&, GlyphSide) {}
void glyph_features_build(SISITS_GLYPH&) {}

}  // namespace tevk
