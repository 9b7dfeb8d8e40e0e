#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule13(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
