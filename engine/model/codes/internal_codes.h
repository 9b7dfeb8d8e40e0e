#pragma once
// The 8-bit character set of the rule classifier. Below 128 it is ASCII; 128 to 255 are accents, ligatures and
// Western letters; 256 to 311 stand for several characters that look alike.
#include <cstdint>
#include <string_view>

#include "engine/model/groups/choice.h"

namespace tevk {

constexpr int kFirstShapeClass = 256;
constexpr int kInternalCodeCount = 312;

/// Adds what a code stands for to a list of choices; each choice remembers the code in `t`.
void internal_code_to_choices(SLIST<CHOICE>& list, int internal_code, int D, CHOICE_SOURCE source);

}  // namespace tevk
