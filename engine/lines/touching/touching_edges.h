#pragma once
#include "engine/lines/line_records.h"

namespace tevk {

/// Reshapes both edges of a line so that the cut leaves the feet and heads of the characters that touch it.
void improve_touching_characters(TOUCHCHAR_WORK& work, Direction d, SEGMENT_LINE& line);

}  // namespace tevk
