#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule74(ShapeContext&) { return kNoOpinion; }
int sisits_rule75(ShapeContext&) { return kNoOpinion; }
int sisits_rule76(ShapeContext&) { return kNoOpinion; }
int sisits_rule79(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
