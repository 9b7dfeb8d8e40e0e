#pragma once
// Cuts a character along the path of least ink through its bitmap.
#include "engine/chop/chopper.h"

namespace tevk {

std::optional<ChopperCut> vpchop_chop_blob(const ChopperInput& input, const PIXELS& image);

}  // namespace tevk
