#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule17(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
