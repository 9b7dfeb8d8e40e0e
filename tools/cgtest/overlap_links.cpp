/*
 * Supplies link_by_overlap with an empty body, so calling it links nothing.
 */
#include "tools/cgtest/err_count.h"

namespace tevk {

void ERR_COUNT::link_by_overlap() {}

}  // namespace tevk
