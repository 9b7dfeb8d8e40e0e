#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Marks the regions that were printed in dots or in separate cells.
void detect_dot_matrix(const ISLIST<POLY_REGN>& regions, int resolution);

}  // namespace tevk
