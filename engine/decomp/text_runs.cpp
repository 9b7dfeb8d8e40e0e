/*
 * The function has an empty body, so maps and gaps stay as they are.
 */
#include "engine/decomp/text_runs.h"

namespace tevk {

void track_text_runs(const CellMap&, const CellMap&, const DLIST<CLUMP>&) {}

}  // namespace tevk
