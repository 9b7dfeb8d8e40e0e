#pragma once
#include <span>

#include "engine/recog/spacing/path_cells.h"
#include "engine/recog/spacing/space_edits.h"

namespace tevk {

/// Whether the two neighbours stand in a word of the dictionary that doesn't fall into two others between them.
bool is_inside_known_word(const PathCell& left, const PathCell& right, POLY_REGN& region);

/// Parts a word like "NewYork" into two words of the dictionary, with a space that reads as none between them.
void test_multiword_split(std::span<const PathCell> word, SPACE_EDITS& edits);

}  // namespace tevk
