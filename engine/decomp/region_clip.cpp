#include "engine/decomp/region_clip.h"

namespace tevk {

void clip_outline_to_box(POLY_BASE&, const I2BOX&) {}
void clip_outline_tree(DLIST<POLY_BASE>&, const I2BOX&) {}

}  // namespace tevk
