#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule65(ShapeContext&) { return kNoOpinion; }
int sisits_rule66(ShapeContext&) { return kNoOpinion; }
bool sisits_rule65_aux2(const ShapeContext&, const SIDE_PROFILE&, int) { return false; }

}  // namespace tevk
