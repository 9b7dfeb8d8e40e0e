#pragma once
// How many pixels of a scan make an inch, whatever its file says.
#include "host/image/image.h"

namespace tevk {

/// Gives the image the resolution that its file claims, in dots per inch, as long as the size of the page or of its
/// print agrees with it, and otherwise the one that they tell. 0 for what the file doesn't claim.
void set_believable_resolution(CImage& scan, int claimed_x, int claimed_y);

}  // namespace tevk
