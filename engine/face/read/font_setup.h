#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Gives the words their final fonts, and goes over the spaces once more with these. A cancelled run throws
/// `RunCancelled`.
void setup_fonts_stage(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
