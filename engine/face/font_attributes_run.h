#pragma once
#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Sets the font attributes of the page's letters, one page at a time.
RECERR run_pcon(int session, CPage& page);

}  // namespace tevk
