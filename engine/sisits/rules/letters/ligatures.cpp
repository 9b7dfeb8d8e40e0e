#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule27(ShapeContext&) { return kNoOpinion; }
int sisits_rule28(ShapeContext&) { return kNoOpinion; }
int sisits_rule29(ShapeContext&) { return kNoOpinion; }
int sisits_rule30(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
