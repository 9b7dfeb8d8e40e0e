#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule72(ShapeContext&) { return kNoOpinion; }
int sisits_rule73(ShapeContext&) { return kNoOpinion; }
int sisits_rule77(ShapeContext&) { return kNoOpinion; }
int sisits_rule84(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
