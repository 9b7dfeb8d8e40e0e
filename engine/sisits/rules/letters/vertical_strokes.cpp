#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule10(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
