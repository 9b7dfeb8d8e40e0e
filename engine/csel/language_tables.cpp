#include "engine/csel/language_tables.h"

namespace tevk {

bool csem_init(int) { return false; }
void csel_release_tables() {}
void csel_bind_tables(CSEL_ENGINE_STATE&) {}
std::span<const CSEL_PROTOTYPE> csel_prototypes(CSEL_PLACE, int) { return {}; }
std::span<const CSEL_LIMITS> csel_limits(CSEL_PLACE, int) { return {}; }
CSEL_ASPECTS csel_aspect_range(uint16_t, CselContent) { return {}; }

}  // namespace tevk
