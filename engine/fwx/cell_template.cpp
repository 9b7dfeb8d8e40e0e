#include "engine/fwx/template_search.h"

namespace tevk {

FWX_TEMPLATE fwx_cell_template_prepare(const FWX_BITMAP&) { return {}; }
int fwx_template_distance(const FWX_TEMPLATE&, const FWX_TEMPLATE&) { return 0; }

}  // namespace tevk
