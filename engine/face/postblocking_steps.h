#pragma once
// The first stage of recognition: what blocking left becomes characters with first codes, and words with spaces.
#include <span>

#include "host/base/list.h"

namespace tevk {

class POLY_REGN;
struct TEXT_SIZE;
struct LETTER;

/// Takes regions without text out of the list and out of their tree. `known_letters` stand on the page for certain.
/// Reports 0 to 25 percent; a cancelled run ends it between two characters, and leaves the regions as they are then.
void run_postcore_steps(ISLIST<POLY_REGN>& regions, const DLIST<TEXT_SIZE>& text_sizes,
                        std::span<const LETTER> known_letters);

}  // namespace tevk
