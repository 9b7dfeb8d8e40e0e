#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule44(ShapeContext&) { return kNoOpinion; }
int sisits_rule45(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
