#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_BASE;

/// Takes away frames round a few letters whose sides are too short for rule lines, so that the letters stand free.
void remove_small_frames(DLIST<POLY_BASE>& tree);

}  // namespace tevk
