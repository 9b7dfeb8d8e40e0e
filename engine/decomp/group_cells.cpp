/*
 * Gives each group a default box and a score of zero, and paints nothing.
 */
#include "engine/decomp/group_cells.h"

namespace tevk {

I2BOX group_cell_box(const CHAR_GROUP&, const RegionMaps&) { return {}; }
int group_text_score(const CHAR_GROUP&) { return 0; }
void paint_group_class(const CHAR_GROUP&, const GroupPaint&, const RegionMaps&) {}

}  // namespace tevk
