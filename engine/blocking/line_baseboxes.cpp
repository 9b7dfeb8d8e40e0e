/*
 * Answers that no members were built, and changes neither line nor page.
 */
#include "engine/blocking/line_baseboxes.h"

namespace tevk {

int make_line_baseboxes(BK_LINE&, BlockingPage&, int) { return 0; }

}  // namespace tevk
