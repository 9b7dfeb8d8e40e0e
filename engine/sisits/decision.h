#pragma once
#include "engine/sisits/shape_context.h"

namespace tevk {

/// Tries the rules until one accepts the measured glyph, and lets others tell the characters of a class apart. Answers
/// a code of internal_codes.h; 0 for none.
int sisits_decide(ShapeContext& shape);

}  // namespace tevk
