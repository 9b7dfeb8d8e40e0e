#pragma once
#include <span>

#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

/// Parts a word like "NewYork" into two words of the dictionary, with a space that reads as none between them.
void test_multiword_split(std::span<const PathCell> word, SPACE_EDITS& edits);

}  // namespace tevk
