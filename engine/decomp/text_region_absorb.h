#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;

/// Grows a new region that isn't text over the small text regions beside it, which are captions and labels.
void absorb_small_text_regions(DLIST<POLY_BASE>& siblings, POLY_REGN& region, int resolution);

}  // namespace tevk
