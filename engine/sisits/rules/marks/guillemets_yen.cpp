#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule81(ShapeContext&) { return kNoOpinion; }
int sisits_rule82(ShapeContext&) { return kNoOpinion; }
int sisits_rule85(ShapeContext&) { return kNoOpinion; }
int sisits_rule86(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
