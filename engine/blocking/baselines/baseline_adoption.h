#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Lines with a mean distance up to this from their baseline are well fitted.
constexpr double kGoodFit = 0.5;  // pixels

/// Gives lines whose baseline can't be trusted one that follows from a line beside, above or below, when their letters
/// fit it better.
void adopt_baselines(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
