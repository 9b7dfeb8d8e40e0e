#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Recognises the words of a page, one turn each, again and again until no word gets any better. Regions whose language
/// isn't known take that of their finished words. A cancelled run throws `RunCancelled`.
void paws_iterations(const ISLIST<POLY_REGN>& regions, int most_sweeps);

}  // namespace tevk
