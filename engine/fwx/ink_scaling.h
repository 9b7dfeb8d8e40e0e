#pragma once
#include "engine/fwx/ink_rows.h"

namespace tevk {

/// A pixel of the answer is black when enough of what it covers is: the more, the blacker the whole cell is, so that
/// neither thin strokes nor small holes are lost.
FwxInkRows fwx_ink_scale(const FwxInkRows& ink, int width, int height);

}  // namespace tevk
