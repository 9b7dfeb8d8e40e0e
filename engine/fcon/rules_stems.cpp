/*
 * A shape never fits here: the rules take it unnamed, read nothing from it, and leave its slant
 * and form as they were.
 */
#include "engine/fcon/character_rules.h"

namespace tevk {

bool fcon_rule_H(ShapeContext&) { return false; }
bool fcon_rule_n(ShapeContext&) { return false; }
bool fcon_rule_r(ShapeContext&) { return false; }
bool fcon_rule_t(ShapeContext&) { return false; }
bool fcon_rule_Uu(ShapeContext&) { return false; }
bool fcon_rule_Ww(ShapeContext&) { return false; }
bool fcon_rule_Yy(ShapeContext&) { return false; }

}  // namespace tevk
