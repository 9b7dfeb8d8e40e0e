#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule63(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
