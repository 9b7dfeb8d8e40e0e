#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Smooths the outlines of regions whose groups are ragged.
void smooth_ragged_regions(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
