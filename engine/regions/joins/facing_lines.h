#pragma once
// Text lines side by side: whether one goes on in the other.
#include "host/base/parameter.h"

namespace tevk {

class TEXT_LINE;

/// How far the baselines of parts of one line may differ, in x-heights.
inline DOUBLE_THRESHOLD regntidy_hjoin_baseline_xheight_limit{0.6};

/// How much lower the first line's baseline runs where the lines face each other. The page's skew leads over the gap.
double baseline_step(const TEXT_LINE& line, const TEXT_LINE& other, double skew);

}  // namespace tevk
