#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule07(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
