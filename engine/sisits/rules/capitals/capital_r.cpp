#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule43(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
