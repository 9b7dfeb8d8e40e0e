#pragma once
// Fills the gaps between open chains.
#include <memory>

#include "engine/model/cuts/outline_segment.h"

namespace tevk {

/// Continues the first body's chain with the second's across the gap between them.
void append_segment(OUTLINE_SEGMENT& first, OUTLINE_SEGMENT& second);
/// Closes a body's chain. Null when it would enclose nothing.
std::unique_ptr<POLY_STEP> close_segment(OUTLINE_SEGMENT& body);

}  // namespace tevk
