#pragma once
// Tables become zones of their own, with cells. They are found once the page was read: letters part columns that no
// rule parts, and tell a ruled table from a form, a chart or a box round text.
#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Finds tables by the rules on the page, or only the cells of zones that are marked as tables.
RECERR TableParse(CPage& page, bool only_marked = false);

/// Finds tables without rules among zones that are none yet.
RECERR FindNonGriddedTables(CPage& page);

}  // namespace tevk
