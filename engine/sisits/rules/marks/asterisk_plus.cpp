#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule64(ShapeContext&) { return kNoOpinion; }
int sisits_rule67(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
