/*
 * Defines `dissolve_page_frames` with an empty body, so a call changes nothing.
 */
#include "engine/decomp/decompose.h"
#include "engine/decomp/region_edits.h"

namespace tevk {

void dissolve_page_frames(PageRegions) {}

}  // namespace tevk
