#pragma once
// Commas that a copy or a coarse scan left as full stops.
#include "host/base/list.h"

namespace tevk {

class POLY_REGN;

/// Where numbers still show some commas between their thousands, the full stops there are commas too.
void correct_thousands_marks(const ISLIST<POLY_REGN>& regions);

/// Where several sentences go on in small letters behind a full stop, these are commas.
void correct_commas_of_sentences(const ISLIST<POLY_REGN>& regions);

}  // namespace tevk
