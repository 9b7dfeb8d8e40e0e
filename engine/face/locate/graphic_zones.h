#pragma once
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_REGN;

/// Adds zones for the blocks of vertical text among the graphics whose letters tell how they stand; the others become
/// plain graphics.
void make_rotated_text_zones(CPage& page, const ISLIST<POLY_REGN>& other_regions, const Palette* palette);

/// Adds a zone for each graphic and picture. `without_vertical_text` leaves out the blocks that have such zones
/// already.
void make_graphic_zones(CPage& page, const ISLIST<POLY_REGN>& other_regions, bool without_vertical_text);

}  // namespace tevk
