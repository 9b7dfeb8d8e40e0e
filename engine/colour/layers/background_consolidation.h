#pragma once
#include "host/page/page.h"

namespace tevk {

/// A copy of a page's background in which a colour that dominates it is the same everywhere.
CImage consolidate_background(CPage& page, int method, const CImage& background, int merge_limit);

}  // namespace tevk
