#include "engine/sisits/shape_context.h"

namespace tevk {

void sisits_feature_setup(ShapeContext&) {}

}  // namespace tevk
