#pragma once
// One rule for each letter, or for a few that look alike. A rule answers the character, or a class of several, as a
// code of internal_codes.h, or one of these:
#include "engine/sisits/shape_context.h"

namespace tevk {

constexpr int kRejected = 0;    // the glyph is none of the rule's characters
constexpr int kNoOpinion = -1;  // the rule can't tell

using SisitsRule = int (*)(ShapeContext& shape);

int sisits_rule00(ShapeContext& shape);  // e
int sisits_rule01(ShapeContext& shape);  // t
int sisits_rule02(ShapeContext& shape);  // a
int sisits_rule03(ShapeContext& shape);  // a in its round form
int sisits_rule04(ShapeContext& shape);  // o O 0, ring, degree sign
int sisits_rule05(ShapeContext& shape);  // n
int sisits_rule06(ShapeContext& shape);  // i j
int sisits_rule07(ShapeContext& shape);  // r
int sisits_rule08(ShapeContext& shape);  // s S
int sisits_rule09(ShapeContext& shape);  // h
int sisits_rule10(ShapeContext& shape);  // l I 1
int sisits_rule11(ShapeContext& shape);  // d
int sisits_rule12(ShapeContext& shape);  // c C
int sisits_rule13(ShapeContext& shape);  // u U
int sisits_rule14(ShapeContext& shape);  // m
int sisits_rule15(ShapeContext& shape);  // p P
int sisits_rule16(ShapeContext& shape);  // f
int sisits_rule17(ShapeContext& shape);  // y Y
int sisits_rule18(ShapeContext& shape);  // b
int sisits_rule19(ShapeContext& shape);  // w W
int sisits_rule20(ShapeContext& shape);  // g
int sisits_rule21(ShapeContext& shape);  // g in its open form
int sisits_rule22(ShapeContext& shape);  // v V
int sisits_rule23(ShapeContext& shape);  // k
int sisits_rule24(ShapeContext& shape);  // x X
int sisits_rule25(ShapeContext& shape);  // q
int sisits_rule26(ShapeContext& shape);  // z Z
int sisits_rule27(ShapeContext& shape);  // fi in one piece
int sisits_rule28(ShapeContext& shape);  // ffl, ffi
int sisits_rule29(ShapeContext& shape);  // ff
int sisits_rule30(ShapeContext& shape);  // fl
int sisits_rule31(ShapeContext& shape);  // 2
int sisits_rule32(ShapeContext& shape);  // 3
int sisits_rule33(ShapeContext& shape);  // 4
int sisits_rule34(ShapeContext& shape);  // 5
int sisits_rule35(ShapeContext& shape);  // 6
int sisits_rule36(ShapeContext& shape);  // 7
int sisits_rule37(ShapeContext& shape);  // 8
int sisits_rule38(ShapeContext& shape);  // 9
int sisits_rule39(ShapeContext& shape);  // T
int sisits_rule40(ShapeContext& shape);  // A
int sisits_rule41(ShapeContext& shape);  // E
int sisits_rule42(ShapeContext& shape);  // N
int sisits_rule43(ShapeContext& shape);  // R
int sisits_rule44(ShapeContext& shape);  // H
int sisits_rule45(ShapeContext& shape);  // L
int sisits_rule46(ShapeContext& shape);  // D
int sisits_rule47(ShapeContext& shape);  // M
int sisits_rule48(ShapeContext& shape);  // F
int sisits_rule49(ShapeContext& shape);  // B
int sisits_rule50(ShapeContext& shape);  // G
int sisits_rule51(ShapeContext& shape);  // K
int sisits_rule52(ShapeContext& shape);  // Q
int sisits_rule53(ShapeContext& shape);  // J
int sisits_rule54(ShapeContext& shape);  // !
int sisits_rule55(ShapeContext& shape);  // $
int sisits_rule56(ShapeContext& shape);  // (
int sisits_rule57(ShapeContext& shape);  // )
int sisits_rule58(ShapeContext& shape);  // / and backslash
int sisits_rule59(ShapeContext& shape);  // : ;
int sisits_rule60(ShapeContext& shape);  // ?
int sisits_rule61(ShapeContext& shape);  // #
int sisits_rule62(ShapeContext& shape);  // =
int sisits_rule63(ShapeContext& shape);  // %
int sisits_rule64(ShapeContext& shape);  // *
int sisits_rule65(ShapeContext& shape);  // < >
int sisits_rule66(ShapeContext& shape);  // @
int sisits_rule67(ShapeContext& shape);  // +
int sisits_rule68(ShapeContext& shape);  // {
int sisits_rule69(ShapeContext& shape);  // }
int sisits_rule70(ShapeContext& shape);  // [
int sisits_rule71(ShapeContext& shape);  // ]
int sisits_rule72(ShapeContext& shape);  // &
int sisits_rule73(ShapeContext& shape);  // pound
int sisits_rule74(ShapeContext& shape);  // æ
int sisits_rule75(ShapeContext& shape);  // Æ
int sisits_rule76(ShapeContext& shape);  // œ
int sisits_rule77(ShapeContext& shape);  // cent
int sisits_rule78(ShapeContext& shape);  // 0 with a slash
int sisits_rule79(ShapeContext& shape);  // Œ
int sisits_rule80(ShapeContext& shape);  // ß
int sisits_rule81(ShapeContext& shape);  // guillemets
int sisits_rule82(ShapeContext& shape);  // ¿
int sisits_rule83(ShapeContext& shape);  // ç Ç
int sisits_rule84(ShapeContext& shape);  // section
int sisits_rule85(ShapeContext& shape);  // currency
int sisits_rule86(ShapeContext& shape);  // yen
int sisits_rule87(ShapeContext& shape);  // i without a dot
int sisits_rule88(ShapeContext& shape);  // small marks and accents

// Parts of rules that others use too.
/// Sets `rule_extra` by the opening of 'c' and 'e'.
void sisits_rule12_aux3(ShapeContext& shape, bool has_bar);
struct QuestionMark {
  bool found = false;
  bool hooked = false;  // two strokes between the hook and the dot
};
/// On any glyph with its profiles, so that it can be turned.
QuestionMark sisits_rule60_aux1(ShapeContext& shape, const SISITS_GLYPH& glyph, const SISITS_GLYPH& transposed);
/// Whether a bay of a side is the notch of an angle bracket.
bool sisits_rule65_aux2(const ShapeContext& shape, const SIDE_PROFILE& side, int bay);

}  // namespace tevk
