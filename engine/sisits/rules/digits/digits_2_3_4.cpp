#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule31(ShapeContext&) { return kNoOpinion; }
int sisits_rule32(ShapeContext&) { return kNoOpinion; }
int sisits_rule33(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
