#pragma once
#include <cstdint>

#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Locates the zones of a PDF page by its colour image and what the file tells. kErrTaggedPdf: its structure tags do it
/// better.
RECERR pparse_page(CPage& page, ProgressListener progress);

}  // namespace tevk
