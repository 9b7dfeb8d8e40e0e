#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule01(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
