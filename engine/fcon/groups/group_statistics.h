#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Measures the font of some letters.
FONT_GROUP collect_group_statistics(FCON_STATE& state, const LetterRing& letters);

/// Whether neither its capitals nor its small letters tell how high it is.
bool group_lacks_heights(const FONT_GROUP& group);
/// Takes heights from neighbouring lines for the groups that lack them.
void estimate_missing_heights(FCON_STATE& state);

}  // namespace tevk
