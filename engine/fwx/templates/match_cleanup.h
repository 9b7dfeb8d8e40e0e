#pragma once
#include "engine/fwx/templates/template_search.h"

namespace tevk {

/// Makes a list of all that is near the cell one of its classes, the best first, without those that are much worse.
/// The size class is that of the cell as it was compared last, `rows` the height that it is printed in.
void fwx_clean_matches(FWX_MATCHES& found, int size_class, int rows);

}  // namespace tevk
