#include "engine/fcon/groups/group_statistics.h"

namespace tevk {

FONT_GROUP collect_group_statistics(FCON_STATE&, const LetterRing&) { return {}; }

}  // namespace tevk
