#pragma once
// Labels of charts and tables, credits of pictures: single lines that run up or down an upright page.
#include <span>
#include <vector>

#include "host/page/zone.h"

namespace tevk {

class CImage;

/// How text runs whose letters these are: up (WT_LEFTTEXT) or down (WT_RIGHTTEXT). WT_GRAPHIC where they don't tell.
ZONETYPE side_text_type(const CImage& ink, std::span<const tagRECT> letters);

/// Finds zones of such text, and clears them: what stands beside it is searched without it.
std::vector<CZone> take_side_text(CImage& ink);

}  // namespace tevk
