#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule09(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
