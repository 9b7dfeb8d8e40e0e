#pragma once
#include "engine/fwx/templates/template_search.h"

namespace tevk {

/// Makes a list of all that is near the cell one of its classes, the best first, without those that are much worse.
/// `rows` is the cell's height.
void fwx_clean_matches(FWX_MATCHES& found, int rows);

}  // namespace tevk
