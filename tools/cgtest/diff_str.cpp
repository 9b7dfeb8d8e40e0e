#include "tools/cgtest/diff_str.h"

namespace tevk {

DIFF_STR::DIFF_STR() : ERR_COUNT({}, kSegmentationCounters) {}
void DIFF_STR::mark_refinement(const std::vector<POLY_REGN*>&, bool) {}

}  // namespace tevk
