#pragma once
// Choices as engine codes, and back.
#include <cstdint>

#include "engine/model/codes/engine_codes.h"
#include "engine/model/groups/choice.h"

namespace tevk {

/// Gives a choice the text of a code and leaves the rest of it alone.
void code_to_choice_text(uint16_t code, CHOICE& choice);

struct EngineCodeInText {
  uint16_t code;
  int units_left;  // in the choice's text, after those that the code stands for
};
/// With `ligatures`, letters that make up the whole rest of the text count as one code where there is one.
EngineCodeInText choice_text_to_code(const CHOICE& choice, int position, bool ligatures);

/// Confidences above 127 count as 127.
void add_choice_for_code(SLIST<CHOICE>& list, uint16_t code, int confidence, CHOICE_SOURCE source);

}  // namespace tevk
