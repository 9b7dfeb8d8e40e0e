#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule37(ShapeContext&) { return kNoOpinion; }
int sisits_rule38(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
