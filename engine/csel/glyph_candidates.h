#pragma once
// Turns what was found for a glyph into the list that the classifier answers.
#include "engine/csel/csel_state.h"

namespace tevk {

/// The decision or the nearest candidates, each with the characters that the tables can't tell from it; a reject when
/// there are none.
CSEL_LIST csel_build_candidates(CSEL_WORK_RECORD& work, const CSEL_ENGINE_STATE& state);

/// Adds to each code those that look the same, in another size or place.
void csel_add_case_alikes(CSEL_LIST& list);

/// How far a letter or digit leans to the right of what is usual for it, by its discriminant class; below 0 for an
/// upright one.
int size_deviation(int discriminant_class, uint16_t code);

}  // namespace tevk
