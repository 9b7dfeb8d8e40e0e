/*
 * Each rule answers false at once, so the shape's slant and form stay as the caller set them.
 */
#include "engine/fcon/character_rules.h"

namespace tevk {

bool fcon_rule_b(ShapeContext&) { return false; }
bool fcon_rule_Cc(ShapeContext&) { return false; }
bool fcon_rule_d(ShapeContext&) { return false; }
bool fcon_rule_e(ShapeContext&) { return false; }
bool fcon_rule_Pp(ShapeContext&) { return false; }

}  // namespace tevk
