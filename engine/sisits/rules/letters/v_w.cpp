#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule19(ShapeContext&) { return kNoOpinion; }
int sisits_rule22(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
