#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct TEXT_SIZE;

/// Measures the letter heights once more, word by word, now that the letters are known.
void reestimate_region_xheights(const ISLIST<POLY_REGN>& regions, DLIST<TEXT_SIZE>& page_sizes);

}  // namespace tevk
