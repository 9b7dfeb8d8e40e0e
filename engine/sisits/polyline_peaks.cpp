#include "engine/sisits/polyline.h"

namespace tevk {

PolylinePeaks prof_count_peaks(const POLYLINE&) { return {}; }
PolylinePeaks polyline_count_peaks2(const POLYLINE&) { return {}; }
PolylineStretch profile_local_min(const POLYLINE&, int) { return {}; }
ProminentPeaks polyline_prominent_peaks(const POLYLINE&, int) { return {}; }
PolylineStretch profile_find_bump(const POLYLINE&, const BumpSearch&) { return {}; }
PolylineStretch profile_jump_scan(const POLYLINE&, int, int, bool) { return {}; }

}  // namespace tevk
