/*
 * Cuts nothing: the call returns at once and both maps stay unchanged.
 */
#include "engine/decomp/gap_cutting.h"

namespace tevk {

void cut_map_gaps(const CellMap&, uint8_t, const I2BOX&, const CellMap&) {}

}  // namespace tevk
