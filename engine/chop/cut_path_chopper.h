#pragma once
// Cuts a character along the path of least ink through its bitmap.
#include "engine/chop/chopper.h"
#include "engine/chop/cut_path.h"

namespace tevk {

/// The image is that of the cell, with a pixel of paper around it.
std::optional<ChopperCut> vpchop_chop_blob(const ChopperInput& input, const PIXELS& image);

/// The cut that goes through the least ink from one column of the page to another.
std::optional<CutPath> vp_find_path(const ChopperInput& input, const PIXELS& image, int from, int to);

}  // namespace tevk
