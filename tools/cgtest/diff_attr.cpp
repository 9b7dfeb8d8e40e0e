#include "tools/cgtest/diff_attr.h"

namespace tevk {

DIFF_ATTR::DIFF_ATTR() : ERR_COUNT({}, kPlainCounters) {}

}  // namespace tevk
