#include "engine/decomp/region_groups.h"

namespace tevk {

std::optional<int> collect_region_groups(DLIST<CHAR_GROUP>&, POLY_REGN&, SmallGroups) { return {}; }

}  // namespace tevk
