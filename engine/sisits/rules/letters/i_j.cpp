#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule06(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
