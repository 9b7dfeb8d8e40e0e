#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule23(ShapeContext&) { return kNoOpinion; }
int sisits_rule24(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
