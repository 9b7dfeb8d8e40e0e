#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule48(ShapeContext&) { return kNoOpinion; }
int sisits_rule49(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
