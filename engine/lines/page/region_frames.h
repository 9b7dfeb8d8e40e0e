#pragma once
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_REGN;

/// Gives the page four lines around each box that stands out by its colour alone, without lines of its own.
void add_region_frames(CPage& page, const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
