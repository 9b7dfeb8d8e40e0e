#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule50(ShapeContext&) { return kNoOpinion; }
int sisits_rule51(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
