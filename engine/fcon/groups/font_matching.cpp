#include "engine/fcon/groups/font_matching.h"

namespace tevk {

void assign_page_fonts(FCON_STATE&) {}

}  // namespace tevk
