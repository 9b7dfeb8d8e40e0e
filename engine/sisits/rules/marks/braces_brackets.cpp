#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule68(ShapeContext&) { return kNoOpinion; }
int sisits_rule69(ShapeContext&) { return kNoOpinion; }
int sisits_rule70(ShapeContext&) { return kNoOpinion; }
int sisits_rule71(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
