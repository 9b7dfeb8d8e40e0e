#pragma once
#include "host/base/list.h"

namespace tevk {

class CPage;
class POLY_BASE;

/// Gives the pictures that stand in the text of a PDF page a letter each.
void place_graphic_letters(CPage& page, const DLIST<POLY_BASE>& tree);

}  // namespace tevk
