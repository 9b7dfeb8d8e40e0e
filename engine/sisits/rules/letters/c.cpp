#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule12(ShapeContext&) { return kNoOpinion; }
void sisits_rule12_aux3(ShapeContext&, bool) {}

}  // namespace tevk
