#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule11(ShapeContext&) { return kNoOpinion; }
int sisits_rule15(ShapeContext&) { return kNoOpinion; }
int sisits_rule18(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
