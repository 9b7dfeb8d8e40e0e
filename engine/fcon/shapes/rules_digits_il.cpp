#include "engine/fcon/shapes/character_rules.h"
#include "engine/sisits/rules.h"

namespace tevk {

// To measure these, their whole form has to be understood: the classifier's rules leave slant, form and shape word.
bool fcon_rule_5(ShapeContext& shape) { return sisits_rule34(shape) > 0; }
bool fcon_rule_1Il(ShapeContext& shape) { return sisits_rule10(shape) > 0; }
bool fcon_rule_ij(ShapeContext& shape) { return sisits_rule06(shape) > 0; }
bool fcon_rule_Ss(ShapeContext& shape) { return sisits_rule08(shape) > 0; }

}  // namespace tevk
