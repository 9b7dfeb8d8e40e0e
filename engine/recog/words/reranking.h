#pragma once
// Ranks words anew after their characters or borders changed.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// All words of the region.
void rebuild_region_words(POLY_REGN& region);
/// The words of the page that were marked for it, and those without readings. Also tells noise from text anew.
void rerate_words_after_fix(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
