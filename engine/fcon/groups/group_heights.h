#pragma once
#include "engine/fcon/records.h"

namespace tevk {

/// Whether neither its capitals nor its small letters tell how high it is.
bool group_lacks_heights(const FONT_GROUP& group);
/// Measures the groups that lack heights by all their letters, or takes heights from neighbouring words.
void estimate_missing_heights(FCON_STATE& state);

}  // namespace tevk
