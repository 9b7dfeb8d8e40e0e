/*
 * Takes page, regions and palette and leaves all three unchanged.
 */
#include "engine/zones/frames.h"

namespace tevk {

void add_frames(CPage&, const ISLIST<POLY_REGN>&, const Palette*) {}

}  // namespace tevk
