#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule34(ShapeContext&) { return kNoOpinion; }
int sisits_rule35(ShapeContext&) { return kNoOpinion; }
int sisits_rule36(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
