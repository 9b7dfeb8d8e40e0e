#pragma once
// The 8-bit character set of the rule classifier. Below 128 it is ASCII; 128 to 255 are accents, ligatures and
// Western letters; 256 to 311 stand for several characters that look alike.
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/model/groups/choice.h"

namespace tevk {

constexpr int kFirstShapeClass = 256;
constexpr int kInternalCodeCount = 312;

/// The code of a character or of a ligature's two letters; 0 for any other.
int unicode_to_internal_code(const CHOICE& choice);
int engine_code_to_internal_code(uint16_t engine_code);
/// The codes of several characters that look alike, this one among them.
std::vector<int> shape_class_lookup(char16_t unit);

/// Adds what a code stands for to a list of choices; each choice remembers the code in `t`.
void internal_code_to_choices(SLIST<CHOICE>& list, int internal_code, int D, CHOICE_SOURCE source);

}  // namespace tevk
