#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule39(ShapeContext&) { return kNoOpinion; }
int sisits_rule40(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
