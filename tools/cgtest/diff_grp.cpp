#include "tools/cgtest/diff_grp.h"

namespace tevk {

DIFF_GRP::DIFF_GRP() : ERR_COUNT({}, kSegmentationCounters) {}
void DIFF_GRP::diff_cells(TEST_PAGE&, TEST_PAGE&) {}

}  // namespace tevk
