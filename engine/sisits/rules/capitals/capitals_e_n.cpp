#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule41(ShapeContext&) { return kNoOpinion; }
int sisits_rule42(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
