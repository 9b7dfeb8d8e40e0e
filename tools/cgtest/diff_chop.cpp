#include "tools/cgtest/diff_chop.h"

namespace tevk {

DIFF_CHOP::DIFF_CHOP() : ERR_COUNT({}, kSegmentationCounters) {}
void DIFF_CHOP::diff_chops(TEST_PAGE&, TEST_PAGE&) {}

}  // namespace tevk
