#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule14(ShapeContext&) { return kNoOpinion; }

}  // namespace tevk
