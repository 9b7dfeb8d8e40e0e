#pragma once
#include "engine/zones/content/zone_check.h"

namespace tevk {

/// Judges a doubtful text zone by what stands around it: text, graphic or noise.
ZoneContent zone_neighbourhood_verdict(const ZONE_CHECK_ENTRY& entry, const ZONE_CHECK& zones, const CPage& page);

}  // namespace tevk
