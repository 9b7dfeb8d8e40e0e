/*
 * Answers no for each shape, and writes nothing to it.
 */
#include "engine/fcon/character_rules.h"

namespace tevk {

bool fcon_rule_f(ShapeContext&) { return false; }
bool fcon_rule_h(ShapeContext&) { return false; }
bool fcon_rule_k(ShapeContext&) { return false; }

}  // namespace tevk
