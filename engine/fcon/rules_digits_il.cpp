/*
 * Turns down every shape for its characters without looking at it or changing it.
 */
#include "engine/fcon/character_rules.h"

namespace tevk {

bool fcon_rule_5(ShapeContext&) { return false; }
bool fcon_rule_1Il(ShapeContext&) { return false; }
bool fcon_rule_ij(ShapeContext&) { return false; }
bool fcon_rule_Ss(ShapeContext&) { return false; }

}  // namespace tevk
