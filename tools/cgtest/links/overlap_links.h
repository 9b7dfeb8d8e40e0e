#pragma once
#include <functional>

#include "tools/cgtest/links/diff_span.h"

namespace tevk {

/// Links the spans of both pages whose boxes overlap and that `accepts` takes as parts of the same thing; the order of
/// its arguments must not matter. Spans with equal boxes belong to each other alone.
void link_by_overlap(PAGE_PAIR& pair, const std::function<bool(const DIFF_SPAN&, const DIFF_SPAN&)>& accepts);

}  // namespace tevk
