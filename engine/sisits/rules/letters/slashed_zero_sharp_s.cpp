#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule78(ShapeContext&) { return kNoOpinion; }
int sisits_rule80(ShapeContext&) { return kNoOpinion; }
int sisits_rule83(ShapeContext&) { return kNoOpinion; }
int sisits_rule87(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
