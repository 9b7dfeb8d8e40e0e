/*
 * Answers 0 at once, with the regions' lists left untouched.
 */
#include "engine/decomp/decompose.h"

namespace tevk {

int decomp_image_entry(const DecompositionInput&, PageRegions) { return 0; }

}  // namespace tevk
