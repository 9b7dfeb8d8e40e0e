#pragma once
#include "engine/fwx/ink_rows.h"

namespace tevk {

/// Makes bold strokes thinner; empty when the cell isn't bold, or not much would be left.
FwxInkRows fwx_erode_bold(const FwxInkRows& ink);

}  // namespace tevk
