#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule16(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
