#include "engine/decomp/map_codes.h"

namespace tevk {

void clear_map_bits(const CellMap&, uint8_t) {}
void normalise_map_codes(const CellMap&) {}
void extrapolate_separators(const CellMap&) {}

}  // namespace tevk
