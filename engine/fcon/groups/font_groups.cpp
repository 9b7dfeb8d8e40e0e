#include "engine/fcon/groups/font_groups.h"

namespace tevk {

void fcon_build_font_groups(FCON_STATE&) {}

}  // namespace tevk
