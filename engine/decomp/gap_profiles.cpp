/*
 * Appends no gaps: the list comes back as it was passed.
 */
#include "engine/decomp/gap_search.h"

namespace tevk {

void find_gaps(const GapSearch&, Axis, const I2BOX&, const I2BOX&, GapLevel, DLIST<CLUMP>&) {}

}  // namespace tevk
