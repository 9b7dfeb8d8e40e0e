#pragma once
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_BASE;
class POLY_REGN;

/// Gives the pictures that stand in the text of a PDF page a letter each. `other_regions` are zones of their own.
void place_graphic_letters(CPage& page, const DLIST<POLY_BASE>& tree, const ISLIST<POLY_REGN>& other_regions);

}  // namespace tevk
