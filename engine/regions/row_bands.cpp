/*
 * Both calls return at once; box and region stay unchanged.
 */
#include "engine/regions/line_cutting.h"

namespace tevk {

void row_band_extent(const POLY_REGN&, const RowBand&, I2BOX&) {}
void lines_to_row_bands(POLY_REGN&) {}

}  // namespace tevk
