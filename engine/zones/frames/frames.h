#pragma once
#include "host/base/geometry.h"
#include "host/base/list.h"
#include "host/image/image.h"

namespace tevk {

class CPage;
class POLY_REGN;

/// Makes frames of the boxes among the regions. Without a palette they get no colours.
void add_frames(CPage& page, const ISLIST<POLY_REGN>& other_regions, const Palette* palette);

}  // namespace tevk
