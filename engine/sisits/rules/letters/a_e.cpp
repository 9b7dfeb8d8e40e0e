#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule00(ShapeContext&) { return kNoOpinion; }
int sisits_rule02(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
