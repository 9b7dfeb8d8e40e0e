#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule03(ShapeContext&) { return kNoOpinion; }
int sisits_rule04(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
