#pragma once
#include <optional>

#include "host/base/histogram.h"

namespace tevk {

/// The value between the first and the last peak that is rarest; none when the counts don't part there.
std::optional<int> two_peak_valley(const HISTOGRAM& counts);

}  // namespace tevk
