#pragma once
// The first stage of recognition: what blocking left becomes characters with first codes, and words with spaces.
#include <span>

#include "host/base/list.h"

namespace tevk {

class POLY_BASE;
class POLY_REGN;
struct TEXT_SIZE;
struct LETTER;

/// Takes regions without text out of the list and out of the tree. `known_letters` stand on the page for certain.
/// Reports 0 to 25 percent. A cancelled run throws `RunCancelled`, and leaves the regions as they are then.
void run_postcore_steps(ISLIST<POLY_REGN>& regions, DLIST<POLY_BASE>& tree, DLIST<TEXT_SIZE>& text_sizes,
                        std::span<const LETTER> known_letters);

}  // namespace tevk
