#include "engine/csel/prototype_matching.h"

namespace tevk {

void csel_sublines(CSEL_WORK_RECORD&, const CSEL_ENGINE_STATE&) {}

}  // namespace tevk
