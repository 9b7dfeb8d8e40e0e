#pragma once
// Whether regions have a fixed pitch: those that are in doubt do as the rest of the page.
#include <vector>

namespace tevk {

class POLY_REGN;

/// Tries the pitches of the page's fixed regions on those that seem proportional, then decides on each region.
void decide_pitch_regions(const std::vector<POLY_REGN*>& regions);

}  // namespace tevk
