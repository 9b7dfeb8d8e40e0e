#pragma once
#include <string>

#include "host/base/errors.h"
#include "host/page/page.h"

namespace tevk {

/// Splits a page whose zones were located into layers, and writes them with `layers.txt`, which lists them. The first
/// page goes into the folder itself, the others into folders with their numbers there.
RECERR write_layers(CPage& page, const std::string& folder);

}  // namespace tevk
