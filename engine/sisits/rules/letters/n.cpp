#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule05(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
