/*
 * Clustering leaves the outline unchanged, whatever number it is given.
 */
#include "engine/chop/cut_selection.h"

namespace tevk {

void cluster_chops(POLY_STEP&, int) {}

}  // namespace tevk
