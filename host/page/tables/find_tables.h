#pragma once
// Tables become zones of their own, with cells. They are found once the page was read: letters part columns that no
// rule parts.
#include <cstdint>

#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Does nothing: before the page was read there is nothing that tells a table from a form, a chart or a box round text.
inline RECERR FindGriddedTables(CPage&, uint32_t /*descriptor*/) { return 0; }

/// Finds tables by the rules on the page.
RECERR TableParse(CPage& page);

/// Finds tables without rules among zones that are none yet.
RECERR FindNonGriddedTables(CPage& page, uint32_t descriptor);

}  // namespace tevk
