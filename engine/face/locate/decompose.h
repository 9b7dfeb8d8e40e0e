#pragma once
// Page decomposition: from a page image to a tree of outlines whose top nodes are regions with their character groups.
#include "engine/decomp/decomposition_run.h"

namespace tevk {

/// Builds the page's regions. A cancelled run leaves the lists empty.
void decomp_image_entry(const DecompositionInput& input, PageRegions regions);

}  // namespace tevk
