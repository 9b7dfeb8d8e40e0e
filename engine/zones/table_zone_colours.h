#pragma once
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_BASE;

/// Colours table zones after the coloured regions under them.
void set_tablezone_colors(CPage& page, const DLIST<POLY_BASE>& colour_regions, const Palette& palette);

}  // namespace tevk
