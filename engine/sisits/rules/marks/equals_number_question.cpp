#include "engine/sisits/rules.h"

namespace tevk {

int sisits_rule60(ShapeContext&) { return kNoOpinion; }
int sisits_rule61(ShapeContext&) { return kNoOpinion; }
int sisits_rule62(ShapeContext&) { return kNoOpinion; }
QuestionMark sisits_rule60_aux1(ShapeContext&, const SISITS_GLYPH&, const SISITS_GLYPH&) { return {}; }

}  // namespace tevk
