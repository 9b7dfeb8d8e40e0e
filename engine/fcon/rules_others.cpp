/*
 * Its rules ignore the shape they are given and answer that it doesn't fit, so no slant or form
 * comes from them.
 */
#include "engine/fcon/character_rules.h"

namespace tevk {

bool fcon_rule_2(ShapeContext&) { return false; }
bool fcon_rule_4(ShapeContext&) { return false; }
bool fcon_rule_dollar(ShapeContext&) { return false; }
bool fcon_rule_m(ShapeContext&) { return false; }
bool fcon_rule_0Oo(ShapeContext&) { return false; }
bool fcon_rule_q(ShapeContext&) { return false; }

}  // namespace tevk
