/*
 * Answers false in each of these rules without looking at the shape context or changing it; they
 * share no state, so the order of calls makes no difference.
 */
#include "engine/fcon/character_rules.h"

namespace tevk {

bool fcon_rule_A(ShapeContext&) { return false; }
bool fcon_rule_B(ShapeContext&) { return false; }
bool fcon_rule_D(ShapeContext&) { return false; }
bool fcon_rule_E(ShapeContext&) { return false; }
bool fcon_rule_F(ShapeContext&) { return false; }
bool fcon_rule_K(ShapeContext&) { return false; }
bool fcon_rule_L(ShapeContext&) { return false; }
bool fcon_rule_M(ShapeContext&) { return false; }
bool fcon_rule_N(ShapeContext&) { return false; }
bool fcon_rule_R(ShapeContext&) { return false; }
bool fcon_rule_T(ShapeContext&) { return false; }

}  // namespace tevk
