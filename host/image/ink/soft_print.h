#pragma once
// Print whose edges a coarse scan, or a camera, has made soft.
#include <optional>

#include "host/image/image.h"

namespace tevk {

/// How many pixels the middle edge of the print takes from paper to ink; 0 where there is none.
double edge_width(const CImage& grey);

/// Small print as it was before a lens or a coarse scan blurred it, as far as that can be told. None where its edges
/// are so narrow that letters stand apart.
std::optional<CImage> in_focus(const CImage& grey, double edge);

/// Takes a part of the softness back from print whose edges are about so many pixels wide.
CImage sharpened(const CImage& grey, double edge = 3);

}  // namespace tevk
