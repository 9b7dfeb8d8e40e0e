#pragma once
// Finishes a page that was read.
#include <cstdint>

#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Brings lines, frames, zones and letters into their final form and frees the engine's data of the page.
RECERR post_process_page(CPage& page, bool without_forms);

}  // namespace tevk
