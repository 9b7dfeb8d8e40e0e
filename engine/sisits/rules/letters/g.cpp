#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule20(ShapeContext&) { return kNoOpinion; }
int sisits_rule21(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
