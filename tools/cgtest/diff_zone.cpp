#include "tools/cgtest/diff_zone.h"

namespace tevk {

DIFF_ZONE::DIFF_ZONE() : ERR_COUNT({}, kPlainCounters) {}

}  // namespace tevk
