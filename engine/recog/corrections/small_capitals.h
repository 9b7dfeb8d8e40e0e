#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Finds the words that are set in small capitals.
void set_small_caps(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
