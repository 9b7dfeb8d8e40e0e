/*
 * Gives no slot for any code, whatever its value.
 */
#include "engine/fcon/groups/font_groups.h"

namespace tevk {

std::optional<int> fcon_char_slot(uint16_t) { return {}; }

}  // namespace tevk
