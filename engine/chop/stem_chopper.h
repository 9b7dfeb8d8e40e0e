#pragma once
// Cuts through the middle of a stroke that is as thick as two: there the stems of two letters have run together along
// their height, and no outline shows a notch.
#include "engine/chop/chopper.h"

namespace tevk {

/// The image is that of the cell, with a pixel of paper around it.
std::optional<ChopperCut> stemchop_chop_blob(const ChopperInput& input, const PIXELS& image);
/// Whether it would cut the cell.
bool has_double_stem(const CHAR_RESULT& cell, const DLIST<CHAR_GROUP>& groups);

}  // namespace tevk
