/*
 * Answers false for a cell without looking at it.
 */
#include "engine/fwx/template_search.h"

namespace tevk {

bool fwx_template_classify(FWX_CELL&) { return false; }

}  // namespace tevk
