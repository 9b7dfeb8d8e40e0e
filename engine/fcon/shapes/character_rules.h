#pragma once
// One rule for each character whose form tells something about its font. A rule answers whether the glyph fits; what it
// finds out is in `rule_slant` and `rule_variant` (a FaceForm).
#include "engine/sisits/shape_context.h"

namespace tevk {

using FconRule = bool (*)(ShapeContext& shape);

/// Null for characters without a rule.
FconRule fcon_rule_of(uint16_t code);

bool fcon_rule_2(ShapeContext& shape);
bool fcon_rule_4(ShapeContext& shape);
bool fcon_rule_dollar(ShapeContext& shape);
bool fcon_rule_A(ShapeContext& shape);
bool fcon_rule_B(ShapeContext& shape);
bool fcon_rule_D(ShapeContext& shape);
bool fcon_rule_E(ShapeContext& shape);
bool fcon_rule_F(ShapeContext& shape);
bool fcon_rule_K(ShapeContext& shape);
bool fcon_rule_L(ShapeContext& shape);
bool fcon_rule_M(ShapeContext& shape);
bool fcon_rule_N(ShapeContext& shape);
bool fcon_rule_R(ShapeContext& shape);
bool fcon_rule_T(ShapeContext& shape);
bool fcon_rule_m(ShapeContext& shape);
bool fcon_rule_0Oo(ShapeContext& shape);
bool fcon_rule_q(ShapeContext& shape);

bool fcon_rule_f(ShapeContext& shape);
bool fcon_rule_h(ShapeContext& shape);
bool fcon_rule_k(ShapeContext& shape);

bool fcon_rule_5(ShapeContext& shape);
bool fcon_rule_1Il(ShapeContext& shape);
bool fcon_rule_ij(ShapeContext& shape);
bool fcon_rule_Ss(ShapeContext& shape);

bool fcon_rule_b(ShapeContext& shape);
bool fcon_rule_Cc(ShapeContext& shape);
bool fcon_rule_d(ShapeContext& shape);
bool fcon_rule_e(ShapeContext& shape);
bool fcon_rule_Pp(ShapeContext& shape);

bool fcon_rule_H(ShapeContext& shape);
bool fcon_rule_n(ShapeContext& shape);
bool fcon_rule_r(ShapeContext& shape);
bool fcon_rule_t(ShapeContext& shape);
bool fcon_rule_Uu(ShapeContext& shape);
bool fcon_rule_Ww(ShapeContext& shape);
bool fcon_rule_Yy(ShapeContext& shape);

// No character asks these: the first takes the bowl of a sans serif 'ß' for serifs.
bool fcon_rule_sharp_s(ShapeContext& shape);
bool fcon_rule_legs(ShapeContext& shape);

}  // namespace tevk
