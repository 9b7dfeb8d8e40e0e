#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule46(ShapeContext&) { return kNoOpinion; }
int sisits_rule47(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
