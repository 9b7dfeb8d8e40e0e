#pragma once
// Reads the zones of a page.
#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Adds the letters of the page's text zones. Locates the zones first when that wasn't done, or when they were read
/// before. `known_letters` stand on the page for certain; null for none.
RECERR recognize_page(CPage& page, const CLetterCont* known_letters, CLetterCont& letters, ProgressListener progress);

}  // namespace tevk
