#pragma once
// Which way an outline runs just before and just behind a chop.
#include "engine/model/cuts/chop.h"

namespace tevk {

/// Sets the chop's two vectors. `height` is that of small letters.
void chop_tangents(CHOP& chop, int height);
void outline_tangents(const DLIST<CHOP>& chops, int height);

}  // namespace tevk
