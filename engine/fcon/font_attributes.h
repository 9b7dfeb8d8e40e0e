#pragma once
#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Classifies face, weight, slant, pitch and size of the page's letters and writes them to the letters.
RECERR pcon1(CPage& page);

}  // namespace tevk
