#pragma once
#include <span>

#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

/// Looks again at the spaces in lines of single letters, which may be one word with its letters set apart.
void check_letter_spaced_line(std::span<const PathCell> cells, SPACE_EDITS& edits);

}  // namespace tevk
