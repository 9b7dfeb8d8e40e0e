#pragma once
// The mask of a page's layers: ink where the foreground shows.
#include "host/image/image.h"

namespace tevk {

class CPage;

/// The ink of all zones but pictures, and the page's rule lines. Light text on dark ground counts as ink.
CImage selector_from_zones(const CPage& page);

}  // namespace tevk
