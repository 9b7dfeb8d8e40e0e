#pragma once
// Finds the zones of a page.
#include <cstdint>

#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Makes OCR zones of the text, tables and pictures on the page and hangs the engine's data on it.
RECERR locate_zones(CPage& page, uint32_t descriptor, uint32_t options, ProgressListener progress);

}  // namespace tevk
