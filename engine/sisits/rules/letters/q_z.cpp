#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule25(ShapeContext&) { return kNoOpinion; }
int sisits_rule26(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
