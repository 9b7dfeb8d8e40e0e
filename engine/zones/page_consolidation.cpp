/*
 * Returns 0 at once and leaves the page as it is.
 */
#include "engine/zones/page_consolidation.h"

namespace tevk {

RECERR ConsolidatePage(CPage&, uint32_t) { return 0; }

}  // namespace tevk
