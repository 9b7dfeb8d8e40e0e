#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Cuts characters that run together where letters are known to stand, and reads the pieces. Does nothing on a page
/// that brings no letters along.
void cut_at_known_letters(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
