#pragma once
#include "engine/lines/cutting/removal_attempt.h"

namespace tevk {

/// Hands the lines to the regions around them, from the innermost out, and their outlines to the nodes that they lie
/// in. What finds no place stays with the caller.
void hand_over_lines(const PIXELS& image, POLY_BASE* innermost, Flags<RemovalMode> mode, RemovedLines& removed);

}  // namespace tevk
