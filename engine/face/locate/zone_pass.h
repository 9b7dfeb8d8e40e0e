#pragma once
#include <cstdint>

#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Locates the zones of a scanned page: by its bilevel image, with colours as far as they are kept. The engine's data
/// then hang on the page.
RECERR pparse_locate_zones(CPage& page, uint32_t descriptor, uint32_t options, ProgressListener progress);

}  // namespace tevk
