#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule54(ShapeContext&) { return kNoOpinion; }
int sisits_rule55(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
