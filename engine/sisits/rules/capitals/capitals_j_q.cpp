#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule52(ShapeContext&) { return kNoOpinion; }
int sisits_rule53(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
