#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Commas lose their tails on coarse scans: where numbers still show some between their thousands, the full stops there
/// are commas too.
void correct_thousands_marks(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
