/*
 * Returns 0 and leaves the page's lines as they are.
 */
#include "engine/lines/page_lines.h"

namespace tevk {

RECERR VoteLines(CPage&, const DLIST<POLY_BASE>&, const ISLIST<POLY_REGN>&, const Palette*) { return 0; }

}  // namespace tevk
