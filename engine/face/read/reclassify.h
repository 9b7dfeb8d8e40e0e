#pragma once
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Shows the characters of words that are still in doubt to the classifiers that have learnt from the page, and finds
/// out which words are noise. A cancelled run throws `RunCancelled`.
void reclassify_words(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
