#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule56(ShapeContext&) { return kNoOpinion; }
int sisits_rule57(ShapeContext&) { return kNoOpinion; }
int sisits_rule58(ShapeContext&) { return kNoOpinion; }
int sisits_rule59(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
