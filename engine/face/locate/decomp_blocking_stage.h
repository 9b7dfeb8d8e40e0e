#pragma once
// The two large steps of zone location: from the page's image to regions, and from these to blocks of text lines.
#include "engine/decomp/cell_map.h"
#include "engine/face/engine_context.h"
#include "host/base/errors.h"

namespace tevk {

/// Tells a viewer that the blocks are found; whether the developer wants to see it once more.
bool ask_for_restart();

struct StageAnswer {
  RECERR error = 0;
  bool run_again = false;
};
/// Fills the context's lists. Its tree holds the regions of the page's zones; `separators` tells where colours change.
StageAnswer decompose_and_block(PPARSE_CONTEXT& context, CellMap separators);

}  // namespace tevk
