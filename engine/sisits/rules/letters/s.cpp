#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule08(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
