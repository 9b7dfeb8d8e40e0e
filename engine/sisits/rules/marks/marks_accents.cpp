#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule88(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
