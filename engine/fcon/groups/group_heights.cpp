#include "engine/fcon/groups/group_statistics.h"

namespace tevk {

bool group_lacks_heights(const FONT_GROUP&) { return true; }
void estimate_missing_heights(FCON_STATE&) {}

}  // namespace tevk
