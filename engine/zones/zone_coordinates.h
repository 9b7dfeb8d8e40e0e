#pragma once
#include <cstdint>

#include "host/base/errors.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_BASE;

/// Fits the zones to their letters and takes away what overlaps.
RECERR AdjustZoneCoords(CPage& page, uint32_t descriptor);

/// Deletes a zone that no letter belongs to; the letters of later zones are renumbered.
RECERR delete_empty_zone(CPage& page, int zone);

/// Colours table zones after the coloured regions under them.
void set_tablezone_colors(CPage& page, const DLIST<POLY_BASE>& colour_regions, const Palette& palette);

}  // namespace tevk
