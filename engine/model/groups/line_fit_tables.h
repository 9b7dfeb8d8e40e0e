#pragma once
// Where the edges of a character may lie on a text line, and which characters look like it.
#include <cstdint>

#include "host/text/line_placement.h"

namespace tevk {

/// A sum of LineFit bits for an engine code; 0 for codes without a fixed place.
uint16_t line_fit_of_code(uint16_t engine_code);
/// The same for a UTF-16 unit.
uint16_t line_fit_of_unit(char16_t unit);

/// The next character of those that look like this one and have a place on the line; the code itself when none does.
uint16_t next_look_alike(uint16_t engine_code);

}  // namespace tevk
